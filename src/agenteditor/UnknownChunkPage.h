#pragma once

#include "agenteditor/AgentPage.h"

class wxStaticText;
class wxTextCtrl;

/// A chunk of a type that the program doesn't know. It is saved as it is.
class UnknownChunkPage : public AgentPage
{
public:
    UnknownChunkPage(wxWindow* parent, AgentPageHost& host);

    void ShowItem(const AgentItem& item) override;

private:
    wxStaticText* m_type;
    wxStaticText* m_name;
    wxStaticText* m_size;
    wxTextCtrl* m_dump;
};
