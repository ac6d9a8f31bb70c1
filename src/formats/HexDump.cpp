#include "formats/HexDump.h"

#include "core/FileUtil.h"

#include <algorithm>

namespace {

constexpr std::size_t kMostBytes = 1024;
constexpr std::size_t kBytesInRow = 16;

void AppendRow(wxString& dump, std::size_t offset, std::span<const std::uint8_t> row)
{
    dump += wxString::Format("%08zx  ", offset);
    wxString characters;
    for (std::size_t column = 0; column < kBytesInRow; ++column) {
        if (column < row.size()) {
            const std::uint8_t byte = row[column];
            dump += wxString::Format("%02x ", byte);
            characters += byte >= ' ' && byte <= '~' ? static_cast<char>(byte) : '.';
        } else {
            dump += "   ";
        }
        if (column == kBytesInRow / 2 - 1)
            dump += ' ';
    }
    dump += " |" + characters + "|\n";
}

} // namespace

wxString HexDump(std::span<const std::uint8_t> data)
{
    const auto shown = data.first(std::min(data.size(), kMostBytes));
    wxString dump;
    for (std::size_t offset = 0; offset < shown.size(); offset += kBytesInRow)
        AppendRow(dump, offset, shown.subspan(offset, std::min(kBytesInRow, shown.size() - offset)));
    if (data.size() > shown.size())
        dump += wxString::Format("... (%s more)\n", FileUtil::FormatByteSize(data.size() - shown.size()));
    return dump;
}
