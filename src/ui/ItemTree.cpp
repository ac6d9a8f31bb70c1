#include "ui/ItemTree.h"

bool ItemTree::TryBefore(wxEvent& event)
{
    const wxEventType type = event.GetEventType();
    if (type == wxEVT_TREE_ITEM_ACTIVATED || type == wxEVT_TREE_ITEM_MENU) {
        const wxTreeItemId item = static_cast<const wxTreeEvent&>(event).GetItem();
        if (!item.IsOk() || (HasFlag(wxTR_HIDE_ROOT) && item == GetRootItem()))
            return true;
    }
    return wxTreeCtrl::TryBefore(event);
}
