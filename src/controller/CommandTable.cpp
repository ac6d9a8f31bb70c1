#include "controller/CommandTable.h"

#include "controller/AppController.h"
#include "controller/DocumentOpener.h"
#include "controller/DocumentReloader.h"
#include "controller/DocumentSaver.h"
#include "controller/EditCommands.h"
#include "controller/EngineMenu.h"
#include "controller/FindReplace.h"
#include "controller/GameSession.h"
#include "controller/RemovalScript.h"
#include "controller/ScriptInjector.h"
#include "controller/SettingsCommands.h"
#include "core/Preferences.h"
#include "core/ProjectInfo.h"
#include "editor/CaosEditorPanel.h"
#include "ui/CommandIds.h"
#include "ui/DocumentPanel.h"
#include "ui/IAppFrame.h"
#include "ui/MenuBuilder.h"
#include "ui/Shortcuts.h"

#include <wx/frame.h>
#include <wx/menu.h>
#include <wx/msgdlg.h>

static_assert(wxID_EXIT == 5006 && wxID_UNDO == 5007 && wxID_ABOUT == 5014 && wxID_PREFERENCES == 5022);
static_assert(wxID_CUT == 5031 && wxID_FIND == 5035 && wxID_SELECTALL == 5037);

CommandTable::CommandTable(AppController& controller, IAppFrame& frame) : m_controller(controller), m_frame(frame)
{
    AddFileCommands();
    AddGameCommands();
    AddEditCommands();
    AddViewCommands();
    AddInjectCommands();
    AddHelpCommands();
}

void CommandTable::Add(int id, std::function<void()> run, std::function<bool()> isEnabled)
{
    m_commands[id] = {[run = std::move(run)](int) { run(); }, std::move(isEnabled), {}, {}};
}

void CommandTable::Bind(wxEvtHandler& handler)
{
    // Keys from an accelerator table arrive even when their menu item is disabled: `Run` looks again.
    const auto run = [this](wxCommandEvent& event) { Run(event.GetId()); };
    for (const int id : {wxID_CUT, wxID_COPY, wxID_PASTE, wxID_SELECTALL, wxID_UNDO, wxID_REDO, wxID_FIND,
                         wxID_PREFERENCES, wxID_ABOUT, wxID_EXIT})
    {
        handler.Bind(wxEVT_MENU, run, id);
        handler.Bind(wxEVT_UPDATE_UI, &CommandTable::OnUpdateUI, this, id);
    }
    handler.Bind(wxEVT_MENU, run, ID_FileNew, ID_RecentClear);
    handler.Bind(wxEVT_UPDATE_UI, &CommandTable::OnUpdateUI, this, ID_FileNew, ID_RecentClear);
    for (const auto& type : {wxEVT_FIND, wxEVT_FIND_NEXT, wxEVT_FIND_REPLACE, wxEVT_FIND_REPLACE_ALL, wxEVT_FIND_CLOSE})
        handler.Bind(type, [this](wxFindDialogEvent& event) { m_controller.Finder().OnDialogEvent(event); });
}

const Command* CommandTable::Find(int id) const
{
    const auto found = m_commands.find(id);
    return found == m_commands.end() ? nullptr : &found->second;
}

void CommandTable::Run(int id)
{
    const Command* command = Find(id);
    if (command && (!command->isEnabled || command->isEnabled()))
        command->run(id);
}

void CommandTable::OnUpdateUI(wxUpdateUIEvent& event)
{
    const Command* command = Find(event.GetId());
    event.Enable(command && (!command->isEnabled || command->isEnabled()));
    if (command && command->isChecked)
        event.Check(command->isChecked());
    if (command && command->label)
        event.SetText(Shortcuts::Label(event.GetId(), command->label()));
}

bool CommandTable::HasScript() const
{
    return m_frame.GetActiveEditor() != nullptr;
}

bool CommandTable::HasDocument() const
{
    return m_frame.GetActiveEditor() || m_frame.GetActiveCobEditor() || m_frame.GetActiveAgentEditor() ||
           m_frame.GetActivePatchEditor();
}

void CommandTable::AddFileCommands()
{
    const auto hasScript = [this] { return HasScript(); };
    const auto hasDocument = [this] { return HasDocument(); };

    Add(ID_FileNew, [this] { m_frame.CreateNewEditor(wxString(), true); });
    Add(ID_FileOpen, [this] { m_controller.Opener().AskAndOpen(); });
    Add(
        ID_FileSave, [this] { m_controller.Saver().Save(); }, hasDocument);
    Add(
        ID_FileSaveAs, [this] { m_controller.Saver().SaveAs(); }, hasDocument);
    Add(ID_FileSaveAll, [this] { m_controller.Saver().SaveAll(); });
    Add(
        ID_FileReload, [this] { m_controller.Reloader().ReloadActive(); },
        [this] {
            const DocumentPanel* document = m_frame.GetActiveDocument();
            return document && !document->GetFilePath().empty();
        });
    Add(
        ID_FileExportHtml, [this] { m_controller.Saver().ExportHtml(); }, hasScript);
    Add(
        ID_FileClose, [this] { CloseActiveDocument(); }, hasDocument);
    Add(
        ID_FileCloseAll, [this] { m_controller.Saver().CloseAll(); }, hasDocument);

    for (int id = ID_RecentFirst; id <= ID_RecentLast; ++id)
        Add(id, [this, id] { OpenRecent(id - ID_RecentFirst); });
    Add(
        ID_RecentClear, [this] { ClearRecent(); }, [] { return !Preferences::Current().recentFiles.empty(); });
}

void CommandTable::CloseActiveDocument()
{
    CaosEditorPanel* editor = m_frame.GetActiveEditor();
    if (editor && editor->PromptSaveIfModified())
        m_frame.RemoveEditor(editor);
}

void CommandTable::OpenRecent(int index)
{
    const std::vector<wxString>& files = Preferences::Current().recentFiles;
    if (index >= 0 && index < static_cast<int>(files.size()))
        m_frame.OpenFile(wxString(files[static_cast<std::size_t>(index)]));
}

void CommandTable::ClearRecent()
{
    Preferences& preferences = Preferences::Current();
    preferences.recentFiles.clear();
    preferences.Save();
    MenuBuilder::UpdateRecentFilesMenu(m_frame.GetFrame()->GetMenuBar(), preferences.recentFiles);
}

void CommandTable::AddGameCommands()
{
    for (const GameVersion game : kAllGames)
        Add(ID_GameRefreshSyntax + static_cast<int>(game), [this, game] { m_controller.Game().SelectGame(game); });
    Add(
        ID_GameRefreshSyntax, [this] { m_controller.Game().RefreshSyntax(); },
        [this] { return IsNewerGame(m_frame.GetGameVersion()); });
    Add(ID_ConnectAuto, [this] { m_controller.Engines().Select(-1); });
    Add(ID_ConnectRefresh, [this] { m_controller.Engines().Refresh(); });
    for (int id = ID_ConnectFirst; id <= ID_ConnectLast; ++id) {
        const int index = id - ID_ConnectFirst;
        Add(
            id, [this, index] { m_controller.Engines().Select(index); },
            [this, index] { return m_controller.Engines().CanSelect(index); });
    }

    const auto connect = [this] { m_controller.Game().Connect(); };
    Add(ID_SourceEngine, connect);
    m_commands[ID_SourceEngine].isChecked = [this] { return !m_frame.IsScriptoriumOffline(); };
    Add(ID_ScriptoriumRefresh, connect);
    m_commands[ID_ScriptoriumRefresh].label = [this]() -> wxString {
        return m_controller.Game().IsConnected() ? "Refresh" : "Connect";
    };
}

void CommandTable::AddEditCommands()
{
    using Clipboard = EditCommands::Clipboard;
    constexpr std::pair<int, Clipboard> kClipboard[] = {
        {wxID_CUT, Clipboard::Cut},   {wxID_COPY, Clipboard::Copy}, {wxID_PASTE, Clipboard::Paste},
        {wxID_UNDO, Clipboard::Undo}, {wxID_REDO, Clipboard::Redo}, {wxID_SELECTALL, Clipboard::SelectAll}};
    EditCommands& editing = m_controller.Editing();
    for (const auto& [id, operation] : kClipboard)
        Add(
            id, [&editing, operation = operation] { editing.Do(operation); }, [&editing] { return editing.CanDo(); });

    const auto hasScript = [this] { return HasScript(); };
    FindReplace& finder = m_controller.Finder();
    Add(
        wxID_FIND, [&finder] { finder.ShowDialog(false); }, hasScript);
    Add(
        ID_EditReplace, [&finder] { finder.ShowDialog(true); }, hasScript);
    Add(
        ID_EditFindNext, [&finder] { finder.FindNextInActiveEditor(); }, hasScript);
    Add(
        ID_EditGoToLine, [&editing] { editing.GoToLine(); }, hasScript);
    Add(
        ID_EditBlockIndent, [&editing] { editing.IndentBlock(1); }, hasScript);
    Add(
        ID_EditBlockOutdent, [&editing] { editing.IndentBlock(-1); }, hasScript);
    Add(
        ID_EditBlockComment, [&editing] { editing.CommentBlock(); }, hasScript);
    Add(
        ID_EditBlockUncomment, [&editing] { editing.UncommentBlock(); }, hasScript);
    Add(
        ID_EditReformat, [&editing] { editing.Reformat(); }, hasScript);
    Add(ID_EditCopySingleLine, [&editing] { editing.CopyAsSingleLine(); });
    Add(
        ID_EditCopyHtml, [&editing] { editing.CopyAsHtml(); }, hasScript);
}

void CommandTable::AddViewCommands()
{
    SettingsCommands& settings = m_controller.Settings();
    Add(ID_ViewZoomIn, [&settings] { settings.Zoom(1); });
    Add(ID_ViewZoomOut, [&settings] { settings.Zoom(-1); });
    Add(ID_ViewZoomReset, [&settings] { settings.ResetZoom(); });
}

void CommandTable::AddInjectCommands()
{
    ScriptInjector& injector = m_controller.Injector();
    Add(
        ID_InjectScript, [&injector] { injector.InjectWhole(); }, [&injector] { return injector.CanInject(false); });
    constexpr std::pair<int, InjectChoice> choices[] = {
        {ID_InjectInstall, {.install = true}},
        {ID_InjectEvents, {.events = true}},
        {ID_InjectInstallAndEvents, {.install = true, .events = true}},
        {ID_InjectRemove, {.remove = true}},
    };
    for (const auto& [id, choice] : choices)
        Add(
            id, [&injector, choice = choice] { injector.InjectSections(choice); },
            [&injector] { return injector.CanInject(true); });
    Add(
        ID_ToolsCheckSyntax, [this] { CheckActiveScript(m_frame); }, [this] { return HasScript(); });
    Add(
        ID_ToolsRemoval, [this] { GenerateRemovalScript(m_frame); }, [this] { return HasScript(); });
}

void CommandTable::AddHelpCommands()
{
    Add(wxID_ABOUT, [this] { ShowAbout(); });
}

void CommandTable::ShowAbout()
{
    wxString text = wxString::Format("%s\n\nVersion %s", ProjectInfo::kTitle, ProjectInfo::kVersion);
    if (ProjectInfo::kHasWebsite)
        text << "\n\n" << ProjectInfo::kWebsite;
    wxMessageBox(text, wxString("About ") + ProjectInfo::kTitle, wxOK | wxICON_INFORMATION, m_frame.GetFrame());
}
