#include "core/GameText.h"

#include "core/FileUtil.h"
#include "core/TextUtil.h"
#include "core/Utf8Text.h"

#include <wx/filename.h>

#include <algorithm>
#include <optional>
#include <vector>

namespace {

/// The characters of the bytes 0x80 to 0x9F. Bytes that Windows-1252 leaves open keep the control code of their value.
constexpr char32_t kHighControlRange[32] = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                            0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                            0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                            0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

constexpr bool IsHighSurrogate(char32_t c)
{
    return c >= 0xD800 && c <= 0xDBFF;
}
constexpr bool IsLowSurrogate(char32_t c)
{
    return c >= 0xDC00 && c <= 0xDFFF;
}
constexpr char32_t Combine(char32_t high, char32_t low)
{
    return (high - 0xD800) * 0x400 + (low - 0xDC00) + 0x10000;
}

std::vector<char32_t> CodePoints(const wxString& text)
{
    const std::wstring units = text.ToStdWstring();
    std::vector<char32_t> points;
    points.reserve(units.size());
    for (std::size_t i = 0; i < units.size(); ++i) {
        const char32_t unit = static_cast<char32_t>(units[i]);
        if (IsHighSurrogate(unit) && i + 1 < units.size() && IsLowSurrogate(static_cast<char32_t>(units[i + 1])))
            points.push_back(Combine(unit, static_cast<char32_t>(units[++i])));
        else
            points.push_back(unit);
    }
    return points;
}

wxString FromCodePoint(char32_t point)
{
    return wxString(std::wstring(1, static_cast<wchar_t>(point)));
}

std::optional<char> EncodeCodePoint(char32_t point)
{
    if (point <= 0x7F || (point >= 0xA0 && point <= 0xFF))
        return static_cast<char>(point);
    const auto* found = std::ranges::find(kHighControlRange, point);
    if (found == std::end(kHighControlRange))
        return std::nullopt;
    return static_cast<char>(0x80 + (found - kHighControlRange));
}

wxString DecodeUtf16(std::string_view bytes, bool bigEndian)
{
    const auto unitAt = [&](std::size_t i) {
        const auto first = static_cast<unsigned char>(bytes[i]);
        const auto second = static_cast<unsigned char>(bytes[i + 1]);
        return static_cast<char32_t>(bigEndian ? first << 8 | second : second << 8 | first);
    };
    std::wstring text;
    text.reserve(bytes.size() / 2 + 1);
    std::size_t i = 0;
    for (; i + 1 < bytes.size(); i += 2) {
        char32_t unit = unitAt(i);
        if (IsHighSurrogate(unit) && i + 3 < bytes.size() && IsLowSurrogate(unitAt(i + 2))) {
            unit = Combine(unit, unitAt(i + 2));
            i += 2;
        } else if (IsHighSurrogate(unit) || IsLowSurrogate(unit)) {
            unit = 0xFFFD;
        }
        text += static_cast<wchar_t>(unit);
    }
    if (i < bytes.size())
        text += static_cast<wchar_t>(0xFFFD);
    return wxString(text);
}

wxString CharacterList(const wxString& characters)
{
    wxString list;
    for (char32_t point : CodePoints(characters)) {
        if (!list.empty())
            list += ", ";
        list += "\"" + FromCodePoint(point) + "\"" + wxString::Format(" (U+%04X)", static_cast<unsigned>(point));
    }
    return list;
}

int FirstUnmappableLine(const wxString& text)
{
    int line = 1;
    for (char32_t point : CodePoints(text)) {
        if (point == '\n')
            ++line;
        else if (!EncodeCodePoint(point))
            return line;
    }
    return 1;
}

} // namespace

wxString DecodeGameText(std::string_view bytes)
{
    std::wstring text;
    text.reserve(bytes.size());
    for (char c : bytes) {
        const auto byte = static_cast<unsigned char>(c);
        text += static_cast<wchar_t>(byte >= 0x80 && byte <= 0x9F ? kHighControlRange[byte - 0x80] : byte);
    }
    return wxString(text);
}

wxString DecodeGameTextFile(std::string_view bytes)
{
    if (bytes.starts_with(kUtf8Mark)) {
        bytes.remove_prefix(3);
        return IsUtf8(bytes) ? wxString::FromUTF8(bytes.data(), bytes.size()) : DecodeGameText(bytes);
    }
    if (bytes.starts_with("\xFF\xFE"))
        return DecodeUtf16(bytes.substr(2), false);
    if (bytes.starts_with("\xFE\xFF"))
        return DecodeUtf16(bytes.substr(2), true);
    return DecodeGameText(bytes);
}

bool ReadGameTextFile(const wxString& path, wxString& text, wxString& error)
{
    return FileUtil::ReadWithinMemory(error, [&] {
        std::vector<std::uint8_t> data;
        if (!FileUtil::ReadFile(path, data, error, kMaxTextFileSize))
            return false;
        text = DecodeGameTextFile(FileUtil::AsText(data));
        return true;
    });
}

bool EncodeGameText(const wxString& text, std::string& bytes, wxString* unmappable)
{
    const std::vector<char32_t> points = CodePoints(text);
    std::string encoded;
    encoded.reserve(points.size());
    std::vector<char32_t> refused;
    for (char32_t point : points) {
        if (const std::optional<char> byte = EncodeCodePoint(point))
            encoded += *byte;
        else if (std::ranges::find(refused, point) == refused.end())
            refused.push_back(point);
    }
    if (refused.empty()) {
        bytes = std::move(encoded);
        return true;
    }
    if (unmappable) {
        unmappable->clear();
        for (char32_t point : refused)
            *unmappable += FromCodePoint(point);
    }
    return false;
}

bool WriteGameTextFile(const wxString& path, const wxString& text, wxString& error)
{
    std::string bytes;
    wxString unmappable;
    if (EncodeGameText(text, bytes, &unmappable))
        return FileUtil::AtomicWrite(path, FileUtil::AsBytes(bytes), error);

    error = wxFileName(path).GetFullName() + " has characters that Creatures can't use, first on line " +
            wxString::Format("%d", FirstUnmappableLine(text)) + ": " + CharacterList(unmappable) +
            ". Remove or replace them, then try again.";
    return false;
}

wxString NormalizeLineEndings(const wxString& text)
{
    return wxString::FromUTF8(WithLineFeeds(text.utf8_string()));
}

wxString UnmappableGameTextMessage(const wxString& unmappable)
{
    return "Remove or replace these characters before continuing. Creatures can't store them: " +
           CharacterList(unmappable) + ".";
}
