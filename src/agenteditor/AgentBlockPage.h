#pragma once

#include "agenteditor/AgentPage.h"
#include "ui/DocumentFields.h"

/// A page that shows an agent, or something that belongs to one.
class AgentBlockPage : public AgentPage
{
public:
    AgentBlockPage(wxWindow* parent, AgentPageHost& host);

    void ShowItem(const AgentItem& item) override;

protected:
    /// The agent that is shown, or that the shown item belongs to. Null when the document doesn't have it any more.
    AgentBlock* GetBlock() const;

    /// Where a member of the agent lies.
    template<typename Value>
    DocumentFields::Place<Value> InBlock(Value AgentBlock::*member) const
    {
        return [this, member] {
            AgentBlock* block = GetBlock();
            return block ? &(block->*member) : nullptr;
        };
    }

    /// What follows each change of the agent.
    virtual void OnEdited();

    AgentItem m_item;
    DocumentFields m_fields;
};
