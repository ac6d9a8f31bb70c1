#include "core/Utf8Text.h"

#include "core/FileUtil.h"
#include "core/GameText.h"
#include "core/TextUtil.h"

namespace {

/// The bytes of the UTF-8 character that a text begins with; 0 when there is none.
std::size_t CharacterLength(std::string_view text)
{
    const auto at = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0U; };
    const auto continues = [&](std::size_t i) { return (at(i) & 0xC0U) == 0x80U; };
    const unsigned first = at(0);
    if (first < 0x80)
        return 1;
    if (first < 0xE0)
        return first >= 0xC2 && continues(1) ? 2 : 0;
    // The second byte gives away characters written longer than needed, halves of a surrogate pair and what isn't
    // Unicode.
    const unsigned lowest = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    const unsigned highest = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    if (first > 0xF4 || at(1) < lowest || at(1) > highest || !continues(2))
        return 0;
    if (first < 0xF0)
        return 3;
    return continues(3) ? 4 : 0;
}

} // namespace

bool IsUtf8(std::string_view bytes)
{
    while (!bytes.empty()) {
        const std::size_t length = CharacterLength(bytes);
        if (length == 0)
            return false;
        bytes.remove_prefix(length);
    }
    return true;
}

std::string DecodeUtf8Text(std::string_view bytes)
{
    if (bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF"))
        return DecodeGameTextFile(bytes).utf8_string();
    bytes.remove_prefix(bytes.starts_with(kUtf8Mark) ? kUtf8Mark.size() : 0);
    std::string text;
    text.reserve(bytes.size() + 1);
    for (const std::string_view line : SplitLines(bytes))
        text.append(IsUtf8(line) ? std::string(line) : DecodeGameText(line).utf8_string()).append(1, '\n');
    text.pop_back(); // The last line has no end.
    return text;
}

std::optional<std::string> ReadUtf8Text(const std::filesystem::path& path)
{
    std::vector<std::uint8_t> bytes;
    wxString error;
    if (!FileUtil::ReadFile(FileUtil::FromNativePath(path), bytes, error, kMaxTextFileSize))
        return std::nullopt;
    return DecodeUtf8Text(FileUtil::AsText(bytes));
}
