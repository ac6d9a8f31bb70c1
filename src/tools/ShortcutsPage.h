#pragma once

#include "core/Preferences.h"
#include "ui/Shortcuts.h"

#include <wx/panel.h>

class ReportList;

/// The page of the preferences on which the user gives commands other keys.
class ShortcutsPage : public wxPanel
{
public:
    ShortcutsPage(wxWindow* parent, const Preferences& preferences);

    void Store(Preferences& preferences) const { preferences.shortcuts = m_overrides; }

private:
    void RefreshShortcutList();
    void EditSelectedShortcut();
    void Reset();
    void ResetAll();

    /// The command that is selected in the list, or null.
    const ShortcutDef* GetSelected() const;
    bool MayAssign(const ShortcutDef& definition, const wxString& accelerator);

    Shortcuts::Overrides m_overrides;
    ReportList* m_list;
};
