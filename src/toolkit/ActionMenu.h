#pragma once

#include <wx/menu.h>
#include <wx/window.h>

#include <functional>
#include <utility>

/// A menu that pops up. What the user chooses is done once the menu has closed and the click is over, as it may ask
/// questions and destroy windows. It isn't done when the given window is gone by then.
class ActionMenu : public wxMenu
{
public:
    explicit ActionMenu(wxWindow& window) : m_window(window) {}

    wxMenuItem& Add(const wxString& label, std::function<void()> action, wxItemKind kind = wxITEM_NORMAL)
    {
        wxMenuItem* item = Append(wxID_ANY, label, wxString(), kind);
        Bind(
            wxEVT_MENU, [&window = m_window, action = std::move(action)](wxCommandEvent&) { window.CallAfter(action); },
            item->GetId());
        return *item;
    }
    void AddChecked(const wxString& label, bool isChecked, std::function<void()> action)
    {
        Add(label, std::move(action), wxITEM_CHECK).Check(isChecked);
    }

private:
    wxWindow& m_window;
};
