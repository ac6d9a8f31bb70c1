#pragma once

#include "agenteditor/AgentItem.h"
#include "ui/TreeKeeper.h"

#include <optional>
#include <vector>

/// The tree of an agent editor: all that the document has, each item with a text that says what it holds.
class AgentTree : public wxTreeCtrl
{
public:
    AgentTree(wxWindow* parent, const AgentDocument& document);

    /// Makes the items anew. What the user has unfolded, selected and scrolled to stays in place.
    void Rebuild();
    /// Shows a document that has nothing to do with the one before.
    void ShowNewDocument();
    /// Brings the texts in line with the document.
    void RefreshLabels();

    /// What an item of the tree stands for; nothing for an invalid one.
    std::optional<AgentItem> GetItem(const wxTreeItemId& item) const;
    std::vector<AgentItem> GetSelectedItems() const;
    /// The selected item that the user works on; nothing when none is selected.
    std::optional<AgentItem> GetCurrentItem() const;

    /// Selects only this item and brings it into view. Like the selection of nothing, it raises no event. When the tree
    /// doesn't have the item, the selection stays.
    void Select(const AgentItem& item);
    void SelectNothing();
    void Unfold(const AgentItem& item);

private:
    wxTreeItemId Find(const AgentItem& item) const;
    wxTreeItemId Append(const wxTreeItemId& parent, const AgentItem& item);
    void AppendAll(const wxTreeItemId& parent, AgentItem::Kind kind, int block, std::size_t count);
    void Fill(const wxTreeItemId& root);
    void FillAgent(const wxTreeItemId& root, int position);

    const AgentDocument& m_document;
    TreeKeeper m_keeper;
};

/// Whether the document has what the item stands for.
bool HasItem(const AgentDocument& document, const AgentItem& item);
