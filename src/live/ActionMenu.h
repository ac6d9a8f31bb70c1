#pragma once

#include <wx/menu.h>

#include <functional>
#include <map>
#include <utility>

/// A menu that does what the user chooses, once it has closed.
class ActionMenu
{
public:
    wxMenuItem& Add(const wxString& label, std::function<void()> action, wxItemKind kind = wxITEM_NORMAL)
    {
        wxMenuItem* item = m_menu.Append(wxID_ANY, label, wxString(), kind);
        m_actions[item->GetId()] = std::move(action);
        return *item;
    }
    void AddChecked(const wxString& label, bool isChecked, std::function<void()> action)
    {
        Add(label, std::move(action), wxITEM_CHECK).Check(isChecked);
    }
    void AddSeparator() { m_menu.AppendSeparator(); }

    void Show(wxWindow& window, const wxPoint& place)
    {
        const auto chosen = m_actions.find(window.GetPopupMenuSelectionFromUser(m_menu, place));
        if (chosen != m_actions.end())
            chosen->second();
    }

private:
    wxMenu m_menu;
    std::map<int, std::function<void()>> m_actions;
};
