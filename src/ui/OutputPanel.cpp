#include "ui/OutputPanel.h"

#include "core/Preferences.h"
#include "core/ThemeColors.h"
#include "ui/IAppFrame.h"
#include "ui/ToolkitColour.h"

#include <wx/menu.h>
#include <wx/sizer.h>
#include <wx/textctrl.h>

#include <algorithm>

namespace {

constexpr std::size_t kMostLines = 5000;
constexpr std::size_t kLinesKept = 4000;

/// The text with plain line feeds only. The control breaks lines at other characters too, and drops a text that holds
/// a NUL; then the lines and their links wouldn't match.
wxString WithPlainLineBreaks(wxString text)
{
    text.Replace("\r\n", "\n");
    std::wstring characters = text.ToStdWstring();
    std::erase(characters, L'\0');
    std::ranges::replace_if(
        characters, [](wchar_t c) { return c == L'\r' || c == wchar_t(0x2028) || c == wchar_t(0x2029); }, L'\n');
    return wxString(characters);
}

} // namespace

OutputPanel::OutputPanel(wxWindow* parent)
    : wxPanel(parent),
      m_text(new wxTextCtrl(this, wxID_ANY, wxString(), wxDefaultPosition, wxDefaultSize,
                            wxTE_MULTILINE | wxTE_READONLY | wxTE_RICH2 | wxTE_DONTWRAP))
{
    auto* sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(m_text, 1, wxEXPAND);
    SetSizer(sizer);
    ApplyFont();

    m_text->Bind(wxEVT_CONTEXT_MENU, &OutputPanel::OnContextMenu, this);
    m_text->Bind(wxEVT_LEFT_DCLICK, &OutputPanel::OnDoubleClick, this);
    m_text->Bind(wxEVT_KEY_DOWN, &OutputPanel::OnKeyDown, this);
    ApplyTheme(ThemeColors::Get());
}

void OutputPanel::AppendChecked(const wxString& text, const ErrorLineEntry& entry)
{
    const wxString lines = WithPlainLineBreaks(text);
    m_text->AppendText(lines + "\n");
    m_entries.push_back(entry);
    m_entries.resize(m_entries.size() + static_cast<std::size_t>(lines.Freq('\n')));
    if (m_entries.size() > kMostLines)
        DropOldLines();
}

void OutputPanel::DropOldLines()
{
    const std::size_t dropped = m_entries.size() - kLinesKept;
    const long end = m_text->XYToPosition(0, static_cast<long>(dropped));
    if (end <= 0)
        return;
    m_text->SetEditable(true);
    m_text->Remove(0, end);
    m_text->SetEditable(false);
    m_entries.erase(m_entries.begin(), m_entries.begin() + static_cast<std::ptrdiff_t>(dropped));
}

void OutputPanel::Clear()
{
    m_text->SetEditable(true);
    m_text->Clear();
    m_text->SetEditable(false);
    m_entries.clear();
}

wxString OutputPanel::GetText() const
{
    return m_text->GetValue();
}

void OutputPanel::SetZoom(int zoom)
{
    const Preferences& preferences = Preferences::Current();
    const int size = std::max(2, zoom + std::max(2, preferences.editorFontSize - 1));
    m_text->SetFont(wxFont(wxFontInfo(size).Family(wxFONTFAMILY_MODERN).FaceName(preferences.editorFontName)));
}

void OutputPanel::ApplyFont()
{
    SetZoom(Preferences::Current().zoomLevel);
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
        m_frame->NavigateToEditorLine(entry.editorId, entry.line);
}

void OutputPanel::OnContextMenu(wxContextMenuEvent&)
{
    wxMenu menu;
    menu.Append(wxID_COPY, "Copy")->Enable(m_text->CanCopy());
    menu.Append(wxID_SELECTALL, "Select All");
    menu.AppendSeparator();
    menu.Append(wxID_CLEAR, "Clear");
    switch (GetPopupMenuSelectionFromUser(menu)) {
    case wxID_COPY:
        m_text->Copy();
        break;
    case wxID_SELECTALL:
        m_text->SelectAll();
        break;
    case wxID_CLEAR:
        Clear();
        break;
    default:
        break;
    }
}
