#pragma once

#include "ui/Pane.h"

#include <vector>

class wxTextCtrl;

/// The place in a script editor that a line of output is about; -1 twice for none.
struct ErrorLineEntry
{
    int editorId = -1;
    int line = -1; ///< counted from 1
};

/// A pane of read-only lines: errors, or what scripts printed. A double click on a line, or Enter, leads to its place
/// in an editor. It keeps the last few thousand lines.
class OutputPanel : public Pane
{
public:
    static constexpr std::size_t kMostLines = 5000;

    explicit OutputPanel(wxWindow* parent);

    /// Lets lines lead to editors.
    void SetNavigationTarget(IAppFrame* frame) { m_frame = frame; }

    /// Adds a message. Of a message of several lines, the first has the link.
    void AppendChecked(const wxString& text, const ErrorLineEntry& entry);
    void Clear();

    /// Enter then leads to the first place, or goes on where the user was.
    void SetFocus() override;

    void ApplyZoom(int zoom) override;
    void ApplyEditorSettings() override;
    void ApplyTheme(const ThemeColors& colours) override;

    wxString GetText() const;
    wxString GetLastLine() const;
    const std::vector<ErrorLineEntry>& Entries() const { return m_entries; }

private:
    void OnDoubleClick(wxMouseEvent& event);
    void OnKeyDown(wxKeyEvent& event);
    void FollowLinkAtCaret();
    void DropOldLines();

    wxTextCtrl* m_text;
    IAppFrame* m_frame = nullptr;
    std::vector<ErrorLineEntry> m_entries; ///< one for each line of the text
};

/// What went wrong, with links to the lines.
class ErrorPanel : public OutputPanel
{
public:
    ErrorPanel(wxWindow* parent, IAppFrame& frame) : OutputPanel(parent) { SetNavigationTarget(&frame); }
};

/// What scripts printed.
class ScriptOutputPanel : public OutputPanel
{
public:
    ScriptOutputPanel(wxWindow* parent, IAppFrame&) : OutputPanel(parent) {}
};

/// The panes that tell what happened. Every main window has them.
class OutputPanes : public Capability
{
public:
    explicit OutputPanes(IAppFrame& frame);
};

/// \name The output panes of a main window
/// @{
void ShowErrorWindow(IAppFrame& frame);
/// Adds an error that the user has to see now.
void ReportError(IAppFrame& frame, const wxString& text);
void ShowOutputWindow(IAppFrame& frame);
void ClearOutput(IAppFrame& frame);
/// @}
