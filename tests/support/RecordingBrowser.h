#pragma once

#include "support/TemporaryFolder.h"

#include <cstdlib>

/// While it lives, it stands in the PATH in place of the desktop's "xdg-open" and writes down what it was given.
class RecordingBrowser
{
public:
    RecordingBrowser()
    {
        const std::string record = (m_folder.Path() / "address").string();
        const std::filesystem::path program =
            m_folder.Write("xdg-open", "#!/bin/sh\nprintf '%s\\n' \"$@\" >" + record + ".new && mv " + record +
                                           ".new " + record + "\n");
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        setenv("PATH", (m_folder.Path().string() + ":" + m_path).c_str(), 1);
    }
    ~RecordingBrowser() { setenv("PATH", m_path.c_str(), 1); }

    /// What it was given last, each argument on a line; empty before that.
    std::string Opened() const { return m_folder.Read("address"); }

private:
    const TemporaryFolder m_folder;
    const std::string m_path = std::getenv("PATH");
};
