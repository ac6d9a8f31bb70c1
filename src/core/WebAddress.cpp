#include "core/WebAddress.h"

#include "core/TextUtil.h"

#include <string_view>

namespace {

/// The text with all bytes but letters, digits and a few signs written as "%" and their number.
std::string Encode(std::string_view text, std::string_view plainSigns)
{
    std::string encoded;
    for (char c : text) {
        if (IsLetter(c) || IsDigit(c) || plainSigns.find(c) != std::string_view::npos) {
            encoded += c;
            continue;
        }
        constexpr const char* kDigits = "0123456789ABCDEF";
        const auto byte = static_cast<unsigned char>(c);
        encoded.append({'%', kDigits[byte / 16], kDigits[byte % 16]});
    }
    return encoded;
}

} // namespace

wxString WikiAddress(const wxString& addressTemplate, const wxString& page)
{
    wxString address = addressTemplate;
    address.Replace("%s", Encode(page.utf8_string(), ":_-."));
    return address;
}

std::string FileAddress(const std::filesystem::path& path)
{
    return "file://" + Encode(path.native(), "/_-.~");
}
