#pragma once

#include "core/Colour.h"
#include "core/GameVersion.h"

#include <wx/string.h>

#include <map>
#include <vector>

enum class AppTheme : int
{
    Light = 0,
    Dark = 1,
    System = 2,
};

enum class LayoutMode : int
{
    MultiWindow = 0,
    Tabbed = 1,
};

/// One line of a watch window: a label, which may be empty, and the CAOS that gives its value.
struct WatchExpression
{
    wxString name;
    wxString caos;

    friend bool operator==(const WatchExpression&, const WatchExpression&) = default;
};

/// A named group of watch expressions.
struct WatchSet
{
    wxString name;
    std::vector<WatchExpression> expressions;

    friend bool operator==(const WatchSet&, const WatchSet&) = default;
};

/// All settings, kept in the file "kestrix.ini". Used on the GUI thread.
struct Preferences
{
    /// Starts with the defaults. The default of the global hotkey belongs to the table of shortcuts.
    explicit Preferences(const wxString& defaultHotkey = wxString()) : globalHotkey(defaultHotkey) {}

    /// The program's settings: those given to `SetCurrent`, before that the defaults.
    static Preferences& Current();
    static void SetCurrent(Preferences* preferences);

    static wxString GetConfigPath();

    /// Reads the settings file. What it lacks keeps its value; what is out of range is brought into it.
    void Load();

    /// Writes the settings file. Entries that this program doesn't know, or can't read, stay in it. Shortcuts
    /// and watch sets are written only if they were changed here since the file was read or written: computers that
    /// share a home folder keep each other's. False, with an error to show, when that fails.
    bool Save(wxString& error);
    /// The same where the user needn't hear of a failure, as with the window's place.
    void Save();

    /// Puts a file first in the list of recent files, which keeps ten. The caller saves.
    void AddRecentFile(const wxString& path);

    LayoutMode layoutMode = LayoutMode::Tabbed;
    AppTheme theme = AppTheme::System;
    wxString wikiUrlTemplate = "https://creatures.wiki/%s"; ///< "%s" stands for the page
    GameVersion defaultGameVersion = GameVersion::Creatures3;

    int windowX = -1; ///< Both are -1 when there is no position
    int windowY = -1;
    int windowWidth = 900;
    int windowHeight = 650;
    bool hasSavedSize = false; ///< Whether the settings file held a size; not stored
    bool maximized = false;
    wxString perspective; ///< The docked panes' layout

    int zoomLevel = 0;
    wxString editorFontName = "Monospace";
    int editorFontSize = 12;
    int tabWidth = 4;
    bool indentUseTabs = false;
    bool decodeOnHover = true;
    bool referenceOnHover = true;
    bool variableDescriptionsOnHover = true;
    bool collapseMetadataOnOpen = true;
    bool preserveNewlinesOnReformat = true;
    bool reformatOnPaste = true;
    bool indentComments = false;
    bool autoIndentWhileTyping = true;
    bool tabCompletion = true;
    bool watchFilesForChanges = true;
    bool showTickBoundaries = false;
    bool confirmReplaceScript = true;

    int overlayHeight = 260;
    int overlayOpacity = 90; ///< Percent
    bool attachToGame = false;
    bool assumeHots = true;
    bool rememberOverlayPosition = false; ///< Not stored
    bool globalHotkeyEnabled = false;
    wxString globalHotkey; ///< Accelerator text
    bool commandLineUsesEditorFont = true;
    wxString commandLineFontName = "Monospace";
    int commandLineFontSize = 12;

    bool errorBeep = false;
    bool errorPopup = false;
    bool autoRecovery = true;
    bool autoLoadScriptorium = true;

    std::vector<wxString> recentFiles;       ///< Newest first
    std::map<wxString, Colour> lightColours; ///< The user's own colours by entry key
    std::map<wxString, Colour> darkColours;
    std::map<wxString, wxString> shortcuts; ///< Accelerator text by shortcut key; empty for no shortcut
    std::vector<WatchSet> watchSets;

private:
    std::map<wxString, wxString> m_storedShortcuts; ///< as they were when the file was read or written
    std::vector<WatchSet> m_storedWatchSets;
};
