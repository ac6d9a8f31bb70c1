#pragma once

#include "agenteditor/AgentPage.h"
#include "agenteditor/AgentPages.h"
#include "support/FakeDocumentEditor.h"

class FakeAgentEditor : public FakeDocumentEditor<AgentPageHost, AgentPages>
{
public:
    using FakeDocumentEditor::FakeDocumentEditor;

    int CountTabs() const override { return static_cast<int>(tabs.size()); }
    std::optional<AgentDocument> CopyWithOpenTexts(wxString&) const override { return document; }
    void CloseTabs() override { tabs.clear(); }
    void KeepSource(std::optional<UnappliedSource> source) override { unapplied = std::move(source); }

    std::optional<UnappliedSource> unapplied;
};
