#pragma once

#include "cobeditor/CobPage.h"
#include "cobeditor/CobPages.h"
#include "formats/CobEdit.h"
#include "support/EditorAppFrame.h"

/// An object editor that has nothing but its pages, and remembers what they told it.
class FakeCobEditor : public CobPageHost
{
public:
    EditorAppFrame frame;
    CobDocument document;
    wxString path;
    std::map<CobItem, CaosEditorPanel*> tabs;
    int edits = 0;
    std::vector<CobItem> opened;
    CobPages* pages = nullptr;

    explicit FakeCobEditor(const CobDocument& document) : document(document)
    {
        pages = new CobPages(frame.frame, *this);
        frame.frame->SendSizeEvent();
        HandlePendingEvents();
    }

    IAppFrame& GetFrame() override { return frame; }
    CobDocument& GetDocument() override { return document; }
    wxString GetFilePath() const override { return path; }
    void OnEdited() override { ++edits; }
    void RefreshLabels() override {}
    void RebuildTree(const CobItem& selection) override { pages->Show(selection); }
    void Select(const CobItem& item) override { pages->Show(item); }
    void OpenItem(const CobItem& item) override { opened.push_back(item); }
    const CaosEditorPanel* FindTab(const CobItem& item) const override
    {
        const auto tab = tabs.find(item);
        return tab == tabs.end() ? nullptr : tab->second;
    }
    std::optional<int> AddRequiredFile(int agent) override { return ::AddRequiredFile(document, agent, "new1.wav"); }
    void AddEmbeddedFile() override {}
    void RemoveFile(const CobItem& file) override
    {
        if (file.kind == CobItem::RequiredFile)
            RemoveRequiredFile(document, file.agent, file.index);
        else
            RemoveEmbeddedFile(document, file.index);
    }
};
