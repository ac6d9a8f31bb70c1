#include "ui/OutputPanel.h"

#include "core/Preferences.h"
#include "core/ThemeColors.h"
#include "toolkit/OutputText.h"
#include "toolkit/ToolkitColour.h"
#include "ui/CommandIds.h"
#include "ui/Documents.h"

#include <wx/sizer.h>
#include <wx/textctrl.h>

#include <algorithm>
#include <ranges>
#include <string>
#include <string_view>

namespace {

constexpr std::size_t kLinesKept = 4000;

/// The control needs about a second to lay out a million characters.
constexpr std::size_t kMostCharacters = 1'000'000;
constexpr std::size_t kCharactersKept = 800'000;
constexpr std::size_t kLongestLine = 100'000;

/// The last lines of a text, as many as the pane keeps, each with a line feed. A game can answer with any amount.
///
/// The control breaks lines at other characters too, and drops a text that holds a NUL; then the lines and their links
/// wouldn't match.
std::wstring TakeLastLines(const std::wstring& text)
{
    std::vector<std::wstring_view> lines; // the last one first
    std::size_t size = 0;
    std::wstring_view rest = text;
    for (bool more = true; more && lines.size() < kLinesKept && size < kCharactersKept;) {
        const std::size_t begin = rest.find_last_of(L"\n\r\u2028\u2029") + 1; // 0 when there is none
        lines.push_back(rest.substr(begin));
        size += std::min(lines.back().size(), kLongestLine);
        more = begin > 0;
        const bool isPair = begin > 1 && rest.substr(begin - 2, 2) == L"\r\n";
        rest = rest.substr(0, begin - (isPair ? 2 : more ? 1 : 0));
    }
    std::wstring kept;
    for (std::wstring_view line : std::views::reverse(lines)) {
        kept += line.substr(0, kLongestLine);
        kept += line.size() > kLongestLine ? L" ...\n" : L"\n";
    }
    std::erase(kept, L'\0');
    return kept;
}

constexpr PaneKind kErrors = {
    .name = "errors",
    .caption = "Error Output",
    .command = ID_ViewErrors,
    .side = PaneSide::Bottom,
    .size = 150,
    .smallestSize = 80,
    .isShown = true,
    .canBePinned = false,
    .type = &typeid(ErrorPanel),
    .make = MakePane<ErrorPanel>,
};

constexpr PaneKind kOutput = {
    .name = "output",
    .caption = "Script Output",
    .command = ID_ViewOutput,
    .side = PaneSide::Bottom,
    .size = 150,
    .smallestSize = 80,
    .isShown = true,
    .canBePinned = false,
    .type = &typeid(ScriptOutputPanel),
    .make = MakePane<ScriptOutputPanel>,
};

/// Brings the errors up. While a document covers them, a notice tells the news.
void ShowErrorWindow(IAppFrame& frame, const wxString& news)
{
    ErrorPanel* errors = GetPane<ErrorPanel>(frame);
    if (!errors)
        return;
    frame.ShowPane(*errors, true);
    if (!news.empty() && !errors->IsShownOnScreen())
        frame.GetServices().ShowToast(news);
}

} // namespace

OutputPanel::OutputPanel(wxWindow* parent)
    : Pane(parent),
      m_text(new wxTextCtrl(this, wxID_ANY, wxString(), wxDefaultPosition, wxDefaultSize,
                            wxTE_MULTILINE | wxTE_READONLY | wxTE_RICH2 | wxTE_DONTWRAP))
{
    auto* sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(m_text, 1, wxEXPAND);
    SetSizer(sizer);
    ApplyEditorSettings();

    m_text->Bind(wxEVT_CONTEXT_MENU,
                 [this](wxContextMenuEvent& event) { OutputText::ShowMenu(*m_text, event, [this] { Clear(); }); });
    m_text->Bind(wxEVT_LEFT_DCLICK, &OutputPanel::OnDoubleClick, this);
    m_text->Bind(wxEVT_KEY_DOWN, &OutputPanel::OnKeyDown, this);
    ApplyTheme(ThemeColors::Get());
}

void OutputPanel::AppendChecked(const wxString& text, const ErrorLineEntry& entry)
{
    const std::wstring lines = TakeLastLines(text.ToStdWstring());
    m_text->AppendText(lines);
    m_entries.push_back(entry);
    m_entries.resize(m_entries.size() - 1 + static_cast<std::size_t>(std::ranges::count(lines, L'\n')));
    if (m_entries.size() > kMostLines || static_cast<std::size_t>(m_text->GetLastPosition()) > kMostCharacters)
        DropOldLines();
}

void OutputPanel::DropOldLines()
{
    long column = 0;
    long dropped = 0;
    const long excess = m_text->GetLastPosition() - static_cast<long>(kCharactersKept);
    if (excess > 0)
        m_text->PositionToXY(excess, &column, &dropped);
    dropped = std::max(dropped, static_cast<long>(m_entries.size()) - static_cast<long>(kLinesKept));
    const long end = m_text->XYToPosition(0, dropped);
    if (end <= 0)
        return;
    OutputText::RemoveStart(*m_text, end);
    m_entries.erase(m_entries.begin(), m_entries.begin() + dropped);
}

void OutputPanel::Clear()
{
    OutputText::RemoveStart(*m_text, m_text->GetLastPosition());
    m_entries.clear();
}

wxString OutputPanel::GetLastLine() const
{
    return m_text->GetLineText(static_cast<long>(m_entries.size()) - 1);
}

wxString OutputPanel::GetText() const
{
    return m_text->GetValue();
}

void OutputPanel::SetFocus()
{
    const auto first = std::ranges::find_if(m_entries, [](const ErrorLineEntry& entry) { return entry.line >= 0; });
    const bool isBelowAll = m_text->GetInsertionPoint() == m_text->GetLastPosition();
    if (isBelowAll && first != m_entries.end())
        m_text->SetInsertionPoint(m_text->XYToPosition(0, first - m_entries.begin()));
    m_text->SetFocus();
}

void OutputPanel::ApplyZoom(int zoom)
{
    const Preferences& preferences = Preferences::Current();
    OutputText::SetFont(*m_text, preferences.editorFontName, preferences.editorFontSize, zoom);
}

void OutputPanel::ApplyEditorSettings()
{
    ApplyZoom(Preferences::Current().zoomLevel);
}

void OutputPanel::ApplyTheme(const ThemeColors& colours)
{
    const PanelColours panel(colours);
    m_text->SetBackgroundColour(panel.background);
    m_text->SetForegroundColour(panel.text);

    const wxTextAttr style(panel.text, panel.background);
    m_text->SetDefaultStyle(style);
    if (m_text->GetLastPosition() > 0)
        m_text->SetStyle(0, m_text->GetLastPosition(), style);
    m_text->Refresh();
}

void OutputPanel::OnDoubleClick(wxMouseEvent& event)
{
    event.Skip();
    if (m_frame)
        CallAfter(&OutputPanel::FollowLinkAtCaret); // The caret moves only after this event.
}

void OutputPanel::OnKeyDown(wxKeyEvent& event)
{
    const int key = event.GetKeyCode();
    if (m_frame && (key == WXK_RETURN || key == WXK_NUMPAD_ENTER))
        FollowLinkAtCaret();
    else
        event.Skip();
}

void OutputPanel::FollowLinkAtCaret()
{
    long column = 0;
    long line = 0;
    if (!m_text->PositionToXY(m_text->GetInsertionPoint(), &column, &line) || line < 0 ||
        static_cast<std::size_t>(line) >= m_entries.size())
        return;
    const ErrorLineEntry entry = m_entries[static_cast<std::size_t>(line)];
    if (entry.editorId >= 0 && entry.line >= 0)
        NavigateToEditorLine(*m_frame, entry.editorId, entry.line);
}

OutputPanes::OutputPanes(IAppFrame& frame)
{
    std::vector<const PaneKind*>& panes = frame.GetParts().panes;
    panes.insert(panes.end(), {&kErrors, &kOutput});
}

void ShowErrorWindow(IAppFrame& frame)
{
    if (const ErrorPanel* errors = GetPane<ErrorPanel>(frame))
        ShowErrorWindow(frame, errors->Entries().empty() ? wxString() : errors->GetLastLine());
}

void ReportError(IAppFrame& frame, const wxString& text)
{
    frame.AppendError(text);
    ShowErrorWindow(frame, text);
}

void ShowOutputWindow(IAppFrame& frame)
{
    ShowPane<ScriptOutputPanel>(frame);
}

void ClearOutput(IAppFrame& frame)
{
    if (OutputPanel* panel = FindPane<ScriptOutputPanel>(frame))
        panel->Clear();
}
