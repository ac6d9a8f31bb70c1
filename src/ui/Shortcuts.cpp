#include "ui/Shortcuts.h"

#include "ui/CommandIds.h"

#include <wx/event.h>

#include <algorithm>

namespace {

constexpr ShortcutDef kDefs[] = {
    {ID_FileNew, "file.new", "File", "New CAOS Script", "Ctrl+N"},
    {ID_FileNewCob, "file.newCob", "File", "New COB", ""},
    {ID_FileNewAgent, "file.newAgent", "File", "New Agent", ""},
    {ID_FileNewShader, "file.newShader", "File", "New Shader", ""},
    {ID_FileOpen, "file.open", "File", "Open...", "Ctrl+O"},
    {ID_RecentClear, "file.clearRecent", "File", "Clear Recent Files", ""},
    {ID_FileSave, "file.save", "File", "Save", "Ctrl+S"},
    {ID_FileSaveAs, "file.saveAs", "File", "Save As...", ""},
    {ID_FileSaveAsPatch, "file.saveAsPatch", "File", "Save as Patch...", ""},
    {ID_FileSaveAll, "file.saveAll", "File", "Save All", ""},
    {ID_FileReload, "file.reload", "File", "Reload from Disk", ""},
    {ID_FileExportHtml, "file.exportHtml", "File", "Export as HTML...", ""},
    {ID_FileClose, "file.close", "File", "Close", "Ctrl+W"},
    {ID_FileCloseAll, "file.closeAll", "File", "Close All", ""},
    {ID_GameCreatures1, "file.gameC1", "File", "Game Syntax: Creatures 1", ""},
    {ID_GameCreatures2, "file.gameC2", "File", "Game Syntax: Creatures 2", ""},
    {ID_GameCreatures3, "file.gameC3DS", "File", "Game Syntax: Creatures 3 / Docking Station", ""},
    {ID_GameVillage, "file.gameCV", "File", "Game Syntax: Creatures Village", ""},
    {ID_GameSeaMonkeys, "file.gameSM", "File", "Game Syntax: Sea-Monkeys", ""},
    {ID_GameRefreshSyntax, "file.refreshSyntax", "File", "Refresh Syntax", "Ctrl+U"},
    {ID_ConnectAuto, "file.connectAuto", "File", "Connect To: Auto-detect", ""},
    {ID_ConnectRefresh, "file.connectRescan", "File", "Refresh Game List", ""},
    {wxID_EXIT, "file.exit", "File", "Exit", ""},
    {wxID_CUT, "edit.cut", "Edit", "Cut", "Ctrl+X"},
    {wxID_COPY, "edit.copy", "Edit", "Copy", "Ctrl+C"},
    {ID_EditCopySingleLine, "edit.copySingleLine", "Edit", "Copy as Single Line", ""},
    {ID_EditSendToCommandLine, "edit.sendToCommandLine", "Edit", "Send to Command Line", ""},
    {ID_EditCopyHtml, "edit.copyAsHtml", "Edit", "Copy as Formatted HTML", ""},
    {wxID_PASTE, "edit.paste", "Edit", "Paste", "Ctrl+V"},
    {wxID_SELECTALL, "edit.selectAll", "Edit", "Select All", "Ctrl+A"},
    {wxID_UNDO, "edit.undo", "Edit", "Undo", "Ctrl+Z"},
    {wxID_REDO, "edit.redo", "Edit", "Redo", "Ctrl+Y"},
    {wxID_FIND, "edit.find", "Edit", "Find...", "Ctrl+F"},
    {ID_EditFindNext, "edit.findNext", "Edit", "Find Next", "F3"},
    {ID_EditReplace, "edit.replace", "Edit", "Replace...", "Ctrl+H"},
    {ID_EditGoToLine, "edit.goto", "Edit", "Go To Line...", "Ctrl+G"},
    {ID_EditBlockIndent, "edit.blockIndent", "Edit", "Block Indent", ""},
    {ID_EditBlockOutdent, "edit.blockOutdent", "Edit", "Block Outdent", ""},
    {ID_EditBlockComment, "edit.blockComment", "Edit", "Block Comment", "Ctrl+8"},
    {ID_EditBlockUncomment, "edit.blockUncomment", "Edit", "Block Uncomment", "Ctrl+7"},
    {ID_EditReformat, "edit.reformat", "Edit", "Reformat", "Ctrl+R"},
    {wxID_PREFERENCES, "edit.preferences", "Edit", "Preferences...", "Ctrl+,"},
    {ID_ViewToolBar, "view.toolbar", "View", "Toolbar", ""},
    {ID_ViewStatusBar, "view.statusBar", "View", "Status Bar", ""},
    {ID_ViewErrors, "view.errorOutput", "View", "Error Output Window", ""},
    {ID_ViewOutput, "view.scriptOutput", "View", "Script Output Window", ""},
    {ID_ViewScriptorium, "view.scriptorium", "View", "Scriptorium Viewer Window", ""},
    {ID_ViewNavigation, "view.navigation", "View", "Navigation Window", ""},
    {ID_ViewVariables, "view.variables", "View", "Variables Window", ""},
    {ID_ViewCommandLine, "view.commandLine", "View", "Command Line Window", ""},
    {ID_ViewCommandLineOverlay, "view.commandLineOverlay", "View", "Popup Command Line", "Ctrl+`"},
    {ID_ViewSnippets, "view.snippetManager", "View", "Command Line Snippets...", ""},
    {ID_ViewDebugMonitor, "view.debugMonitor", "View", "Debug Monitor", "Ctrl+Shift+D"},
    {ID_ViewAgentInspector, "view.agentInspector", "View", "Agent Inspector", "Ctrl+Shift+A"},
    {ID_ViewZoomIn, "view.zoomIn", "View", "Zoom In", "Ctrl+="},
    {ID_ViewZoomOut, "view.zoomOut", "View", "Zoom Out", "Ctrl+-"},
    {ID_ViewZoomReset, "view.zoomReset", "View", "Reset Zoom", "Ctrl+0"},
    {ID_SourceEngine, "scriptorium.sourceEngine", "Scriptorium", "Source: Running Engine", ""},
    {ID_SourceFile, "scriptorium.sourceFile", "Scriptorium", "Source: File...", ""},
    {ID_SourceBootstrap, "scriptorium.sourceBootstrap", "Scriptorium", "Source: Bootstrap Directory...", ""},
    {ID_ScriptoriumFetch, "scriptorium.fetch", "Scriptorium", "Fetch Script", ""},
    {ID_ScriptoriumDelete, "scriptorium.delete", "Scriptorium", "Delete Script", ""},
    {ID_ScriptoriumExpand, "scriptorium.expandAll", "Scriptorium", "Expand Branch", ""},
    {ID_ScriptoriumCollapse, "scriptorium.collapseAll", "Scriptorium", "Collapse Branch", ""},
    {ID_ScriptoriumExport, "scriptorium.exportFile", "Scriptorium", "Export to File...", ""},
    {ID_ScriptoriumRefresh, "scriptorium.refresh", "Scriptorium", "Refresh", "F5"},
    {ID_ScriptoriumSearch, "scriptorium.search", "Scriptorium", "Search in All Scripts...", "Ctrl+Shift+F"},
    {ID_ScriptoriumFindReferences, "scriptorium.findReferences", "Scriptorium", "Find References to Classifier...",
     "Ctrl+Shift+R"},
    {ID_ScriptoriumFindByName, "scriptorium.findClassifier", "Scriptorium", "Find Classifier by Name...",
     "Ctrl+Shift+N"},
    {ID_ScriptoriumGoToClassifier, "scriptorium.gotoClassifier", "Scriptorium", "Go To Classifier...", "Ctrl+J"},
    {ID_InjectScript, "inject.script", "Inject", "Inject Script", "F9"},
    {ID_InjectInstall, "inject.install", "Inject", "Inject Install Script", "F9"},
    {ID_InjectEvents, "inject.event", "Inject", "Inject Event Scripts", "F10"},
    {ID_InjectInstallAndEvents, "inject.installAndEvent", "Inject", "Inject Install and Event Scripts", "F11"},
    {ID_InjectRemove, "inject.remove", "Inject", "Inject Remove Script", "F12"},
    {ID_ToolsCheckSyntax, "tools.checkSyntax", "Tools", "Check Syntax", "Ctrl+Shift+C"},
    {ID_ToolsRemoval, "tools.generateRemoval", "Tools", "Generate Removal Script", ""},
    {ID_ToolsBitfield, "tools.bitfieldCalc", "Tools", "Bitfield Calculator...", ""},
    {ID_ToolsAnimation, "tools.animString", "Tools", "Animation String Generator...", ""},
    {ID_ToolsConvertVariables, "tools.convertVarComments", "Tools", "Convert Variable Comments to Metadata...", ""},
    {ID_CompareFiles, "tools.compareFiles", "Tools", "Compare Files...", ""},
    {ID_CompareWithFile, "tools.compareWithFile", "Tools", "Compare With File...", ""},
    {ID_CompareWithSaved, "tools.compareWithSaved", "Tools", "Compare With Saved", ""},
    {ID_DebugPause, "debug.pauseResume", "Debug", "Pause / Resume", "Ctrl+Shift+P"},
    {ID_DebugStep, "debug.step", "Debug", "Step (Single Tick)", "Ctrl+Shift+T"},
    {ID_DebugDrive, "debug.driveGame", "Debug", "Drive Game", ""},
    {ID_DebugFastDrive, "debug.fastDrive", "Debug", "Fast Drive", ""},
    {ID_DebugFlushInput, "debug.flushInput", "Debug", "Flush Input", ""},
    {ID_DebugNewWatch, "debug.newWatch", "Debug", "New Watch...", ""},
    {ID_DebugGlobalWatch, "debug.globalWatch", "Debug", "Global Watch", ""},
    {ID_DebugHotWatch, "debug.hotWatch", "Debug", "Hot Watch", ""},
    {ID_DebugCloseWatches, "debug.closeAllWatches", "Debug", "Close All Watches", ""},
    {ID_DebugProfileStart, "debug.profileStart", "Debug", "Start CAOS Profiling", ""},
    {ID_DebugProfileSave, "debug.profileReport", "Debug", "Save CAOS Profile Report...", ""},
    {ID_WindowTileHorizontally, "window.tileHorz", "Window", "Tile Horizontally", ""},
    {ID_WindowTileVertically, "window.tileVert", "Window", "Tile Vertically", ""},
    {ID_WindowCascade, "window.cascade", "Window", "Cascade", ""},
    {ID_WindowArrangeIcons, "window.arrange", "Window", "Arrange Icons", ""},
    {ID_WindowNextTab, "window.next", "Window", "Next Tab", "Ctrl+PgDn"},
    {ID_WindowPreviousTab, "window.prev", "Window", "Previous Tab", "Ctrl+PgUp"},
    {ID_HelpReference, "help.caosReference", "Help", "CAOS Reference", "F1"},
    {ID_HelpValues, "help.decodeTables", "Help", "Value Reference", "F2"},
    {ID_HelpGuideAlphabetical, "help.alphabeticalGuide", "Help", "Alphabetical Guide", ""},
    {ID_HelpGuideCategorical, "help.categoricalGuide", "Help", "Categorical Guide", ""},
    {wxID_ABOUT, "help.about", "Help", "About", ""},
};

constexpr ShortcutDef kExtraKeys[] = {
    {wxID_REDO, "", "Edit", "Redo", "Ctrl+Shift+Z"},
    {ID_ViewZoomIn, "", "View", "Zoom In", "Ctrl+Shift+="},
    {ID_PaneNext, "", "", "Next Pane", "F6"},
    {ID_PanePrevious, "", "", "Previous Pane", "Shift+F6"},
};

Shortcuts::Overrides g_overrides;

} // namespace

std::span<const ShortcutDef> Shortcuts::Definitions()
{
    return kDefs;
}

std::vector<wxAcceleratorEntry> Shortcuts::ExtraKeys()
{
    std::vector<wxAcceleratorEntry> free;
    for (const ShortcutDef& extra : kExtraKeys) {
        const auto keys = Parse(extra.defaultAccelerator, 0);
        const auto hasSameKeys = [&](const ShortcutDef& other) {
            return Parse(Accelerator(other, g_overrides), 0) == keys;
        };
        if (std::ranges::none_of(kDefs, hasSameKeys))
            free.emplace_back(keys->GetFlags(), keys->GetKeyCode(), extra.commandId);
    }
    return free;
}

const ShortcutDef* Shortcuts::Find(int commandId)
{
    const auto* found = std::ranges::find(kDefs, commandId, &ShortcutDef::commandId);
    return found == std::end(kDefs) ? nullptr : found;
}

void Shortcuts::SetOverrides(const Overrides& overrides)
{
    g_overrides = overrides;
}

wxString Shortcuts::Accelerator(int commandId)
{
    const ShortcutDef* definition = Find(commandId);
    return definition ? Accelerator(*definition, g_overrides) : wxString();
}

wxString Shortcuts::Accelerator(const ShortcutDef& definition, const Overrides& overrides)
{
    const auto chosen = overrides.find(definition.key);
    return chosen == overrides.end() ? wxString(definition.defaultAccelerator) : chosen->second;
}

void Shortcuts::Choose(const ShortcutDef& definition, const wxString& accelerator, Overrides& overrides)
{
    if (accelerator == definition.defaultAccelerator)
        overrides.erase(definition.key);
    else
        overrides[definition.key] = accelerator;
}

std::vector<wxString> Shortcuts::FindConflicts(const ShortcutDef& definition, const wxString& accelerator,
                                               const Overrides& overrides)
{
    const std::optional<wxAcceleratorEntry> keys = Parse(accelerator, 0);
    if (!keys)
        return {};
    std::vector<ShortcutDef> owners;
    const auto addOwners = [&](std::span<const ShortcutDef> candidates) {
        std::ranges::copy_if(candidates, std::back_inserter(owners), [&](const ShortcutDef& candidate) {
            return Parse(Accelerator(candidate, overrides), 0) == keys;
        });
    };
    addOwners(kDefs);
    if (owners.empty())
        addOwners(kExtraKeys);

    std::vector<wxString> labels;
    for (const ShortcutDef& owner : owners)
        if (owner.commandId != definition.commandId)
            labels.emplace_back(owner.label);
    if (owners.empty() && keys->GetFlags() == wxACCEL_CTRL && keys->GetKeyCode() >= '1' && keys->GetKeyCode() <= '9')
        labels.push_back(wxString::Format("Window > Document %c", keys->GetKeyCode()));
    return labels;
}

std::optional<wxAcceleratorEntry> Shortcuts::Parse(const wxString& accelerator, int commandId)
{
    wxAcceleratorEntry entry;
    if (accelerator.empty() || !entry.FromString(accelerator))
        return std::nullopt;
    entry.Set(entry.GetFlags(), entry.GetKeyCode(), commandId);
    return entry;
}

wxString Shortcuts::FromKey(int keyCode, int modifiers)
{
    const bool isModifier = keyCode == WXK_SHIFT || keyCode == WXK_ALT || keyCode == WXK_CONTROL;
    const bool isFunctionKey = keyCode >= WXK_F1 && keyCode <= WXK_F24;
    if (keyCode == WXK_NONE || isModifier || (modifiers == wxMOD_NONE && !isFunctionKey))
        return {};
    const wxString key = wxAcceleratorEntry(wxACCEL_NORMAL, keyCode).ToString();
    wxString accelerator;
    if (modifiers & wxMOD_CONTROL)
        accelerator += "Ctrl+";
    if (modifiers & wxMOD_ALT)
        accelerator += "Alt+";
    if (modifiers & wxMOD_SHIFT)
        accelerator += "Shift+";
    accelerator += key;
    return !key.empty() && Parse(accelerator, 0) ? accelerator : wxString();
}

wxString Shortcuts::Label(int commandId, const wxString& label)
{
    const wxString accelerator = Accelerator(commandId);
    return accelerator.empty() ? label : label + "\t" + accelerator;
}
