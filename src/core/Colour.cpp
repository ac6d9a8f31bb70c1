#include "core/Colour.h"

#include "core/TextUtil.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace {

constexpr std::pair<std::string_view, Colour> kNames[] = {
    {"black", {0, 0, 0}},       {"white", {255, 255, 255}}, {"grey", {128, 128, 128}}, {"gray", {128, 128, 128}},
    {"red", {255, 0, 0}},       {"green", {0, 255, 0}},     {"blue", {0, 0, 255}},     {"cyan", {0, 255, 255}},
    {"magenta", {255, 0, 255}}, {"yellow", {255, 255, 0}},
};

/// Reads one part of a colour and passes over it. False when it isn't a number up to 255.
bool TakePart(std::string_view& text, int base, std::size_t length, std::uint8_t& part)
{
    const char* end = text.data() + std::min(length, text.size());
    const auto [stop, error] = std::from_chars(text.data(), end, part, base);
    text.remove_prefix(static_cast<std::size_t>(stop - text.data()));
    return error == std::errc();
}

Colour FromHex(std::string_view digits)
{
    if (digits.find_first_not_of("0123456789abcdef") != std::string_view::npos)
        return {};
    const std::size_t length = digits.size() / 3;
    std::uint8_t parts[3] = {};
    if (digits.size() != 3 && digits.size() != 6)
        return {};
    for (std::uint8_t& part : parts) {
        TakePart(digits, 16, length, part);
        if (length == 1)
            part = static_cast<std::uint8_t>(part * 0x11);
    }
    return {parts[0], parts[1], parts[2]};
}

/// Reads "255, 0, 0".
Colour FromDecimal(std::string_view list)
{
    std::uint8_t parts[3] = {};
    for (std::uint8_t& part : parts) {
        if (&part != parts) {
            list = Trim(list);
            if (!list.starts_with(','))
                return {};
            list.remove_prefix(1);
        }
        list = Trim(list);
        if (!TakePart(list, 10, list.size(), part))
            return {};
    }
    return Trim(list).empty() ? Colour(parts[0], parts[1], parts[2]) : Colour();
}

} // namespace

Colour Colour::FromText(const wxString& text)
{
    const std::string lower = ToLower(text.utf8_string());
    const std::string_view name = Trim(lower);
    if (name.starts_with('#'))
        return FromHex(name.substr(1));
    if (name.starts_with("rgb(") && name.ends_with(')'))
        return FromDecimal(name.substr(4, name.size() - 5));
    const auto* found = std::ranges::find(kNames, name, &std::pair<std::string_view, Colour>::first);
    return found == std::end(kNames) ? Colour() : found->second;
}

wxString Colour::ToText() const
{
    return m_isSet ? wxString::Format("#%02X%02X%02X", r, g, b) : wxString();
}
