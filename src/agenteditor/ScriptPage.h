#pragma once

#include "agenteditor/AgentPage.h"

class TextView;
class WrappedLabel;

/// A script to read. It is edited in a tab of its own.
class ScriptPage : public AgentPage
{
public:
    ScriptPage(wxWindow* parent, AgentPageHost& host);

    void ShowItem(const AgentItem& item) override;

private:
    void Export();

    AgentItem m_item;
    WrappedLabel* m_scriptInfoLabel;
    TextView* m_scriptInfoText;
};
