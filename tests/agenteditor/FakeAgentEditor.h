#pragma once

#include "agenteditor/AgentPage.h"
#include "agenteditor/AgentPages.h"
#include "support/EditorAppFrame.h"

/// An agent editor that has nothing but its pages, and remembers what they told it.
class FakeAgentEditor : public AgentPageHost
{
public:
    EditorAppFrame frame;
    AgentDocument document;
    std::map<AgentItem, CaosEditorPanel*> tabs;
    int edits = 0;
    std::vector<AgentItem> selected;
    std::vector<AgentItem> opened;
    AgentPages* pages = nullptr;

    explicit FakeAgentEditor(const AgentDocument& document) : document(document)
    {
        pages = new AgentPages(frame.frame, *this);
        frame.frame->SendSizeEvent();
        HandlePendingEvents();
    }

    IAppFrame& GetFrame() override { return frame; }
    AgentDocument& GetDocument() override { return document; }
    void OnEdited() override { ++edits; }
    void RefreshLabels() override {}
    void RebuildTree(const AgentItem& selection) override { pages->Show(selection); }
    void Select(const AgentItem& item) override
    {
        selected.push_back(item);
        pages->Show(item);
    }
    void OpenItem(const AgentItem& item) override { opened.push_back(item); }
    const CaosEditorPanel* FindTab(const AgentItem& item) const override
    {
        const auto tab = tabs.find(item);
        return tab == tabs.end() ? nullptr : tab->second;
    }
    int CountTabs() const override { return static_cast<int>(tabs.size()); }
    std::optional<AgentDocument> CopyWithOpenTexts(wxString&) const override { return document; }
    void CloseTabs() override { tabs.clear(); }
};
