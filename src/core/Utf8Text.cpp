#include "core/Utf8Text.h"

#include "core/FileUtil.h"
#include "core/GameText.h"
#include "core/TextUtil.h"

#include <wx/strconv.h>

bool IsUtf8(std::string_view bytes)
{
    return bytes.empty() || wxMBConvUTF8().ToWChar(nullptr, 0, bytes.data(), bytes.size()) != wxCONV_FAILED;
}

std::string DecodeUtf8Text(std::string_view bytes)
{
    if (bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF"))
        return DecodeGameTextFile(bytes).utf8_string();
    constexpr std::string_view kMark = "\xEF\xBB\xBF";
    bytes.remove_prefix(bytes.starts_with(kMark) ? kMark.size() : 0);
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
