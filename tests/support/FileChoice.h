#pragma once

#include "support/Gui.h"

#include <gtest/gtest.h>
#include <wx/filedlg.h>
#include <wx/modalhook.h>

/// Chooses a file in the dialogs that ask for one, while it lives.
class FileChoice : public wxModalDialogHook
{
public:
    explicit FileChoice(const wxString& path) : m_path(path) { Register(); }

    wxString proposed; ///< the name that stood in the last dialog

protected:
    int Enter(wxDialog* dialog) override
    {
        auto* files = dynamic_cast<wxFileDialog*>(dialog);
        if (!files)
            return wxID_NONE;
        proposed = files->GetFilename();
        files->SetPath(m_path);
        EXPECT_TRUE(WaitUntil([&] { return files->GetPath() == m_path; }));
        return wxID_OK;
    }

private:
    const wxString m_path;
};
