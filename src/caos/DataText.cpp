#include "caos/DataText.h"

#include "core/FileUtil.h"
#include "core/GameText.h"
#include "core/TextUtil.h"
#include "core/Utf8Text.h"

namespace {

bool HasByteOrderMark(std::string_view bytes)
{
    return bytes.starts_with(kUtf8Mark) || bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF");
}

} // namespace

std::string DecodeDataText(std::string_view bytes)
{
    if (!HasByteOrderMark(bytes) && IsUtf8(bytes))
        return std::string(bytes);
    return DecodeGameTextFile(bytes).utf8_string();
}

std::optional<std::string> ReadDataText(const std::filesystem::path& path)
{
    std::vector<std::uint8_t> bytes;
    wxString error;
    if (!FileUtil::ReadFile(FileUtil::FromNativePath(path), bytes, error, kMaxTextFileSize))
        return std::nullopt;
    return DecodeDataText(FileUtil::AsText(bytes));
}

std::vector<std::string_view> DataLines(std::string_view text)
{
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        std::string_view line = text.substr(0, end);
        text = end == std::string_view::npos ? std::string_view() : text.substr(end + 1);
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        if (!line.empty() && line[0] != '#')
            lines.push_back(line);
    }
    return lines;
}

std::optional<int> LeadingInt(std::string_view field)
{
    int value = 0;
    return TakeInt(field, value) ? std::optional(value) : std::nullopt;
}
