#pragma once

#include "core/Colour.h"

#include <wx/colour.h>

/// The colour as the toolkit has it. An unset colour is an invalid one there.
inline wxColour ToToolkitColour(const Colour& colour)
{
    return colour.IsSet() ? wxColour(colour.r, colour.g, colour.b) : wxColour();
}

inline Colour FromToolkitColour(const wxColour& colour)
{
    return colour.IsOk() ? Colour(colour.Red(), colour.Green(), colour.Blue()) : Colour();
}
