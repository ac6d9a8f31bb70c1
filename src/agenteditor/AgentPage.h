#pragma once

#include "editor/DocumentPage.h"
#include "formats/AgentItem.h"

#include <wx/string.h>

#include <optional>
#include <string>

/// All agents of a document as text that somebody has changed and not applied yet, in UTF-8.
struct UnappliedSource
{
    std::string text;
    std::string original; ///< the text as it was made from the agents
};

/// An agent editor as its pages see it.
class AgentPageHost : public DocumentPageHost<AgentDocument, AgentItem>
{
public:
    virtual int CountTabs() const = 0;
    /// The document with the texts of all open tabs, without taking them into it. Nothing, with an error to show, when
    /// one can't be stored.
    virtual std::optional<AgentDocument> CopyWithOpenTexts(wxString& error) const = 0;
    /// Closes all tabs without asking.
    virtual void CloseTabs() = 0;
    /// Tells the editor of each change to the source text, which is unsaved work too. Nothing when all is applied or
    /// rejected.
    virtual void KeepSource(std::optional<UnappliedSource> source) = 0;
};

/// A page of an agent editor.
class AgentPage : public DocumentPage<AgentPageHost>
{
public:
    using DocumentPage::DocumentPage;
};
