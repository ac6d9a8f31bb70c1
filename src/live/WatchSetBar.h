#pragma once

#include <wx/panel.h>

class WatchList;
class wxChoice;

/// Keeps the expressions of a watch under a name, for any watch to show again.
class WatchSetBar : public wxPanel
{
public:
    WatchSetBar(wxWindow* parent, WatchList& list);

private:
    void PopulateSetChoice();
    /// Saves the changed sets and offers them.
    void StoreSets();
    void ShowChosenSet();
    void SaveCurrentExpressions();
    void DeleteExpressionSet();

    WatchList& m_list;
    wxChoice* m_choice;
};
