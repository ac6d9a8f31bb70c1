#pragma once

#include "formats/AgentItem.h"
#include "ui/DocumentTree.h"

/// The tree of an agent editor: all that the document has.
class AgentTree : public DocumentTree<AgentItem>
{
public:
    AgentTree(wxWindow* parent, const AgentDocument& document)
        : DocumentTree(parent, wxTR_MULTIPLE), m_document(document)
    {}

private:
    wxString MakeLabel(const AgentItem& item) const override;
    void Fill(const wxTreeItemId& root) override;
    /// Appends what the document has below an item.
    void FillBelow(const wxTreeItemId& parent, const AgentItem& item);

    const AgentDocument& m_document;
};
