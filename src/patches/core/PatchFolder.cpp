#include "patches/core/PatchFolder.h"

#include "core/FileUtil.h"
#include "core/GameText.h"
#include "core/TextUtil.h"

#include <wx/dir.h>
#include <wx/filename.h>

#include <algorithm>

namespace PatchFolder {

namespace {

bool HasExtension(std::string_view name, std::string_view extension)
{
    const std::size_t dot = name.rfind('.');
    return dot != std::string_view::npos && EqualsNoCase(name.substr(dot), extension);
}

/// How many bytes continue a character that begins with this byte; -1 when none does.
int ContinuationCount(unsigned char lead)
{
    if (lead < 0x80)
        return 0;
    if (lead >= 0xC0 && lead < 0xE0)
        return 1;
    if (lead >= 0xE0 && lead < 0xF0)
        return 2;
    return lead >= 0xF0 && lead < 0xF8 ? 3 : -1;
}

bool IsContinuation(char c)
{
    return (static_cast<unsigned char>(c) & 0xC0) == 0x80;
}

/// File names are ordered by UTF-16 code units. A byte that isn't UTF-8 counts as a character of its own.
std::u16string ToUtf16(std::string_view text)
{
    std::u16string units;
    while (!text.empty()) {
        const auto lead = static_cast<unsigned char>(text[0]);
        const int count = ContinuationCount(lead);
        const std::string_view rest = text.substr(1, static_cast<std::size_t>(std::max(count, 0)));
        text.remove_prefix(1);
        if (count <= 0 || rest.size() < static_cast<std::size_t>(count) || !std::ranges::all_of(rest, IsContinuation)) {
            units += static_cast<char16_t>(lead);
            continue;
        }
        char32_t character = lead & (0x3F >> count);
        for (char c : rest)
            character = character << 6 | (static_cast<unsigned char>(c) & 0x3F);
        text.remove_prefix(rest.size());
        if (character < 0x10000) {
            units += static_cast<char16_t>(character);
        } else {
            character -= 0x10000;
            units += static_cast<char16_t>(0xD800 + (character >> 10));
            units += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
        }
    }
    return units;
}

} // namespace

bool IsPatchFolder(const wxString& folder)
{
    const wxArrayString folders = wxFileName::DirName(folder).GetDirs();
    return !folders.empty() && folders.Last().CmpNoCase("World Patches") == 0;
}

std::vector<FolderFile> ReadFolder(const wxString& folder)
{
    std::vector<FolderFile> files;
    if (!wxDir::Exists(folder))
        return files;
    const wxDir directory(folder);
    wxString name;
    for (bool more = directory.IsOpened() && directory.GetFirst(&name, "", wxDIR_FILES | wxDIR_HIDDEN); more;
         more = directory.GetNext(&name))
    {
        const std::string utf8 = name.utf8_string();
        if (!HasExtension(utf8, ".patch") && !IsCosName(utf8))
            continue;
        std::vector<std::uint8_t> bytes;
        wxString error;
        if (FileUtil::ReadFile(wxFileName(folder, name).GetFullPath(), bytes, error, kMaxTextFileSize))
            files.push_back({utf8, std::string(FileUtil::AsText(bytes))});
    }
    return files;
}

bool IsCosName(std::string_view name)
{
    return HasExtension(name, ".cos");
}

bool RunsBefore(std::string_view a, std::string_view b)
{
    const std::string numberA = NumberValue(a);
    const std::string numberB = NumberValue(b);
    if (numberA.empty() != numberB.empty())
        return numberB.empty();
    if (numberA.size() != numberB.size())
        return numberA.size() < numberB.size();
    if (numberA != numberB)
        return numberA < numberB;
    return ToUtf16(a) < ToUtf16(b);
}

std::string_view LeadingNumber(std::string_view name)
{
    return name.substr(0, name.find_first_not_of("0123456789"));
}

std::string NumberValue(std::string_view name)
{
    std::string_view digits = LeadingNumber(name);
    while (digits.size() > 1 && digits[0] == '0')
        digits.remove_prefix(1);
    return std::string(digits);
}

wxString Slug(const wxString& title)
{
    std::string slug;
    for (wxUniChar character : title) {
        if (slug.size() == 40)
            break;
        if (character.IsAscii() && wxIsalnum(character))
            slug += ToLower(static_cast<char>(character.GetValue()));
        else if (!slug.empty() && slug.back() != '_')
            slug += '_';
    }
    if (slug.ends_with('_'))
        slug.pop_back();
    return slug;
}

} // namespace PatchFolder
