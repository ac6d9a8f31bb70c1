#pragma once

#include <wx/panel.h>

#include <functional>
#include <string>

class CommandLineSession;
class wxChoice;
class wxListBox;
struct SnippetEntry;
struct ThemeColors;

/// The sidecar: the user's snippets or substitutions, beside the transcript. A double click puts one into the input.
class SnippetList : public wxPanel
{
public:
    SnippetList(wxWindow* parent, CommandLineSession& session);

    std::function<void(const SnippetEntry& snippet)> onSnippetChosen;
    std::function<void(const SnippetEntry& substitution)> onSubstitutionChosen;
    /// What a new snippet begins with.
    std::function<wxString()> getInput;
    /// Gives the keyboard to the input, where the user goes on after the manager.
    std::function<void()> focusInput;

    /// Reads the names again.
    void RefreshSidecarList();
    void ApplyTheme(const ThemeColors& colours);

private:
    bool ShowsSubstitutions() const;
    /// The snippet or substitution in a row; null when it is gone, or there is no such row.
    const SnippetEntry* FindEntry(int row) const;
    void OnSidecarActivated(int row);
    /// Shows the text of the row under the mouse.
    void ShowTip(int row);
    void ShowManager(bool withNewEntry);

    CommandLineSession& m_session;
    wxChoice* m_sidecarKind;
    wxListBox* m_sidecarList;
    int m_hoveredItem;
};
