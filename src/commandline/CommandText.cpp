#include "commandline/CommandText.h"

#include "caos/ScriptFormatter.h"
#include "commandline/CommandLineSession.h"
#include "core/Preferences.h"
#include "core/ThemeColors.h"
#include "toolkit/StyledText.h"
#include "ui/CaosCompletion.h"
#include "ui/IAppFrame.h"

namespace {

std::vector<std::string> GetNames(const std::vector<SnippetEntry>& entries)
{
    std::vector<std::string> names;
    for (const SnippetEntry& entry : entries)
        names.push_back(entry.name);
    return names;
}

} // namespace

CommandText::CommandText(wxWindow* parent, CommandLineSession& session, Content content)
    : wxStyledTextCtrl(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, wxBORDER_SIMPLE),
      m_session(session),
      m_content(content)
{
    m_lexer.SetCommandLineWords(&session);
    CaosCompletion::Init(*this);
    SetEOLMode(wxSTC_EOL_LF);
    SetModEventMask(wxSTC_MOD_INSERTTEXT | wxSTC_MOD_DELETETEXT);
    Bind(wxEVT_STC_STYLENEEDED, [this](wxStyledTextEvent& event) { m_lexer.StyleNeeded(*this, event.GetPosition()); });
    // The zoom is the same in all editors, so none changes it by itself.
    Bind(wxEVT_MOUSEWHEEL, [](wxMouseEvent& event) { event.Skip(!event.ControlDown()); });
    Bind(wxEVT_CHAR_HOOK, &CommandText::OnCharHook, this);
    Bind(wxEVT_KEY_DOWN, &CommandText::OnKeyDown, this);
    CommandText::ApplyTheme(ThemeColors::Get());
}

void CommandText::ApplyTheme(const ThemeColors& colours)
{
    m_lexer.Init(*this, &m_session.GetFrame().GetSyntax(), colours);
    Restyle();
}

void CommandText::SetBytes(std::string_view bytes)
{
    StyledText::SetBytes(*this, bytes);
    GotoPos(GetLength());
}

bool CommandText::Complete()
{
    if (!Preferences::Current().tabCompletion)
        return false;
    const SnippetStore& store = m_session.GetStore();
    std::vector<std::string> slashCommands;
    if (m_content == Content::Entry) {
        slashCommands = GetNames(store.Snippets());
        std::erase_if(slashCommands, [&](const std::string& name) { return store.IsReservedSnippetName(name); });
        std::ranges::copy(CommandLineSession::BuiltinNames(), std::back_inserter(slashCommands));
    }
    const std::vector<std::string> substitutions = GetNames(store.Substitutions());
    return CaosCompletion::Complete(*this, m_session.GetFrame().GetSyntax(), {slashCommands, substitutions}, true);
}

std::string CommandText::LayOut(std::string_view text) const
{
    const Preferences& preferences = Preferences::Current();
    const LayoutOptions layout{.indentWidth = preferences.tabWidth,
                               .useTabs = preferences.indentUseTabs,
                               .indentComments = preferences.indentComments,
                               .placeholders = Placeholders::OfSnippets};
    return ScriptFormatter::ToMultiLine(text, m_session.GetFrame().GetSyntax(), m_session.GetGame(), std::nullopt,
                                        layout);
}

void CommandText::OnCharHook(wxKeyEvent& event)
{
    event.Skip();
    if (AutoCompActive())
        event.StopPropagation(); // Escape is for the list of completions then, and doesn't close the window.
}

void CommandText::OnKeyDown(wxKeyEvent& event)
{
    const bool completes = event.GetKeyCode() == WXK_TAB && !event.ShiftDown() && !AutoCompActive();
    event.Skip(!completes || !Complete());
}
