#pragma once

#include "formats/AgentItem.h"

#include <wx/simplebook.h>

#include <map>

class AgentPage;
class AgentPageHost;
class PraySourcePage;
struct ThemeColors;
struct UnappliedSource;

/// The right side of an agent editor: the page of the item that is selected in its tree, or the source text of all
/// agents.
class AgentPages : public wxSimplebook
{
public:
    AgentPages(wxWindow* parent, AgentPageHost& host);

    /// Shows an item. False when the user wants to stay on the page that is up, as it has something unsaved.
    bool Show(const AgentItem& item);
    using wxSimplebook::Show;

    /// Shows the current item again, as it may have changed.
    void Refresh();

    /// Shows all agents as text that can be edited. False when the user wants to keep what was typed there before.
    bool ShowSource();

    /// Shows source text from before a crash.
    void RecoverSource(const UnappliedSource& source);
    /// Applies source text that isn't applied yet. False when that fails, or, without an error, when the user cancels.
    bool ApplySource(wxString& error);
    /// Gives up source text that isn't applied, as when the document is read anew.
    void RejectSource();

    /// Also needed when the editors get another font.
    void ApplyTheme(const ThemeColors& colours);

private:
    bool HasUnappliedSource() const;
    template<typename Page>
    Page* Add();
    /// The page for an item; null when the item has none, or the document doesn't have the item.
    AgentPage* ChoosePage(const AgentItem& item) const;
    void BringUp(AgentPage* page);

    AgentPageHost& m_host;
    AgentItem m_item;
    AgentPage* m_current = nullptr; ///< null while there is nothing to show

    std::map<AgentItem::Kind, AgentPage*> m_pageOf; ///< for the kinds that have one
    AgentPage* m_eggs;                              ///< in place of the properties of other agents
    PraySourcePage* m_source;
};
