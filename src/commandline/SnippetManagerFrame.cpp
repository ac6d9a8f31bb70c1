#include "commandline/SnippetManagerFrame.h"

#include "commandline/SnippetPage.h"
#include "core/Preferences.h"
#include "core/ThemeColors.h"
#include "ui/IAppFrame.h"

#include <wx/notebook.h>

SnippetManagerFrame::SnippetManagerFrame(CommandLineSession& session)
    : ToolWindow(session.GetFrame().GetFrame(), "Command Line Snippets", wxSize(940, 640)),
      m_session(session),
      m_notebook(new wxNotebook(this, wxID_ANY)),
      m_snippets(new SnippetPage(m_notebook, session, kSnippetPage)),
      m_substitutions(new SnippetPage(m_notebook, session, kSubstitutionPage))
{
    m_notebook->AddPage(m_snippets, "Snippets");
    m_notebook->AddPage(m_substitutions, "Substitutions");
    session.AddObserver(*this);
    SnippetManagerFrame::ApplyTheme(ThemeColors::Get());
    SnippetManagerFrame::ApplyZoom(Preferences::Current().zoomLevel);
    SnippetManagerFrame::OnStoreChanged();
}

SnippetManagerFrame::~SnippetManagerFrame()
{
    m_session.RemoveObserver(*this);
}

void SnippetManagerFrame::Open(SnippetManagerRequest request, const wxString& text)
{
    Show();
    Raise();
    const bool isSubstitution =
        request == SnippetManagerRequest::ShowSubstitutions || request == SnippetManagerRequest::NewSubstitution;
    SnippetPage& page = isSubstitution ? *m_substitutions : *m_snippets;
    m_notebook->SetSelection(isSubstitution ? 1 : 0);
    if (request == SnippetManagerRequest::NewSnippet || request == SnippetManagerRequest::NewSubstitution)
        page.StartNewEntry(text);
    else
        page.FocusList();
}

void SnippetManagerFrame::ApplyTheme(const ThemeColors& colours)
{
    ToolWindow::ApplyTheme(colours);
    m_snippets->ApplyTheme(colours);
    m_substitutions->ApplyTheme(colours);
}

void SnippetManagerFrame::ApplyZoom(int zoom)
{
    m_snippets->ApplyZoom(zoom);
}

void SnippetManagerFrame::ApplyEditorSettings()
{
    ApplyTheme(ThemeColors::Get());
}

bool SnippetManagerFrame::MayClose()
{
    SnippetPage* const pages[] = {m_snippets, m_substitutions};
    return SnippetPage::SettleChanges(pages);
}

void SnippetManagerFrame::OnSuddenEnd()
{
    m_snippets->KeepCopy();
    m_substitutions->KeepCopy();
}

void SnippetManagerFrame::OnStoreChanged()
{
    SetTitle(wxString("Command Line Snippets - ") + GameVersionShortName(m_session.GetGame()));
    m_snippets->FollowStore();
    m_substitutions->FollowStore();
}
