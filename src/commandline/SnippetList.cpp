#include "commandline/SnippetList.h"

#include "commandline/CommandLineSession.h"
#include "core/ThemeColors.h"
#include "toolkit/AccessibleName.h"
#include "toolkit/ShortText.h"
#include "toolkit/ToolkitColour.h"
#include "ui/IAppFrame.h"

#include <wx/button.h>
#include <wx/choice.h>
#include <wx/listbox.h>
#include <wx/sizer.h>

SnippetList::SnippetList(wxWindow* parent, CommandLineSession& session)
    : wxPanel(parent),
      m_session(session),
      m_sidecarKind(new wxChoice(this, wxID_ANY)),
      m_sidecarList(new wxListBox(this, wxID_ANY))
{
    m_sidecarKind->Append("Snippets");
    m_sidecarKind->Append("Substitutions");
    m_sidecarKind->SetSelection(0);
    m_sidecarKind->Bind(wxEVT_CHOICE, [this](wxCommandEvent&) {
        m_sidecarList->SetSelection(wxNOT_FOUND);
        RefreshSidecarList();
    });
    SetAccessibleName(*m_sidecarList, "Snippets");
    m_sidecarList->Bind(wxEVT_LISTBOX_DCLICK,
                        [this](wxCommandEvent& event) { OnSidecarActivated(event.GetSelection()); });
    m_sidecarList->Bind(wxEVT_MOTION, [this](wxMouseEvent& event) {
        event.Skip();
        const int row = m_sidecarList->HitTest(event.GetPosition());
        if (row != m_hoveredItem)
            ShowTip(row);
    });

    const int gap = FromDIP(3);
    auto* buttons = new wxBoxSizer(wxHORIZONTAL);
    const auto addButton = [&](const wxString& label, const wxString& tip, bool withNewEntry) {
        auto* button = new wxButton(this, wxID_ANY, label, wxDefaultPosition, wxDefaultSize, wxBU_EXACTFIT);
        button->SetToolTip(tip);
        button->Bind(wxEVT_BUTTON, [this, withNewEntry](wxCommandEvent&) { ShowManager(withNewEntry); });
        buttons->Add(button, wxSizerFlags(1).Border(wxRIGHT, gap));
    };
    addButton("New...", "Use the current command-line text to start a snippet or substitution.", true);
    addButton("Manage...", "Open the snippet manager", false);

    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(m_sidecarKind, wxSizerFlags().Expand().Border(wxALL, gap));
    rows->Add(m_sidecarList, wxSizerFlags(1).Expand().Border(wxLEFT | wxRIGHT, gap));
    rows->Add(buttons, wxSizerFlags().Expand().Border(wxALL, gap));
    SetSizer(rows);
    RefreshSidecarList();
}

bool SnippetList::ShowsSubstitutions() const
{
    return m_sidecarKind->GetSelection() == 1;
}

void SnippetList::RefreshSidecarList()
{
    const SnippetStore& store = m_session.GetStore();
    const bool areSubstitutions = ShowsSubstitutions();
    wxArrayString names;
    for (const SnippetEntry& entry : areSubstitutions ? store.Substitutions() : store.Snippets()) {
        // The command line's own commands hide snippets of the same name.
        if (areSubstitutions || !store.IsReservedSnippetName(entry.name))
            names.push_back((areSubstitutions ? '$' : '/') + wxString::FromUTF8(entry.name));
    }
    const wxString selected = m_sidecarList->GetStringSelection();
    m_sidecarList->Set(names);
    if (!selected.empty())
        m_sidecarList->SetStringSelection(selected);
    ShowTip(wxNOT_FOUND);
}

const SnippetEntry* SnippetList::FindEntry(int row) const
{
    if (row == wxNOT_FOUND)
        return nullptr;
    const std::string name = m_sidecarList->GetString(static_cast<unsigned>(row)).substr(1).utf8_string();
    const SnippetStore& store = m_session.GetStore();
    return ShowsSubstitutions() ? store.FindSubstitution(name) : store.FindSnippet(name);
}

void SnippetList::OnSidecarActivated(int row)
{
    if (const SnippetEntry* entry = FindEntry(row))
        ShowsSubstitutions() ? onSubstitutionChosen(*entry) : onSnippetChosen(*entry);
}

void SnippetList::ShowTip(int row)
{
    m_hoveredItem = row;
    if (const SnippetEntry* entry = FindEntry(row))
        m_sidecarList->SetToolTip(ShortText(wxString::FromUTF8(entry->text)));
    else if (ShowsSubstitutions())
        m_sidecarList->SetToolTip("Double-click to put $name in the command line");
    else
        m_sidecarList->SetToolTip("Double-click to put /name and its arguments in the command line");
}

void SnippetList::ShowManager(bool withNewEntry)
{
    focusInput(); // A button that kept the keyboard would take the next space for a click.
    using enum SnippetManagerRequest;
    const auto request = ShowsSubstitutions() ? (withNewEntry ? NewSubstitution : ShowSubstitutions)
                                              : (withNewEntry ? NewSnippet : ShowSnippets);
    m_session.GetFrame().GetServices().ShowSnippetManager(request, withNewEntry ? getInput() : wxString());
}

void SnippetList::ApplyTheme(const ThemeColors& colours)
{
    m_sidecarList->SetBackgroundColour(ToToolkitColour(colours.commandLineBackground));
    m_sidecarList->SetForegroundColour(ToToolkitColour(colours.commandLineResult));
}
