#pragma once

#include "agenteditor/AgentPage.h"

class WrappedLabel;
class wxTextCtrl;

/// A chunk of a type that the program doesn't know. It is saved as it is.
class UnknownChunkPage : public AgentPage
{
public:
    UnknownChunkPage(wxWindow* parent, AgentPageHost& host);

    void ShowItem(const AgentItem& item) override;

private:
    WrappedLabel* m_unknownTypeLabel;
    WrappedLabel* m_unknownNameLabel;
    WrappedLabel* m_unknownSizeLabel;
    wxTextCtrl* m_unknownDumpCtrl;
};
