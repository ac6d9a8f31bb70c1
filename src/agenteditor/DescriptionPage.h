#pragma once

#include "agenteditor/AgentBlockPage.h"

class wxChoice;

/// What an agent says about itself in one language.
class DescriptionPage : public AgentBlockPage
{
public:
    DescriptionPage(wxWindow* parent, AgentPageHost& host);

    void ShowItem(const AgentItem& item) override;

private:
    AgentDescription* GetDescription() const;
    void TakeLanguage();

    wxChoice* m_descriptionLanguageChoice;
};
