#pragma once

#include "cobeditor/CobItem.h"
#include "ui/DocumentTree.h"

/// The tree of an object editor: all that the document has.
class CobTree : public DocumentTree<CobItem>
{
public:
    CobTree(wxWindow* parent, const CobDocument& document) : DocumentTree(parent, wxTR_SINGLE), m_document(document) {}

private:
    wxString MakeLabel(const CobItem& item) const override;
    void Fill(const wxTreeItemId& root) override;
    void FillAgent(const wxTreeItemId& item, int position);

    const CobDocument& m_document;
};
