#include "ui/WindowGeometry.h"

#include <gtk/gtk.h>
#include <wx/display.h>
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

} // namespace WindowGeometry
