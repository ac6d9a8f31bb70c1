#pragma once

#include <wx/popupwin.h>
#include <wx/timer.h>

class wxPanel;
class wxStaticText;

/// A short notice that appears beside a point, stays for a moment and fades, without taking the focus. It is a popup,
/// as some window managers give any other window the keyboard, and put it where they like.
class FadingToast : public wxPopupWindow
{
public:
    explicit FadingToast(wxWindow* parent);

    /// Shows the text with the right edge at `rightX` and the top at `y`, on the screen. A notice that is still there
    /// is replaced.
    void ShowMessageRightAligned(const wxString& text, int rightX, int y);

private:
    void OnTick(wxTimerEvent& event);
    void ShowAlpha(int alpha);

    wxPanel* m_panel;
    wxStaticText* m_label;
    wxTimer m_timer;
    const bool m_canFade;
    int m_holdTicks = 0;
    int m_alpha = 255;
};
