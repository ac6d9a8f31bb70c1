#pragma once

#include <wx/treectrl.h>

/// An item right below a tree's hidden root, counted from 0.
inline wxTreeItemId TopItem(const wxTreeCtrl& tree, int index)
{
    wxTreeItemIdValue cookie;
    wxTreeItemId item = tree.GetFirstChild(tree.GetRootItem(), cookie);
    while (index-- > 0)
        item = tree.GetNextSibling(item);
    return item;
}
