#pragma once

#include "toolkit/CallbackGuard.h"
#include "toolkit/PatientLook.h"

#include <wx/string.h>

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>

/// What tells one version of a file from another without reading it.
struct FileSig
{
    bool exists = false;
    std::uint64_t size = 0;
    std::int64_t modified = 0; ///< in nanoseconds

    static FileSig Read(const std::filesystem::path& path);

    bool operator==(const FileSig&) const = default;
};

using FileSignatures = std::map<wxString, FileSig>;

/// Looks at files while nobody waits for it. Each folder has a thread of its own: one on a network that is gone may not
/// answer for minutes, or never, and holds up no other.
class FileLooks
{
public:
    using Look = std::function<FileSig(const std::filesystem::path&)>;

    /// `onAnswer` hears on the GUI thread how the files of a folder are.
    FileLooks(Look look, std::function<void(const FileSignatures&)> onAnswer);
    /// Doesn't wait for threads that are still looking.
    ~FileLooks();

    /// Looks at these files, except for those in folders that haven't answered yet.
    void Start(const std::set<wxString>& files);

    /// Looks at this file alone, while the caller waits for a moment. Nothing where the folder doesn't answer.
    std::optional<FileSig> LookNow(const wxString& file);

    /// Drops what a look that is under way will say about this file: the caller has just looked itself.
    void Ignore(const wxString& file);

private:
    struct Mailbox;
    using Paths = std::map<wxString, std::filesystem::path>;

    void Start(const wxString& folder, const Paths& paths);
    void Take(const wxString& folder, FileSignatures& now);

    const Look m_look;
    const std::function<void(const FileSignatures&)> m_onAnswer;
    std::map<wxString, std::set<wxString>> m_awaited; ///< the files of each folder that hasn't answered
    PatientLook<FileSig> m_urgent;
    const std::shared_ptr<Mailbox> m_mailbox;
    CallbackGuard m_guard;
};
