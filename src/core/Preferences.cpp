#include "core/Preferences.h"

#include "core/FileUtil.h"
#include "core/UserDirs.h"
#include "core/Utf8Text.h"

#include <wx/fileconf.h>
#include <wx/log.h>
#include <wx/mstream.h>

#include <algorithm>
#include <limits>

namespace {

template<typename Value>
struct Setting
{
    const char* key;
    Value Preferences::*member;
};

struct NumberSetting
{
    const char* key;
    int Preferences::*member;
    int least = std::numeric_limits<int>::min();
    int most = std::numeric_limits<int>::max();
};

constexpr Setting<bool> kFlags[] = {
    {"/Window/Maximized", &Preferences::maximized},
    {"/Editor/IndentUseTabs", &Preferences::indentUseTabs},
    {"/Editor/DecodeOnHover", &Preferences::decodeOnHover},
    {"/Editor/ReferenceOnHover", &Preferences::referenceOnHover},
    {"/Editor/VariableDescriptionsOnHover", &Preferences::variableDescriptionsOnHover},
    {"/Editor/CollapseMetadataOnOpen", &Preferences::collapseMetadataOnOpen},
    {"/Editor/PreserveNewlinesOnReformat", &Preferences::preserveNewlinesOnReformat},
    {"/Editor/ReformatOnPaste", &Preferences::reformatOnPaste},
    {"/Editor/IndentComments", &Preferences::indentComments},
    {"/Editor/AutoIndentWhileTyping", &Preferences::autoIndentWhileTyping},
    {"/Editor/TabCompletion", &Preferences::tabCompletion},
    {"/CommandLine/AttachToGame", &Preferences::attachToGame},
    {"/CommandLine/AssumeHots", &Preferences::assumeHots},
    {"/CommandLine/GlobalHotkeyEnabled", &Preferences::globalHotkeyEnabled},
    {"/CommandLine/UseEditorFont", &Preferences::commandLineUsesEditorFont},
    {"/Notifications/ErrorBeep", &Preferences::errorBeep},
    {"/Notifications/ErrorPopup", &Preferences::errorPopup},
    {"/AutoRecovery/Enabled", &Preferences::autoRecovery},
    {"/Editor/WatchFilesForChanges", &Preferences::watchFilesForChanges},
    {"/Editor/ShowTickBoundaries", &Preferences::showTickBoundaries},
    {"/Editor/ConfirmReplaceScript", &Preferences::confirmReplaceScript},
    {"/Scriptorium/AutoLoad", &Preferences::autoLoadScriptorium},
};

constexpr Setting<wxString> kTexts[] = {
    {"/AUI/Perspective", &Preferences::perspective},
    {"/Editor/FontName", &Preferences::editorFontName},
    {"/General/WikiUrlTemplate", &Preferences::wikiUrlTemplate},
    {"/CommandLine/GlobalHotkey", &Preferences::globalHotkey},
    {"/CommandLine/FontName", &Preferences::commandLineFontName},
};

constexpr NumberSetting kNumbers[] = {
    {"/Window/Width", &Preferences::windowWidth},
    {"/Window/Height", &Preferences::windowHeight},
    {"/Editor/ZoomLevel", &Preferences::zoomLevel},
    {"/Editor/FontSize", &Preferences::editorFontSize, 6, 72},
    {"/Editor/TabWidth", &Preferences::tabWidth, 1, 8},
    {"/CommandLine/OverlayHeight", &Preferences::overlayHeight},
    {"/CommandLine/Opacity", &Preferences::overlayOpacity, 20, 100},
    {"/CommandLine/FontSize", &Preferences::commandLineFontSize, 6, 72},
};

constexpr int kMostRecentFiles = 10;

int ReadNumber(const wxFileConfig& file, const wxString& key, int otherwise,
               int least = std::numeric_limits<int>::min(), int most = std::numeric_limits<int>::max())
{
    long value = 0;
    if (!file.Read(key, &value))
        value = otherwise;
    return static_cast<int>(std::clamp<long>(value, least, most));
}

/// Opens the settings file, or nothing when there is one that can't be read.
std::unique_ptr<wxFileConfig> OpenFile(const wxString& path, wxString& error)
{
    std::vector<std::uint8_t> data;
    std::error_code failure;
    const auto status = std::filesystem::status(FileUtil::ToNativePath(path), failure);
    if (status.type() != std::filesystem::file_type::not_found && !FileUtil::ReadFile(path, data, error))
        return nullptr;

    const wxLogNull quiet; // A line that makes no sense isn't worth a message box.
    const std::string text = DecodeUtf8Text(FileUtil::AsText(data));
    wxMemoryInputStream stream(text.data(), text.size());
    auto file = std::make_unique<wxFileConfig>(stream, wxConvUTF8);
    file->SetExpandEnvVars(false);
    return file;
}

std::vector<wxString> EntryNames(wxFileConfig& file, const wxString& group)
{
    std::vector<wxString> names;
    const wxConfigPathChanger path(&file, group + "/");
    wxString name;
    long cookie = 0;
    for (bool more = file.GetFirstEntry(name, cookie); more; more = file.GetNextEntry(name, cookie))
        names.push_back(name);
    return names;
}

std::map<wxString, Colour> ReadColours(wxFileConfig& file, const wxString& group)
{
    std::map<wxString, Colour> colours;
    if (!file.HasGroup(group))
        return colours;
    for (const wxString& name : EntryNames(file, group)) {
        const Colour colour = Colour::FromText(file.Read(group + "/" + name, wxString()));
        if (colour.IsSet())
            colours[name] = colour;
    }
    return colours;
}

/// Replaces the group's colours. What isn't a colour to us may be one to another version, and stays.
void WriteColours(wxFileConfig& file, const wxString& group, const std::map<wxString, Colour>& colours)
{
    for (const auto& [name, colour] : ReadColours(file, group))
        file.DeleteEntry(group + "/" + name); // and the group with the last one
    for (const auto& [name, colour] : colours)
        if (colour.IsSet())
            file.Write(group + "/" + name, colour.ToText());
}

std::vector<wxString> ReadRecentFiles(const wxFileConfig& file)
{
    std::vector<wxString> paths;
    for (int i = 0; i < kMostRecentFiles; ++i) {
        const wxString path = file.Read(wxString::Format("/RecentFiles/File%d", i), wxString());
        if (!path.empty())
            paths.push_back(path);
    }
    return paths;
}

std::map<wxString, wxString> ReadShortcuts(wxFileConfig& file)
{
    std::map<wxString, wxString> shortcuts;
    if (file.HasGroup("/Shortcuts"))
        for (const wxString& name : EntryNames(file, "/Shortcuts"))
            shortcuts[name] = file.Read("/Shortcuts/" + name, wxString());
    return shortcuts;
}

/// Writes what differs from `before`. Another computer may have changed the rest of the group meanwhile.
void WriteShortcuts(wxFileConfig& file, const std::map<wxString, wxString>& before,
                    const std::map<wxString, wxString>& now)
{
    for (const auto& [key, accelerator] : before)
        if (!now.contains(key))
            file.DeleteEntry("/Shortcuts/" + key); // and the group with the last one
    for (const auto& [key, accelerator] : now) {
        const auto old = before.find(key);
        if (old == before.end() || old->second != accelerator)
            file.Write("/Shortcuts/" + key, accelerator);
    }
}

wxString WatchSetGroup(std::size_t index)
{
    return wxString::Format("/WatchSets/Set%zu", index);
}

std::vector<WatchExpression> ReadWatchExpressions(const wxFileConfig& file, const wxString& group)
{
    std::vector<WatchExpression> expressions;
    const int count = ReadNumber(file, group + "/Count", 0);
    for (int i = 0; i < count; ++i) {
        const wxString key = group + wxString::Format("/Expr%d", i);
        if (!file.HasEntry(key + "_Name") && !file.HasEntry(key + "_CAOS"))
            break;
        WatchExpression expression{file.Read(key + "_Name", wxString()), file.Read(key + "_CAOS", wxString())};
        if (!expression.caos.empty())
            expressions.push_back(std::move(expression));
    }
    return expressions;
}

std::vector<WatchSet> ReadWatchSets(const wxFileConfig& file)
{
    std::vector<WatchSet> sets;
    const int count = ReadNumber(file, "/WatchSets/Count", 0);
    for (int i = 0; i < count; ++i) {
        const wxString group = WatchSetGroup(static_cast<std::size_t>(i));
        if (!file.HasGroup(group))
            break;
        const wxString name = file.Read(group + "/Name", wxString());
        if (!name.empty())
            sets.push_back({name, ReadWatchExpressions(file, group)});
    }
    return sets;
}

/// The sets that the file has, with what differs between `before` and `now`.
std::vector<WatchSet> MergeWatchSets(std::vector<WatchSet> stored, const std::vector<WatchSet>& before,
                                     const std::vector<WatchSet>& now)
{
    for (const WatchSet& set : before) {
        if (std::ranges::find(now, set.name, &WatchSet::name) == now.end())
            std::erase_if(stored, [&](const WatchSet& other) { return other.name == set.name; });
    }
    for (const WatchSet& set : now) {
        if (std::ranges::find(before, set) != before.end())
            continue;
        const auto old = std::ranges::find(stored, set.name, &WatchSet::name);
        if (old == stored.end())
            stored.push_back(set);
        else
            *old = set;
    }
    return stored;
}

void WriteWatchSets(wxFileConfig& file, const std::vector<WatchSet>& sets)
{
    file.DeleteGroup("/WatchSets");
    file.Write("/WatchSets/Count", static_cast<long>(sets.size()));
    for (std::size_t i = 0; i < sets.size(); ++i) {
        const wxString group = WatchSetGroup(i);
        file.Write(group + "/Name", sets[i].name);
        file.Write(group + "/Count", static_cast<long>(sets[i].expressions.size()));
        for (std::size_t j = 0; j < sets[i].expressions.size(); ++j) {
            const wxString key = group + wxString::Format("/Expr%zu", j);
            file.Write(key + "_Name", sets[i].expressions[j].name);
            file.Write(key + "_CAOS", sets[i].expressions[j].caos);
        }
    }
}

Preferences* g_current = nullptr;

} // namespace

Preferences& Preferences::Current()
{
    static Preferences defaults;
    return g_current ? *g_current : defaults;
}

void Preferences::SetCurrent(Preferences* preferences)
{
    g_current = preferences;
}

wxString Preferences::GetConfigPath()
{
    return UserDirs::Config() + "/kestrix.ini";
}

void Preferences::Load()
{
    const wxString path = GetConfigPath();
    std::error_code failure;
    if (!std::filesystem::exists(FileUtil::ToNativePath(path), failure))
        return;
    wxString ignored;
    const std::unique_ptr<wxFileConfig> opened = OpenFile(path, ignored);
    if (!opened)
        return;
    wxFileConfig& file = *opened;
    const wxLogNull quiet;

    for (const auto& [key, member] : kFlags)
        file.Read(key, &(this->*member), this->*member);
    for (const auto& [key, member] : kTexts) {
        if (member == &Preferences::commandLineFontName)
            commandLineFontName = editorFontName;
        file.Read(key, &(this->*member), this->*member);
    }
    for (const auto& [key, member, least, most] : kNumbers) {
        if (member == &Preferences::commandLineFontSize)
            commandLineFontSize = editorFontSize;
        this->*member = ReadNumber(file, key, this->*member, least, most);
    }

    // Files from before the tabbed window lack the entry.
    layoutMode = ReadNumber(file, "/General/LayoutMode", 0) == 1 ? LayoutMode::Tabbed : LayoutMode::MultiWindow;
    const int storedTheme = ReadNumber(file, "/General/Theme", 2);
    theme = storedTheme == 0 || storedTheme == 1 ? static_cast<AppTheme>(storedTheme) : AppTheme::System;
    const int storedGame = ReadNumber(file, "/General/DefaultGameVersion", 3);
    defaultGameVersion =
        storedGame >= 1 && storedGame <= 5 ? static_cast<GameVersion>(storedGame) : GameVersion::Creatures3;
    hasSavedSize = file.HasEntry("/Window/Width") && file.HasEntry("/Window/Height");
    windowX = ReadNumber(file, "/Window/X", -1);
    windowY = ReadNumber(file, "/Window/Y", -1);
    if (windowX < 0 || windowY < 0)
        windowX = windowY = -1;

    recentFiles = ReadRecentFiles(file);
    lightColours = ReadColours(file, "/Colors.Light");
    darkColours = ReadColours(file, "/Colors.Dark");
    shortcuts = ReadShortcuts(file);
    watchSets = ReadWatchSets(file);
    m_storedShortcuts = shortcuts;
    m_storedWatchSets = watchSets;
}

void Preferences::Save()
{
    wxString ignored;
    Save(ignored);
}

bool Preferences::Save(wxString& error)
{
    const wxString path = GetConfigPath();
    const std::unique_ptr<wxFileConfig> opened = OpenFile(path, error);
    if (!opened)
        return false;
    wxFileConfig& file = *opened;
    const wxLogNull quiet;
    const bool isEmpty = file.GetNumberOfGroups() == 0;

    for (const auto& [key, member] : kFlags)
        file.Write(key, this->*member);
    for (const auto& [key, member] : kTexts)
        file.Write(key, this->*member);
    for (const NumberSetting& setting : kNumbers)
        file.Write(setting.key, this->*setting.member);
    file.Write("/General/LayoutMode", static_cast<int>(layoutMode));
    file.Write("/General/Theme", static_cast<int>(theme));
    file.Write("/General/DefaultGameVersion", static_cast<int>(defaultGameVersion));
    if (windowX != -1 || windowY != -1) {
        file.Write("/Window/X", windowX);
        file.Write("/Window/Y", windowY);
    }

    file.DeleteGroup("/RecentFiles");
    for (std::size_t i = 0; i < recentFiles.size(); ++i)
        file.Write(wxString::Format("/RecentFiles/File%zu", i), recentFiles[i]);
    WriteColours(file, "/Colors.Light", lightColours);
    WriteColours(file, "/Colors.Dark", darkColours);
    if (isEmpty) { // Somebody has deleted the file.
        m_storedShortcuts.clear();
        m_storedWatchSets.clear();
    }
    WriteShortcuts(file, m_storedShortcuts, shortcuts);
    WriteWatchSets(file, MergeWatchSets(ReadWatchSets(file), m_storedWatchSets, watchSets));

    wxMemoryOutputStream stream;
    if (!file.Save(stream, wxConvUTF8)) {
        error = "They hold text that no file can store.";
        return false;
    }
    std::vector<std::uint8_t> data(stream.GetSize());
    stream.CopyTo(data.data(), data.size());
    if (!FileUtil::AtomicWrite(path, data, error))
        return false;
    m_storedShortcuts = shortcuts;
    m_storedWatchSets = watchSets;
    return true;
}

void Preferences::AddRecentFile(const wxString& path)
{
    std::erase(recentFiles, path);
    recentFiles.insert(recentFiles.begin(), path);
    if (recentFiles.size() > kMostRecentFiles)
        recentFiles.resize(kMostRecentFiles);
}
