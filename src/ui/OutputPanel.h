#pragma once

#include <wx/panel.h>

#include <vector>

class IAppFrame;
class wxTextCtrl;
struct ThemeColors;

/// The place in a script editor that a line of output is about; -1 twice for none.
struct ErrorLineEntry
{
    int editorId = -1;
    int line = -1; ///< counted from 1
};

/// A pane of read-only lines: errors, or what scripts printed. A double click on a line, or Enter, leads to its place
/// in an editor. It keeps the last few thousand lines.
class OutputPanel : public wxPanel
{
public:
    explicit OutputPanel(wxWindow* parent);

    /// Lets lines lead to editors.
    void SetNavigationTarget(IAppFrame* frame) { m_frame = frame; }

    /// Adds a message. Of a message of several lines, the first has the link.
    void AppendChecked(const wxString& text, const ErrorLineEntry& entry);
    void Clear();

    /// Shows the text larger or smaller, without changing the setting.
    void SetZoom(int zoom);
    void ApplyFont();
    void ApplyTheme(const ThemeColors& colours);

    wxString GetText() const;
    const std::vector<ErrorLineEntry>& Entries() const { return m_entries; }

private:
    void OnDoubleClick(wxMouseEvent& event);
    void OnKeyDown(wxKeyEvent& event);
    void OnContextMenu(wxContextMenuEvent& event);
    void FollowLinkAtCaret();
    void DropOldLines();

    wxTextCtrl* m_text;
    IAppFrame* m_frame = nullptr;
    std::vector<ErrorLineEntry> m_entries; ///< one for each line of the text
};
