#pragma once

#include "toolkit/ToolkitColour.h"

#include <wx/window.h>

/// Gives a document with fields and buttons a background of its own. Without one it would show the colour behind it,
/// until it is painted again.
inline void SetDocumentBackground(wxWindow& document, const ThemeColors& colours)
{
    document.SetBackgroundColour(colours.controlBackground.IsSet() ? ToToolkitColour(colours.controlBackground)
                                                                   : wxSystemSettings::GetColour(wxSYS_COLOUR_BTNFACE));
}
