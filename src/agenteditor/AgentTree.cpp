#include "agenteditor/AgentTree.h"

wxString AgentTree::MakeLabel(const AgentItem& item) const
{
    return HasItem(m_document, item) ? MakeItemLabel(m_document, item) : wxString();
}

void AgentTree::Fill(const wxTreeItemId& root)
{
    FillBelow(root, {AgentItem::Root});
    Unfold({AgentItem::Agent});
    Unfold({AgentItem::FilesGroup});
}

void AgentTree::FillBelow(const wxTreeItemId& parent, const AgentItem& item)
{
    for (const AgentItem& below : GetItemsBelow(m_document, item))
        FillBelow(Append(parent, below), below);
}
