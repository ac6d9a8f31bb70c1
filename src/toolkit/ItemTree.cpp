#include "toolkit/ItemTree.h"

#include "toolkit/AccessibleName.h"
#include "toolkit/CurrentEvent.h"

namespace {

bool IsKeyPressed()
{
    const auto event = GetCurrentEvent();
    return event && event->type == GDK_KEY_PRESS;
}

} // namespace

bool ItemTree::TryBefore(wxEvent& event)
{
    const wxEventType type = event.GetEventType();
    if (type == wxEVT_TREE_ITEM_ACTIVATED || type == wxEVT_TREE_ITEM_MENU) {
        const wxTreeItemId item = static_cast<const wxTreeEvent&>(event).GetItem();
        if (!item.IsOk() || (HasFlag(wxTR_HIDE_ROOT) && item == GetRootItem()))
            return true;
    }
    if (type == wxEVT_TREE_SEL_CHANGED) {
        const wxTreeItemId item = static_cast<const wxTreeEvent&>(event).GetItem();
        // wxWidgets tells screen readers nothing of the selection.
        SetAccessibleDescription(*this, item.IsOk() ? GetItemText(item) : wxString());
        if (item.IsOk() && IsKeyPressed()) // Under a click nothing moves.
            EnsureVisible(item);
    }
    return wxTreeCtrl::TryBefore(event);
}
