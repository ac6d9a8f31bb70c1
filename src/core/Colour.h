#pragma once

#include <wx/string.h>

#include <cstdint>

/// An opaque colour, or none: what should have it then keeps the platform's own.
class Colour
{
public:
    constexpr Colour() = default;
    constexpr Colour(std::uint8_t red, std::uint8_t green, std::uint8_t blue) : r(red), g(green), b(blue), m_isSet(true)
    {}

    /// Reads "#RRGGBB", "#RGB", "rgb(255, 0, 0)" and the common colour names. Unset when the text is none of these.
    static Colour FromText(const wxString& text);

    /// "#RRGGBB", as settings and HTML have it; empty when unset.
    wxString ToText() const;

    constexpr bool IsSet() const { return m_isSet; }

    friend constexpr bool operator==(const Colour&, const Colour&) = default;

    std::uint8_t r = 0;
    std::uint8_t g = 0;
    std::uint8_t b = 0;

private:
    bool m_isSet = false;
};
