#pragma once

#include "core/Colour.h"
#include "core/ThemeColors.h"

#include <wx/colour.h>
#include <wx/settings.h>

/// The colour as wxWidgets has it. An unset colour is an invalid one there.
inline wxColour ToToolkitColour(const Colour& colour)
{
    return colour.IsSet() ? wxColour(colour.r, colour.g, colour.b) : wxColour();
}

inline Colour FromToolkitColour(const wxColour& colour)
{
    return colour.IsOk() ? Colour(colour.Red(), colour.Green(), colour.Blue()) : Colour();
}

/// The colours of a pane: the theme's, or the desktop's own where the theme leaves them to it.
struct PanelColours
{
    explicit PanelColours(const ThemeColors& theme)
        : background(theme.panelBackground.IsSet() ? ToToolkitColour(theme.panelBackground)
                                                   : wxSystemSettings::GetColour(wxSYS_COLOUR_WINDOW)),
          text(theme.panelText.IsSet() ? ToToolkitColour(theme.panelText)
                                       : wxSystemSettings::GetColour(wxSYS_COLOUR_WINDOWTEXT))
    {}

    wxColour background;
    wxColour text;
};
