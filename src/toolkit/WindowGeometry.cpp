#include "toolkit/WindowGeometry.h"

#include <gdk/gdkx.h>
#include <gtk/gtk.h>
#include <wx/display.h>
#include <wx/sizer.h>
#include <wx/stattext.h>
#include <wx/textctrl.h>
#include <wx/toplevel.h>

#include <algorithm>

namespace {

constexpr int kTitleHeight = 24;
constexpr int kReachableWidth = 80;

bool CanReach(const wxRect& window)
{
    const wxRect title(window.x, window.y, window.width, kTitleHeight);
    for (unsigned i = 0; i < wxDisplay::GetCount(); ++i) {
        const wxRect visible = wxDisplay(i).GetClientArea().Intersect(title);
        if (visible.width >= kReachableWidth && visible.height >= kTitleHeight)
            return true;
    }
    return false;
}

unsigned DisplayFor(const wxTopLevelWindow& window)
{
    int display = wxDisplay::GetFromWindow(&window);
    if (display == wxNOT_FOUND)
        display = wxDisplay::GetFromPoint(window.GetPosition());
    return display == wxNOT_FOUND ? 0 : static_cast<unsigned>(display);
}

/// The least room that a control needs for its text, where wxWidgets may give it less.
wxSize RoomForText(const wxWindow& control)
{
    const auto* label = dynamic_cast<const wxStaticText*>(&control);
    if (label && !label->IsEllipsized())
        return label->GetTextExtent(label->GetLabelText());
    const auto* field = dynamic_cast<const wxTextCtrl*>(&control);
    if (!field || field->IsMultiLine())
        return wxDefaultSize;
    int height = 0;
    gtk_widget_get_preferred_height(field->GetHandle(), nullptr, &height);
    return wxSize(-1, height);
}

/// What the window manager needs for a window's title, with an icon and buttons beside it.
int WidthForTitle(const wxTopLevelWindow& window)
{
    constexpr int kButtons = 8; ///< their width, as a multiple of the title's height
    const wxFont font = window.GetFont().Bold();
    int width = 0;
    int height = 0;
    window.GetTextExtent(window.GetTitle(), &width, &height, nullptr, nullptr, &font);
    return width + kButtons * height;
}

void FitParts(const wxWindow& window)
{
    for (wxWindow* part : window.GetChildren()) {
        wxSize size = part->GetMinSize();
        size.IncTo(RoomForText(*part));
        part->SetMinSize(size);
        if (!part->IsTopLevel())
            FitParts(*part);
    }
}

} // namespace

namespace WindowGeometry {

void EnsureOnScreen(wxTopLevelWindow& window)
{
    if (CanReach(window.GetRect()))
        return;
    const wxRect area = wxDisplay(DisplayFor(window)).GetClientArea();
    const int width = std::min(window.GetSize().x, area.width);
    const int height = std::min(window.GetSize().y, area.height);
    window.SetSize(area.x + (area.width - width) / 2, area.y + (area.height - height) / 2, width, height);
}

void SettleBeforeFirstShow(wxTopLevelWindow& window)
{
    const GtkAllocation whole = {0, 0, window.GetSize().x, window.GetSize().y};
    gtk_widget_set_allocation(window.GetHandle(), &whole);
}

wxPoint GetPlaceToRestore(const wxTopLevelWindow& window)
{
    // After some dialogs, wxWidgets gives the place of the window without its title bar.
    GdkWindow* shown = gtk_widget_get_window(window.GetHandle());
    if (!shown)
        return window.GetPosition();
    GdkRectangle whole;
    gdk_window_get_frame_extents(shown, &whole);
    return wxPoint(whole.x, whole.y);
}

wxSize GetSizeToRestore(const wxTopLevelWindow& window)
{
    wxSize size = window.GetSize();
    // Where there is no X server, wxWidgets counts the window's frame and shadow as well once it is shown.
    if (!GDK_IS_X11_DISPLAY(gtk_widget_get_display(window.GetHandle())))
        gtk_window_get_size(GTK_WINDOW(window.GetHandle()), &size.x, &size.y);
    return size;
}

wxSize SizeForFont(const wxWindow& window, const wxSize& usual)
{
    // A dialog unit grows with the font. With a usual one it is two pixels wide.
    const double growth = window.ConvertDialogToPixels(wxSize(100, 0)).x / double(window.FromDIP(200));
    wxSize size = window.FromDIP(usual) * std::max(growth, 1.0);
    wxSize room = wxDisplay(&window).GetClientArea().GetSize();
    room.y -= 2 * kTitleHeight; // The desktop adds a title, which a large font makes higher.
    size.DecTo(room);
    return size;
}

void FitToFont(wxWindow& window)
{
    FitParts(window);
    if (const auto* frame = dynamic_cast<wxTopLevelWindow*>(&window); frame && window.GetSizer()) {
        wxSize size = window.GetClientSize();
        size.IncTo(window.GetSizer()->GetMinSize());
        size.IncTo(wxSize(WidthForTitle(*frame), -1));
        window.SetClientSize(size);
    }
    window.Layout();
}

} // namespace WindowGeometry
