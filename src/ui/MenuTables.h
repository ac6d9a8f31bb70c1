#pragma once

#include "ui/CommandIds.h"

#include <wx/defs.h>

#include <span>

/// The menus as tables. One loop in the menu builder reads them.
namespace MenuTables {

enum class Kind
{
    Command,
    Check,
    Radio,
    Separator,
    Submenu, ///< what follows, up to `EndSubmenu`, stands in a menu of its own
    EndSubmenu,
};

struct Item
{
    int id = wxID_SEPARATOR;
    const char* label = "";
    Kind kind = Kind::Command;
    const char* help = ""; ///< shown in the status bar
};

inline constexpr Item kSeparator{wxID_SEPARATOR, "", Kind::Separator};
inline constexpr Item kEndSubmenu{wxID_ANY, "", Kind::EndSubmenu};
constexpr Item Submenu(const char* label)
{
    return {wxID_ANY, label, Kind::Submenu};
}

inline constexpr Item kFile[] = {
    {ID_FileNew, "New CAOS Script"},
    {ID_FileNewCob, "New COB"},
    {ID_FileNewAgent, "New Agent"},
    {ID_FileNewShader, "New Shader"},
    kSeparator,
    {ID_FileOpen, "Open..."},
    {ID_FileOpenAsScripts, "Open as Scripts"},
    Submenu("Open Recent"),
    {ID_RecentClear, "No Recent Files"},
    kEndSubmenu,
    kSeparator,
    {ID_FileSave, "Save"},
    {ID_FileSaveAs, "Save As..."},
    {ID_FileSaveAsPatch, "Save as Patch..."},
    {ID_FileSaveAll, "Save All"},
    {ID_FileReload, "Reload from Disk"},
    kSeparator,
    {ID_FileExportHtml, "Export as HTML..."},
    kSeparator,
    {ID_FileClose, "Close"},
    {ID_FileCloseAll, "Close All"},
    kSeparator,
    Submenu("Game Syntax"),
    {ID_GameCreatures1, "Creatures 1", Kind::Radio},
    {ID_GameCreatures2, "Creatures 2", Kind::Radio},
    {ID_GameCreatures3, "Creatures 3 / Docking Station", Kind::Radio},
    {ID_GameVillage, "Creatures Village", Kind::Radio},
    {ID_GameSeaMonkeys, "Sea-Monkeys", Kind::Radio},
    kSeparator,
    {ID_GameRefreshSyntax, "Refresh Syntax"},
    kEndSubmenu,
    Submenu("Connect To"),
    {ID_ConnectAuto, "Auto-detect", Kind::Radio},
    kSeparator,
    {ID_ConnectRefresh, "Refresh Game List"},
    kEndSubmenu,
    kSeparator,
    {wxID_EXIT, "Exit"},
};

inline constexpr Item kEdit[] = {
    {wxID_CUT, "Cut"},
    {wxID_COPY, "Copy"},
    {ID_EditCopySingleLine, "Copy as Single Line"},
    {ID_EditSendToCommandLine, "Send to Command Line"},
    {ID_EditCopyHtml, "Copy as Formatted HTML"},
    {wxID_PASTE, "Paste"},
    {wxID_SELECTALL, "Select All"},
    kSeparator,
    {wxID_UNDO, "Undo"},
    {wxID_REDO, "Redo"},
    kSeparator,
    {wxID_FIND, "Find..."},
    {ID_EditFindNext, "Find Next"},
    {ID_EditReplace, "Replace..."},
    kSeparator,
    {ID_EditGoToLine, "Go To Line..."},
    kSeparator,
    {ID_EditBlockIndent, "Block Indent"},
    {ID_EditBlockOutdent, "Block Outdent"},
    {ID_EditBlockComment, "Block Comment"},
    {ID_EditBlockUncomment, "Block Uncomment"},
    kSeparator,
    {ID_EditReformat, "Reformat"},
    kSeparator,
    {wxID_PREFERENCES, "Preferences..."},
};

inline constexpr Item kView[] = {
    {ID_ViewToolBar, "Toolbar", Kind::Check},
    {ID_ViewStatusBar, "Status Bar", Kind::Check},
    kSeparator,
    {ID_ViewErrors, "Error Output Window", Kind::Check},
    {ID_ViewOutput, "Script Output Window", Kind::Check},
    {ID_ViewScriptorium, "Scriptorium Viewer Window", Kind::Check},
    {ID_ViewNavigation, "Navigation Window", Kind::Check},
    {ID_ViewVariables, "Variables Window", Kind::Check},
    kSeparator,
    {ID_ViewCommandLine, "Command Line Window", Kind::Check},
    {ID_ViewCommandLineOverlay, "Popup Command Line", Kind::Check},
    {ID_ViewSnippets, "Command Line Snippets..."},
    kSeparator,
    {ID_ViewDebugMonitor, "Debug Monitor", Kind::Check},
    {ID_ViewAgentInspector, "Agent Inspector", Kind::Check},
    kSeparator,
    {ID_ViewZoomIn, "Zoom In"},
    {ID_ViewZoomOut, "Zoom Out"},
    {ID_ViewZoomReset, "Reset Zoom"},
};

inline constexpr Item kScriptorium[] = {
    Submenu("Source"),
    {ID_SourceEngine, "Running Engine", Kind::Radio, "Browse the scriptorium of the connected game"},
    {ID_SourceFile, "File...", Kind::Radio, "Browse scripts from an exported scriptorium file"},
    {ID_SourceBootstrap, "Bootstrap Directory...", Kind::Radio, "Browse and edit scripts from a Bootstrap directory"},
    kEndSubmenu,
    {ID_ScriptoriumRefresh, "Refresh"},
    kSeparator,
    {ID_ScriptoriumFetch, "Fetch Script"},
    {ID_ScriptoriumDelete, "Delete Script"},
    kSeparator,
    {ID_ScriptoriumExpand, "Expand Branch"},
    {ID_ScriptoriumCollapse, "Collapse Branch"},
    kSeparator,
    {ID_ScriptoriumSearch, "Search in All Scripts..."},
    {ID_ScriptoriumFindReferences, "Find References to Classifier..."},
    {ID_ScriptoriumFindByName, "Find Classifier by Name..."},
    {ID_ScriptoriumGoToClassifier, "Go To Classifier..."},
    kSeparator,
    {ID_ScriptoriumExport, "Export to File..."},
};

/// For the games that take the sections of a script one by one.
inline constexpr Item kInjectSections[] = {
    {ID_InjectInstall, "Inject Install Script"},
    {ID_InjectEvents, "Inject Event Scripts"},
    {ID_InjectInstallAndEvents, "Inject Install and Event Scripts"},
    kSeparator,
    {ID_InjectRemove, "Inject Remove Script"},
};

inline constexpr Item kInjectWhole[] = {
    {ID_InjectScript, "Inject Script"},
};

inline constexpr Item kTools[] = {
    {ID_ToolsCheckSyntax, "Check Syntax"},
    kSeparator,
    {ID_ToolsRemoval, "Generate Removal Script"},
    {ID_ToolsBitfield, "Bitfield Calculator..."},
    {ID_ToolsAnimation, "Animation String Generator..."},
    {ID_ToolsConvertVariables, "Convert Variable Comments to Metadata..."},
    kSeparator,
    Submenu("Compare"),
    {ID_CompareFiles, "Compare Files..."},
    {ID_CompareWithFile, "Compare With File..."},
    {ID_CompareWithSaved, "Compare With Saved"},
    kEndSubmenu,
};

inline constexpr Item kDebug[] = {
    {ID_DebugPause, "Pause / Resume", Kind::Command, "Pause or resume the game engine"},
    {ID_DebugStep, "Step (Single Tick)", Kind::Command, "Advance the game by one tick while paused"},
    {ID_DebugDrive, "Drive Game", Kind::Check, "Let Velk advance the game one tick at a time."},
    {ID_DebugFastDrive, "Fast Drive", Kind::Check, "Advance ticks faster while Drive Game is on."},
    {ID_DebugFlushInput, "Flush Input", Kind::Command, "Flush the engine's pending input event queue"},
    kSeparator,
    {ID_DebugNewWatch, "New Watch...", Kind::Command, "Open a watch window for a specific agent by UNID"},
    {ID_DebugGlobalWatch, "Global Watch", Kind::Command, "Open a watch window for global CAOS expressions"},
    {ID_DebugHotWatch, "Hot Watch", Kind::Command, "Open a watch window targeting the agent under the pointer"},
    {ID_DebugCloseWatches, "Close All Watches", Kind::Command, "Close all open watch windows"},
    kSeparator,
    {ID_DebugProfileStart, "Start CAOS Profiling", Kind::Command, "Start recording CAOS performance data"},
    {ID_DebugProfileSave, "Save CAOS Profile Report...", Kind::Command,
     "Stop profiling and save a CAOS performance profile report"},
};

/// Stands before the rest of the Window menu where documents have windows of their own.
inline constexpr Item kArrangeWindows[] = {
    {ID_WindowTileHorizontally, "Tile Horizontally"},
    {ID_WindowTileVertically, "Tile Vertically"},
    {ID_WindowCascade, "Cascade"},
    {ID_WindowArrangeIcons, "Arrange Icons"},
    kSeparator,
};

inline constexpr Item kWindow[] = {
    {ID_WindowNextTab, "Next Tab"},
    {ID_WindowPreviousTab, "Previous Tab"},
};

inline constexpr Item kHelp[] = {
    {ID_HelpReference, "CAOS Reference"},
    {ID_HelpValues, "Value Reference"},
    kSeparator,
    {ID_HelpGuideAlphabetical, "Alphabetical Guide"},
    {ID_HelpGuideCategorical, "Categorical Guide"},
    kSeparator,
    {wxID_ABOUT, "About Velk Kestrix..."},
};

/// A button of the tool bar.
struct Tool
{
    int id = wxID_SEPARATOR;
    const char* label = "";
    const char* tip = "";
    const char* picture = ""; ///< an identifier of wxArtProvider, or the name of a picture of our own
};

inline constexpr Tool kEditTools[] = {
    {ID_FileNew, "New", "New Script", "wxART_NEW"},
    {ID_FileOpen, "Open", "Open Script", "wxART_FILE_OPEN"},
    {ID_FileSave, "Save", "Save", "wxART_FILE_SAVE"},
    {ID_FileSaveAll, "Save All", "Save All", "wxART_FILE_SAVE_AS"},
    {},
    {wxID_CUT, "Cut", "Cut", "wxART_CUT"},
    {wxID_COPY, "Copy", "Copy", "wxART_COPY"},
    {wxID_PASTE, "Paste", "Paste", "wxART_PASTE"},
    {wxID_FIND, "Find", "Find", "wxART_FIND"},
    {},
    {wxID_UNDO, "Undo", "Undo", "wxART_UNDO"},
    {wxID_REDO, "Redo", "Redo", "wxART_REDO"},
    {},
    {ID_EditBlockIndent, "Indent", "Block Indent", "indent"},
    {ID_EditBlockOutdent, "Outdent", "Block Outdent", "outdent"},
    {ID_EditBlockComment, "Comment", "Block Comment", "comment"},
    {ID_EditBlockUncomment, "Uncomment", "Block Uncomment", "uncomment"},
    {ID_EditReformat, "Reformat", "Reformat Script", "reformat"},
    {},
    {ID_ToolsCheckSyntax, "Syntax", "Check Syntax (Ctrl+Shift+C)", "check"},
    {},
};

inline constexpr Tool kInjectSectionTools[] = {
    {ID_InjectInstall, "Install", "Inject Install Script (F9)", "inject-install"},
    {ID_InjectEvents, "Events", "Inject Event Scripts (F10)", "inject-events"},
    {ID_InjectInstallAndEvents, "Both", "Inject Install and Event Scripts (F11)", "inject-both"},
    {ID_InjectRemove, "Remove", "Inject Remove Script (F12)", "inject-remove"},
};

inline constexpr Tool kInjectWholeTools[] = {
    {ID_InjectScript, "Inject", "Inject Script (F9)", "inject-install"},
};

inline constexpr Tool kGameTools[] = {
    {},
    {ID_SourceEngine, "Connect", "Connect to the running game and browse its scriptorium", "connect"},
    {ID_DebugPause, "Pause", "Pause / Resume (Ctrl+Shift+P)", "pause"},
    {ID_DebugStep, "Step", "Step Single Tick (Ctrl+Shift+T)", "step"},
};

} // namespace MenuTables
