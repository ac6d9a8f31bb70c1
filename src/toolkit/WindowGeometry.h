#pragma once

#include <wx/gdicmn.h>

class wxTopLevelWindow;
class wxWindow;

namespace WindowGeometry {

/// Brings a window back into view when its title bar lies where no display is, for example after one was unplugged.
void EnsureOnScreen(wxTopLevelWindow& window);

/// Tells the window's contents its size before it is shown for the first time. Without this they are laid out for a
/// tiny window first, for which a tool bar is too wide.
void SettleBeforeFirstShow(wxTopLevelWindow& window);

/// The place and the size with which a window has to be made to look like this one.
wxPoint GetPlaceToRestore(const wxTopLevelWindow& window);
wxSize GetSizeToRestore(const wxTopLevelWindow& window);

/// A size that suits a font of usual size, larger where the window's font is larger. It still fits the display,
/// with the title that the desktop adds.
wxSize SizeForFont(const wxWindow& window, const wxSize& usual);

/// Gives the labels and text fields in a window the room that their texts need, and lets a dialog grow with them. With
/// a large font wxWidgets gives them too little. Call it when all of them are there.
void FitToFont(wxWindow& window);

} // namespace WindowGeometry
