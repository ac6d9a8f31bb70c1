#pragma once

#include <wx/string.h>

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

enum class ContainerKind : int
{
    Cob1 = 0, ///< object file of Creatures 1
    Cob2 = 1, ///< object file of Creatures 2
    Pray = 2, ///< agent file of the newer games
};

struct ContainerScript
{
    wxString name; ///< for people
    wxString text;
    wxString key; ///< names the script's place in the file, for `SaveScript`
};

/// The scripts inside an object or agent file, to be opened and saved one by one. Only what is needed to find and name
/// them is read, so damage elsewhere in an object file doesn't matter.
class ContainerFile
{
public:
    /// Lists the scripts of a file. When it fails, `error` says why and the list is of no use.
    bool Open(const wxString& path);
    bool Parse(std::span<const std::uint8_t> data);

    /// Replaces one script in a file and leaves the others as they are. The script is looked up in the file as it now
    /// stands. When it isn't there any more, or anything else fails, the file stays as it was.
    static bool SaveScript(const wxString& path, const wxString& key, const wxString& text, wxString& error);

    ContainerKind kind = ContainerKind::Cob1;
    std::vector<ContainerScript> scripts; ///< in the order of the file
    wxString error;

private:
    bool ParseCOB1(std::span<const std::uint8_t> data);
    bool ParseCOB2(std::span<const std::uint8_t> data);
    bool ParsePRAY(std::span<const std::uint8_t> data);
    /// False when the file holds more than anyone could have written.
    bool Add(const wxString& name, std::string_view text, const wxString& key);

    std::size_t m_textSize = 0; ///< of all scripts
};
