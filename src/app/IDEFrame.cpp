#include "app/IDEFrame.h"

#include "controller/CommandTable.h"
#include "core/Preferences.h"
#include "core/ProjectInfo.h"
#include "core/ThemeColors.h"
#include "editor/NavigationPanel.h"
#include "ui/AccessibleName.h"
#include "ui/CaosFileDropTarget.h"
#include "ui/CommandIds.h"
#include "ui/DocumentPanel.h"
#include "ui/OutputPanel.h"
#include "ui/ToolkitColour.h"
#include "ui/WindowGeometry.h"

#include <wx/toolbar.h>

#include <algorithm>

namespace {

constexpr int kLayoutOptions = wxAUI_MGR_ALLOW_FLOATING | wxAUI_MGR_TRANSPARENT_HINT | wxAUI_MGR_LIVE_RESIZE;
constexpr int kNotebookStyle = wxAUI_NB_DEFAULT_STYLE | wxAUI_NB_CLOSE_ON_ALL_TABS;

wxPoint SavedPosition(const Preferences& preferences)
{
    const bool isSaved = preferences.windowX >= 0 && preferences.windowY >= 0;
    return isSaved ? wxPoint(preferences.windowX, preferences.windowY) : wxDefaultPosition;
}

/// A window is told to paint also when just something inside one of its panes was painted, such as a letter. Its layout
/// would paint all captions and borders anew then, and the window would be asked for a background.
void PaintOnlyBetweenPanes(wxWindow& window)
{
    window.SetBackgroundStyle(wxBG_STYLE_SYSTEM);
    wxAuiManager::GetManager(&window)->Bind(wxEVT_PAINT, [&window](wxPaintEvent& event) {
        wxRegion between = window.GetUpdateRegion();
        for (const wxWindow* child : window.GetChildren()) {
            if (child->IsShown())
                between.Subtract(child->GetRect());
        }
        event.Skip(!between.IsEmpty());
    });
}

} // namespace

IDEFrame::IDEFrame(Preferences& preferences)
    : wxFrame(nullptr, wxID_ANY, ProjectInfo::kTitle, SavedPosition(preferences),
              wxSize(preferences.windowWidth, preferences.windowHeight)),
      MainWindow(preferences),
      m_layout(nullptr, kLayoutOptions)
{
    CreateBars(false);
    CreatePanes();
    RestoreLayout();

    m_notebook->Bind(wxEVT_AUINOTEBOOK_PAGE_CLOSE, &IDEFrame::OnPageClose, this);
    m_notebook->Bind(wxEVT_AUINOTEBOOK_PAGE_CHANGED, &IDEFrame::OnPageChanged, this);
    m_notebook->Bind(wxEVT_AUINOTEBOOK_TAB_RIGHT_UP, &IDEFrame::OnTabRightUp, this);
    m_notebook->SetDropTarget(new CaosFileDropTarget(*this));
    Bind(wxEVT_CLOSE_WINDOW, &IDEFrame::OnClose, this);
    AddLayoutCommands();
    FocusDocuments();
    Start();
}

IDEFrame::~IDEFrame()
{
    Stop();
    // The panes use this window and its controller, also while they go.
    m_layout.UnInit();
    m_isRemovingPage = true;
    m_notebook->Destroy();
    for (wxWindow* pane : m_panes)
        pane->Destroy();
}

void IDEFrame::CreatePanes()
{
    m_layout.SetManagedWindow(this);
    m_notebook = new wxAuiNotebook(this, wxID_ANY, wxDefaultPosition, wxDefaultSize, kNotebookStyle);
    PaintOnlyBetweenPanes(*this);
    PaintOnlyBetweenPanes(*m_notebook);
    m_layout.AddPane(m_notebook, wxAuiPaneInfo().Name("notebook").CenterPane().PaneBorder(false));

    // The names stand in the saved layout.
    const auto pane = [this](const char* name, const char* caption) {
        return wxAuiPaneInfo().Name(name).Caption(caption).CloseButton().FloatingSize(FromDIP(wxSize(300, 300)));
    };
    const auto sidePane = [this, pane](const char* name, const char* caption) {
        return pane(name, caption).Right().BestSize(FromDIP(250), -1).MinSize(FromDIP(150), -1).PinButton().Hide();
    };
    const auto bottomPane = [this, pane](const char* name, const char* caption) {
        return pane(name, caption).Bottom().BestSize(-1, FromDIP(150)).MinSize(-1, FromDIP(80));
    };

    m_navigation = new NavigationPanel(this, *this);
    AddPane(m_navigation, sidePane("navigation", "Navigation"), ID_ViewNavigation);
    m_errors = new OutputPanel(this);
    m_errors->SetNavigationTarget(this);
    AddPane(m_errors, bottomPane("errors", "Error Output"), ID_ViewErrors);
    m_output = new OutputPanel(this);
    AddPane(m_output, bottomPane("output", "Script Output"), ID_ViewOutput);
}

void IDEFrame::AddPane(wxWindow* pane, const wxAuiPaneInfo& place, int command)
{
    m_panes.push_back(pane);
    m_layout.AddPane(pane, place);
    for (wxWindow* control : pane->GetChildren())
        SetAccessibleName(*control, place.caption);
    m_controller.Commands().Add(command, {[this, pane](int) { ShowPane(pane, !IsPaneShown(pane)); },
                                          {},
                                          [this, pane] { return IsPaneShown(pane); },
                                          {}});
}

void IDEFrame::RestoreLayout()
{
    if (!m_preferences.perspective.empty()) {
        const wxString usual = m_layout.SavePerspective();
        m_layout.LoadPerspective(m_preferences.perspective, false);
        // A damaged layout hides everything, the documents included.
        if (!m_layout.GetPane(m_notebook).IsShown())
            m_layout.LoadPerspective(usual, false);
    }
    m_layout.Update();
    for (wxWindow* pane : m_panes) {
        if (wxFrame* floating = m_layout.GetPane(pane).frame)
            WindowGeometry::EnsureOnScreen(*floating);
    }

    if (!m_preferences.hasSavedSize) {
        SetSize(FromDIP(wxSize(1000, 720)));
        GetSize(&m_preferences.windowWidth, &m_preferences.windowHeight);
        CentreOnScreen();
    }
    SetMinSize(FromDIP(wxSize(720, 520)));
    WindowGeometry::EnsureOnScreen(*this);
    if (m_preferences.maximized)
        Maximize();
}

void IDEFrame::AddLayoutCommands()
{
    CommandTable& commands = m_controller.Commands();
    commands.Add(wxID_EXIT, {[this](int) { Close(); }, {}, {}, {}});

    const auto toggleBar = [this](wxWindow* bar) {
        bar->Show(!bar->IsShown());
        SendSizeEvent();
    };
    commands.Add(
        ID_ViewToolBar,
        {[this, toggleBar](int) { toggleBar(GetToolBar()); }, {}, [this] { return GetToolBar()->IsShown(); }, {}});
    commands.Add(
        ID_ViewStatusBar,
        {[this, toggleBar](int) { toggleBar(GetStatusBar()); }, {}, [this] { return GetStatusBar()->IsShown(); }, {}});

    commands.Add(ID_WindowNextTab, {[this](int) { SelectNextTab(1); }, {}, {}, {}});
    commands.Add(ID_WindowPreviousTab, {[this](int) { SelectNextTab(-1); }, {}, {}, {}});
    Bind(
        wxEVT_MENU, [this](wxCommandEvent&) { FocusNextPane(1); }, ID_PaneNext);
    Bind(
        wxEVT_MENU, [this](wxCommandEvent&) { FocusNextPane(-1); }, ID_PanePrevious);
    Bind(
        wxEVT_MENU, [this](wxCommandEvent& event) { ActivateWindowAt(event.GetId() - ID_WindowFirst); }, ID_WindowFirst,
        ID_WindowLast);
}

void IDEFrame::SelectNextTab(int step)
{
    const int count = static_cast<int>(m_notebook->GetPageCount());
    if (count > 0)
        m_notebook->SetSelection(static_cast<std::size_t>((m_notebook->GetSelection() + count + step) % count));
}

void IDEFrame::FocusNextPane(int step)
{
    std::vector<wxWindow*> panes = {m_notebook};
    std::ranges::copy_if(m_panes, std::back_inserter(panes), [this](wxWindow* pane) { return IsPaneShown(pane); });
    const auto hasFocus = [](const wxWindow* pane) { return pane->IsDescendant(wxWindow::FindFocus()); };
    const auto count = static_cast<std::ptrdiff_t>(panes.size());
    const std::ptrdiff_t current = std::ranges::find_if(panes, hasFocus) - panes.begin();
    wxWindow* next = panes[static_cast<std::size_t>((current + count + step) % count)];
    if (next == m_notebook)
        FocusDocuments();
    else
        next->SetFocus();
}

void IDEFrame::FocusDocuments()
{
    if (DocumentPanel* document = GetActiveDocument())
        return document->SetFocus();
    m_notebook->SetCanFocus(true); // Else a pane would get the keyboard.
    m_notebook->SetFocusIgnoringChildren();
}

bool IDEFrame::IsPaneShown(wxWindow* pane) const
{
    return const_cast<wxAuiManager&>(m_layout).GetPane(pane).IsShown();
}

void IDEFrame::ShowPane(wxWindow* pane, bool show)
{
    CaosEditorPanel* editor = IsFocusInActiveEditor() ? GetActiveEditor() : nullptr;
    if (IsPaneShown(pane) != show) {
        m_layout.GetPane(pane).Show(show);
        m_layout.Update();
    }
    FocusEditor(editor);
}

void IDEFrame::ApplyLayoutTheme(const ThemeColors& colours)
{
    const wxColour background = ToToolkitColour(colours.panelBackground);
    m_notebook->SetBackgroundColour(background);
    SetBackgroundColour(background);
    SetForegroundColour(ToToolkitColour(colours.panelText));
    m_layout.Update();
    Refresh();
}

void IDEFrame::OnClose(wxCloseEvent& event)
{
    if (!PrepareToClose(event.CanVeto())) {
        event.Veto();
        return;
    }
    m_preferences.perspective = m_layout.SavePerspective();
    m_preferences.Save();
    ReportClosed();
    Destroy();
}
