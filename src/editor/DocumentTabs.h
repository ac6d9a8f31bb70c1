#pragma once

#include "editor/CaosEditorPanel.h"
#include "editor/ScriptEditors.h"
#include "ui/DocumentAutosave.h"
#include "ui/IAppFrame.h"

#include <wx/weakref.h>

#include <algorithm>

/// The tabs in which a document's scripts, and other texts that it holds, are edited. Each has one tab at most.
///
/// `Part` is how the document names what a tab edits. The document says when its parts move.
template<typename Part>
class DocumentTabs
{
public:
    DocumentTabs(IAppFrame& frame, ScriptOwner& owner) : m_frame(frame), m_owner(owner) {}

    /// Null when the part has no tab.
    CaosEditorPanel* Find(const Part& part) const
    {
        const auto found = std::ranges::find(m_tabs, part, &Tab::part);
        return found == m_tabs.end() ? nullptr : found->editor.get();
    }
    /// What an editor edits; nothing when that isn't in the document any more.
    std::optional<Part> FindPart(const CaosEditorPanel& editor) const
    {
        const auto found = std::ranges::find(m_tabs, &editor, &Tab::GetEditor);
        return found == m_tabs.end() ? std::nullopt : std::optional(found->part);
    }
    bool Has(const DocumentPanel& document) const
    {
        return std::ranges::any_of(m_tabs, [&](const Tab& tab) { return tab.editor.get() == &document; });
    }
    std::size_t GetCount() const { return m_tabs.size(); }

    /// Opens a tab in front of the others.
    void Open(const Part& part, const wxString& title, const wxString& text, TextKind kind)
    {
        m_tabs.push_back({part, OpenTextOfDocument(m_frame, m_owner, title, text, kind)});
    }
    /// Forgets an editor that closes or now edits something else.
    void Forget(const CaosEditorPanel& editor)
    {
        std::erase_if(m_tabs, [&](const Tab& tab) { return tab.editor.get() == &editor; });
    }

    /// Follows the parts to where they now are. The function returns nothing for one that is gone.
    template<typename Where>
    void Follow(const Where& where)
    {
        std::erase_if(m_tabs, [&](const Tab& tab) { return !where(tab.part); });
        for (Tab& tab : m_tabs)
            tab.part = *where(tab.part);
    }
    template<typename MakeTitle>
    void SetTitles(const MakeTitle& makeTitle)
    {
        for (const Tab& tab : m_tabs) {
            if (const wxString title = makeTitle(tab.part); tab.editor && tab.editor->GetTitle() != title)
                tab.editor->SetTitle(title);
        }
    }

    bool HasChanges() const
    {
        return std::ranges::any_of(m_tabs, [](const Tab& tab) { return tab.editor && tab.editor->IsModified(); });
    }
    /// Hands over the text of each tab with changes: `take(part, text, error)`. When one is refused, it still goes
    /// through the others; the result is false then, and `error` names the tab.
    template<typename Take>
    bool TakeTexts(const Take& take, wxString& error) const
    {
        bool areTaken = true;
        for (const Tab& tab : m_tabs) {
            wxString reason;
            if (!tab.editor || !tab.editor->IsModified() || take(tab.part, tab.editor->GetText(), reason))
                continue;
            if (std::exchange(areTaken, false))
                error = tab.editor->GetTitle() + ": " + reason;
        }
        return areTaken;
    }
    /// The document is saved with all texts.
    void OnSaved()
    {
        for (const Tab& tab : m_tabs) {
            if (tab.editor)
                tab.editor->SetModified(false);
        }
    }
    /// The user, when asked about the document, chose not to save it.
    void SetDeclined(bool declined)
    {
        for (const Tab& tab : m_tabs) {
            if (tab.editor)
                tab.editor->Autosave().SetDeclined(declined);
        }
    }

    /// Closes the tabs of the parts for which the function returns true. First asks about the unsaved texts of all;
    /// false, with every tab still there, when the user cancels.
    template<typename Condition>
    bool AskAndClose(const Condition& isAffected)
    {
        std::vector<Tab> affected;
        std::ranges::copy_if(m_tabs, std::back_inserter(affected), isAffected, &Tab::part);
        for (const Tab& tab : affected) {
            if (tab.editor && !tab.editor->PromptSaveIfModified())
                return false;
        }
        for (const Tab& tab : affected)
            RemoveEditor(m_frame, tab.editor.get());
        return true;
    }
    /// Closes all tabs without asking, and without taking their texts.
    void CloseAll()
    {
        while (!m_tabs.empty()) {
            const Tab tab = m_tabs.back();
            m_tabs.pop_back();
            if (tab.editor)
                tab.editor->SetModified(false);
            RemoveEditor(m_frame, tab.editor.get());
        }
    }

private:
    struct Tab
    {
        Part part;
        wxWeakRef<CaosEditorPanel> editor; ///< null once the window has destroyed it

        const CaosEditorPanel* GetEditor() const { return editor.get(); }
    };

    IAppFrame& m_frame;
    ScriptOwner& m_owner;
    std::vector<Tab> m_tabs;
};
