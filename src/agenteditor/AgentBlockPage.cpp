#include "agenteditor/AgentBlockPage.h"

#include "formats/Positions.h"

AgentBlockPage::AgentBlockPage(wxWindow* parent, AgentPageHost& host)
    : AgentPage(parent, host), m_fields([this] { OnEdited(); })
{
    SetSizer(new wxBoxSizer(wxVERTICAL));
}

void AgentBlockPage::ShowItem(const AgentItem& item)
{
    m_item = item;
    m_fields.Fill();
}

AgentBlock* AgentBlockPage::GetBlock() const
{
    return ItemAt(m_host.GetDocument().blocks, m_item.block);
}

void AgentBlockPage::OnEdited()
{
    m_host.OnEdited();
    m_host.RefreshLabels();
}
