#pragma once

#include "support/EditorAppFrame.h"

#include <map>
#include <vector>

/// The editor of a document that has nothing but its pages, and remembers what they told it.
template<typename Host, typename Pages>
class FakeDocumentEditor : public Host
{
public:
    using Document = typename Host::Document;
    using Item = typename Host::Item;

    EditorAppFrame frame;
    Document document;
    std::map<Item, CaosEditorPanel*> tabs;
    int edits = 0;
    std::vector<Item> selected;
    std::vector<Item> opened;
    Pages* pages = nullptr;

    explicit FakeDocumentEditor(const Document& document) : document(document)
    {
        pages = new Pages(frame.frame, *this);
        frame.frame->SendSizeEvent();
        HandlePendingEvents();
    }

    IAppFrame& GetFrame() override { return frame; }
    Document& GetDocument() override { return document; }
    void OnEdited() override { ++edits; }
    void RefreshLabels() override {}
    void RebuildTree(const Item& selection) override { pages->Show(selection); }
    void Select(const Item& item) override
    {
        selected.push_back(item);
        pages->Show(item);
    }
    void OpenItem(const Item& item) override { opened.push_back(item); }
    const CaosEditorPanel* FindTab(const Item& item) const override
    {
        const auto tab = tabs.find(item);
        return tab == tabs.end() ? nullptr : tab->second;
    }
};
