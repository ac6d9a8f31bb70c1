#pragma once

#include "agenteditor/AgentItem.h"

#include <wx/scrolwin.h>

#include <optional>

class CaosEditorPanel;
class IAppFrame;

/// An agent editor as its pages see it.
class AgentPageHost
{
public:
    virtual ~AgentPageHost() = default;

    virtual IAppFrame& GetFrame() = 0;
    virtual AgentDocument& GetDocument() = 0;

    /// To be called after each change: marks the document as unsaved, brings its title up to date and keeps a copy.
    /// A changed agent also needs `AgentBlock::MarkChanged`.
    virtual void OnEdited() = 0;
    /// Brings the texts of the tree, and the titles of the tabs that show scripts and files, in line with the document.
    virtual void RefreshLabels() = 0;
    /// Makes the tree anew, as after a change to which items there are, and selects an item.
    virtual void RebuildTree(const AgentItem& selection) = 0;
    virtual void Select(const AgentItem& item) = 0;

    /// Opens a script, or a file that can be edited, in a tab of its own, or brings that forward.
    virtual void OpenItem(const AgentItem& item) = 0;

    /// The tab that a script or file is open in; null when there is none.
    virtual const CaosEditorPanel* FindTab(const AgentItem& item) const = 0;
    virtual int CountTabs() const = 0;
    /// The document with the texts of all open tabs, without taking them into it. Nothing, with an error to show, when
    /// one can't be stored.
    virtual std::optional<AgentDocument> CopyWithOpenTexts(wxString& error) const = 0;
    /// Closes all tabs without asking.
    virtual void CloseTabs() = 0;
};

/// A page of an agent editor. It shows one item of the document at a time and changes it as the user types.
class AgentPage : public wxScrolledWindow
{
public:
    AgentPage(wxWindow* parent, AgentPageHost& host)
        : wxScrolledWindow(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, wxHSCROLL | wxVSCROLL | wxTAB_TRAVERSAL),
          m_host(host)
    {
        SetScrollRate(FromDIP(10), FromDIP(10));
    }

    /// Shows an item that the document has. Also called again when the item may have changed.
    virtual void ShowItem(const AgentItem& item) = 0;

    /// Another page, or none, is about to come up. False when this one must stay: it has something that the user
    /// doesn't want to lose.
    virtual bool MayLeave() { return true; }
    /// It isn't up any more.
    virtual void OnLeft() {}

protected:
    AgentPageHost& m_host;
};
