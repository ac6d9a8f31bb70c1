#include "caos/DataText.h"

#include "core/FileUtil.h"
#include "core/GameText.h"

#include <wx/strconv.h>

namespace {

bool HasByteOrderMark(std::string_view bytes)
{
    return bytes.starts_with("\xEF\xBB\xBF") || bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF");
}

bool IsUtf8(std::string_view bytes)
{
    return bytes.empty() || wxMBConvUTF8().ToWChar(nullptr, 0, bytes.data(), bytes.size()) != wxCONV_FAILED;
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
    if (!FileUtil::ReadFile(FileUtil::FromNativePath(path), bytes, error))
        return std::nullopt;
    return DecodeDataText(FileUtil::AsText(bytes));
}
