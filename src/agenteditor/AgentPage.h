#pragma once

#include "agenteditor/AgentItem.h"

#include <wx/panel.h>

#include <string>

class IAppFrame;

/// An agent editor as its pages see it.
class AgentPageHost
{
public:
    virtual ~AgentPageHost() = default;

    virtual IAppFrame& GetFrame() = 0;
    virtual AgentDocument& GetDocument() = 0;

    /// To be called after each change: marks the document as unsaved, brings its title up to date and keeps a copy.
    /// `AgentBlock::MarkChanged` comes before the change.
    virtual void OnEdited() = 0;
    /// Brings the texts of the tree, and the titles of the tabs that show scripts and files, in line with the document.
    virtual void RefreshLabels() = 0;
    /// Makes the tree anew, as after a change to which items there are, and selects an item.
    virtual void RebuildTree(const AgentItem& selection) = 0;
    virtual void Select(const AgentItem& item) = 0;

    /// Opens a script, or a file that can be edited, in a tab of its own, or brings that forward.
    virtual void OpenItem(const AgentItem& item) = 0;
    /// Takes the texts of all open tabs into the document. False, with an error to show, when one can't be stored.
    virtual bool TakeOpenTexts(wxString& error) = 0;
};

/// A page of an agent editor. It shows one item of the document at a time and changes it as the user types.
class AgentPage : public wxPanel
{
public:
    AgentPage(wxWindow* parent, AgentPageHost& host) : wxPanel(parent), m_host(host) {}

    /// Shows an item that the document has. Also called again when the item may have changed.
    virtual void ShowItem(const AgentItem& item) = 0;

    /// Another page, or none, is about to come up. False when this one must stay: it has something that the user
    /// doesn't want to lose.
    virtual bool MayLeave() { return true; }

protected:
    AgentPageHost& m_host;
};
