#include "commandline/CommandLineEditDialog.h"

#include "commandline/CommandText.h"
#include "core/ThemeColors.h"
#include "toolkit/StyledText.h"
#include "toolkit/WindowGeometry.h"
#include "ui/ToolWindow.h"

#include <wx/button.h>
#include <wx/settings.h>
#include <wx/sizer.h>
#include <wx/stattext.h>

CommandLineEditDialog::CommandLineEditDialog(wxWindow* parent, CommandLineSession& session, std::string_view text)
    : wxDialog(parent, wxID_ANY, "Edit Command", wxDefaultPosition, wxDefaultSize,
               wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER | wxMINIMIZE_BOX),
      m_editor(new CommandText(this, session, CommandText::Content::Entry))
{
    const int gap = FromDIP(8);
    const wxSize size = WindowGeometry::SizeForFont(*this, wxSize(620, 420));
    m_editor->SetInitialSize(size);
    m_editor->SetWrapMode(wxSTC_WRAP_WORD);
    m_editor->SetBytes(text);
    m_editor->EmptyUndoBuffer();
    m_editor->Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        const bool isEnter = event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
        if (isEnter && event.ControlDown() && !m_editor->AutoCompActive())
            EndModal(wxID_OK);
        else
            event.Skip();
    });
    Bind(wxEVT_CHAR_HOOK, [this, unchanged = std::string(text)](wxKeyEvent& event) {
        if (event.GetKeyCode() == WXK_ESCAPE && GetText() != unchanged)
            event.DoAllowNextEvent(); // The window would close, and all that was written would be lost.
        else
            event.Skip();
    });

    auto* note =
        new wxStaticText(this, wxID_ANY, "Press Ctrl+Enter or click Done to return the edited command to the prompt.");
    note->Wrap(size.x);

    auto* reformat = new wxButton(this, wxID_ANY, "Reformat");
    reformat->SetToolTip("Format the command as indented CAOS.");
    reformat->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { Reformat(); });
    auto* done = new wxButton(this, wxID_OK, "Done");
    done->SetDefault();
    auto* buttons = new wxBoxSizer(wxHORIZONTAL);
    buttons->Add(reformat);
    buttons->AddStretchSpacer();
    buttons->Add(new wxButton(this, wxID_CANCEL, "Cancel"), wxSizerFlags().Border(wxRIGHT, FromDIP(6)));
    buttons->Add(done);

    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(m_editor, wxSizerFlags(1).Expand().Border(wxALL, gap));
    rows->Add(note, wxSizerFlags().Border(wxLEFT | wxRIGHT, gap));
    rows->Add(buttons, wxSizerFlags().Expand().Border(wxALL, gap));
    ApplyToolColours(*this, ThemeColors::Get());
    note->SetForegroundColour(wxSystemSettings::GetColour(wxSYS_COLOUR_GRAYTEXT));
    SetSizerAndFit(rows);
    CentreOnParent();
    m_editor->SetFocus();
}

std::string CommandLineEditDialog::GetText() const
{
    return StyledText::GetBytes(*m_editor);
}

void CommandLineEditDialog::Reformat()
{
    const std::string text = GetText();
    const std::string result = m_editor->LayOut(text);
    if (result != text)
        m_editor->SetBytes(result);
}
