#pragma once

#include <wx/eventfilter.h>
#include <wx/popupwin.h>

#include <string>

/// A small window with help beside the text that it is about. It never takes the keyboard, and it goes away by itself
/// as soon as the user does something elsewhere: presses a key or a mouse button, turns the wheel or opens a menu.
class HoverPopup : public wxPopupWindow, private wxEventFilter
{
public:
    explicit HoverPopup(wxWindow* parent);
    ~HoverPopup() override;

    /// Show help below a place of the screen, or above it where there is no room. What was shown before is gone.
    void ShowPage(const std::string& html, const wxRect& place);
    void ShowText(const std::string& text, const wxRect& place);

private:
    int FilterEvent(wxEvent& event) override;
    void ShowAt(const wxRect& place, wxWindow& content, const wxSize& size, const wxSize& margin = {});
};
