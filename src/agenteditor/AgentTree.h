#pragma once

#include "agenteditor/AgentItem.h"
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
    void FillAgent(const wxTreeItemId& root, int position);

    const AgentDocument& m_document;
};

/// Whether the document has what the item stands for.
bool HasItem(const AgentDocument& document, const AgentItem& item);
