#include "core/WebAddress.h"

#include <string_view>

wxString WikiAddress(const wxString& addressTemplate, const wxString& page)
{
    constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789:_-.";
    wxString encoded;
    for (char c : page.utf8_string()) {
        if (kPlain.find(c) != std::string_view::npos)
            encoded += c;
        else
            encoded += wxString::Format("%%%02X", static_cast<unsigned char>(c));
    }
    wxString address = addressTemplate;
    address.Replace("%s", encoded);
    return address;
}
