#pragma once

#include "ui/WindowFollower.h"

#include <wx/frame.h>

#include <vector>

class wxCheckBox;
class wxTextCtrl;

/// A window beside the main window, such as a search or a reference. Closing it, even with Ctrl+W, only hides it, so
/// that it comes back as the user left it.
///
/// One that has to ask first overrides `MayClose`. One that has to end something binds `wxEVT_CLOSE_WINDOW` itself: it
/// vetoes the event to stay open, or skips it to be hidden.
class ToolWindow : public wxFrame, public WindowFollower
{
public:
    /// The window goes with its parent. The size is for a font of usual size.
    ToolWindow(wxWindow* parent, const wxString& title, const wxSize& size, long style = wxDEFAULT_FRAME_STYLE);

    bool Show(bool show = true) override;

    /// Colours everything in the window; see `ApplyToolColours`. Call it when all controls are there, and again when
    /// the theme changes.
    void ApplyTheme(const ThemeColors& theme) override;

    /// The keys of this window's own commands, besides Ctrl+W.
    void SetKeys(std::vector<wxAcceleratorEntry> keys);

    void SetAlwaysOnTop(bool onTop);
    bool IsAlwaysOnTop() const { return HasFlag(wxSTAY_ON_TOP); }

    /// Shows the window in front of others, where the user can type a new search at once if it has one.
    void BringUp();

protected:
    void SetSearchField(wxTextCtrl& field) { m_searchField = &field; }
    /// The "Always on Top" box, for the derived window to place.
    wxCheckBox* CreateAlwaysOnTopBox(wxWindow* parent);

private:
    void OnClose(wxCloseEvent& event);

    wxTextCtrl* m_searchField = nullptr;
    bool m_isFitted = false; ///< to the desktop's font
};

/// Colours a tool window or a dialog with all that is in it: its surface, and its lists and fields a little set off.
/// Buttons and styled text keep their own colours, and so does everything when the theme leaves it to the desktop.
void ApplyToolColours(wxWindow& window, const ThemeColors& theme);
