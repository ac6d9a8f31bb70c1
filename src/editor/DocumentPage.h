#pragma once

#include "toolkit/PageParts.h"

class CaosEditorPanel;
class IAppFrame;

/// The editor of a document that shows its items in a tree, as the pages beside that tree see it.
template<typename DocumentType, typename ItemType>
class DocumentPageHost
{
public:
    using Document = DocumentType;
    using Item = ItemType;

    virtual ~DocumentPageHost() = default;

    virtual IAppFrame& GetFrame() = 0;
    virtual Document& GetDocument() = 0;

    /// To be called after each change: marks the document as unsaved, brings its title up to date and keeps a copy.
    virtual void OnEdited() = 0;
    /// Brings the texts of the tree, and the titles of the tabs that show parts of the document, in line with it.
    virtual void RefreshLabels() = 0;
    /// Makes the tree anew, as after a change to which items there are, and selects an item.
    virtual void RebuildTree(const Item& selection) = 0;
    virtual void Select(const Item& item) = 0;

    /// Opens what can be edited as text in a tab of its own, or brings that forward.
    virtual void OpenItem(const Item& item) = 0;
    /// The tab that an item is open in; null when there is none.
    virtual const CaosEditorPanel* FindTab(const Item& item) const = 0;
};

/// A page beside the tree. It shows one item of the document at a time and changes it as the user types.
template<typename Host>
class DocumentPage : public ScrolledPage
{
public:
    DocumentPage(wxWindow* parent, Host& host) : ScrolledPage(parent), m_host(host) {}

    /// Shows an item that the document has. Also called again when the item may have changed.
    virtual void ShowItem(const typename Host::Item& item) = 0;

    /// Another page, or none, is about to come up. False when this one must stay: it has something that the user
    /// doesn't want to lose.
    virtual bool MayLeave() { return true; }
    /// The page isn't up any more.
    virtual void OnLeft() {}

protected:
    Host& m_host;
};
