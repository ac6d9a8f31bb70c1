#include "core/ThemeColors.h"

#include <utility>

namespace {

constexpr ColorEntry kEntries[] = {
    {"editorBackground", "Background", "Editor", &ThemeColors::editorBackground},
    {"editorForeground", "Text", "Editor", &ThemeColors::editorForeground},
    {"editorCaret", "Caret", "Editor", &ThemeColors::editorCaret},
    {"editorSelectionBg", "Selection Background", "Editor", &ThemeColors::editorSelectionBg},
    {"editorLineNumberFg", "Line Number Text", "Editor", &ThemeColors::editorLineNumberFg},
    {"editorLineNumberBg", "Line Number Background", "Editor", &ThemeColors::editorLineNumberBg},
    {"editorFlashLine", "Flash Line", "Editor", &ThemeColors::editorFlashLine},
    {"editorTickBoundary", "Tick Boundary", "Editor", &ThemeColors::editorTickBoundary},
    {"syntaxCommand", "Commands", "Syntax Highlighting", &ThemeColors::syntaxCommand},
    {"syntaxFlow", "Flow Control", "Syntax Highlighting", &ThemeColors::syntaxFlow},
    {"syntaxKeyword", "Keywords", "Syntax Highlighting", &ThemeColors::syntaxKeyword},
    {"syntaxPrefix", "Prefix", "Syntax Highlighting", &ThemeColors::syntaxPrefix},
    {"syntaxNumber", "Numbers", "Syntax Highlighting", &ThemeColors::syntaxNumber},
    {"syntaxString", "Strings", "Syntax Highlighting", &ThemeColors::syntaxString},
    {"syntaxComment", "Comments", "Syntax Highlighting", &ThemeColors::syntaxComment},
    {"syntaxUnknown", "Unknown Tokens", "Syntax Highlighting", &ThemeColors::syntaxUnknown},
    {"syntaxC2P", "CAOS2PRAY Directives", "Syntax Highlighting", &ThemeColors::syntaxC2P},
    {"errorIndicator", "Error Indicator", "Indicators", &ThemeColors::errorIndicator},
    {"wordHighlight", "Word Highlight", "Indicators", &ThemeColors::wordHighlight},
    {"blockMatchHighlight", "Block Match Highlight", "Indicators", &ThemeColors::blockMatchHighlight},
    {"commandLineBackground", "Background", "Command Line", &ThemeColors::commandLineBackground},
    {"commandLineResult", "Output", "Command Line", &ThemeColors::commandLineResult},
    {"commandLineInput", "Echoed Input", "Command Line", &ThemeColors::commandLineInput},
    {"commandLineExpansion", "Expansions", "Command Line", &ThemeColors::commandLineExpansion},
    {"commandLineError", "Errors", "Command Line", &ThemeColors::commandLineError},
    {"commandLineInfo", "Notices", "Command Line", &ThemeColors::commandLineInfo},
    {"commandLineBuiltin", "Built-in Commands", "Command Line", &ThemeColors::commandLineBuiltin},
    {"commandLineSnippet", "Snippets", "Command Line", &ThemeColors::commandLineSnippet},
    {"commandLineSubstitution", "Substitutions", "Command Line", &ThemeColors::commandLineSubstitution},
    {"commandLineArgument", "Snippet Arguments", "Command Line", &ThemeColors::commandLineArgument},
    {"diffAddedBg", "Added Background", "Diff Viewer", &ThemeColors::diffAddedBg},
    {"diffDeletedBg", "Deleted Background", "Diff Viewer", &ThemeColors::diffDeletedBg},
    {"diffModifiedBg", "Modified Background", "Diff Viewer", &ThemeColors::diffModifiedBg},
    {"diffPaddingBg", "Padding Background", "Diff Viewer", &ThemeColors::diffPaddingBg},
    {"diffInlineAdded", "Inline Added", "Diff Viewer", &ThemeColors::diffInlineAdded},
    {"diffInlineDeleted", "Inline Deleted", "Diff Viewer", &ThemeColors::diffInlineDeleted},
};

/// A colour as the two built-in themes have it.
struct PaletteEntry
{
    Colour ThemeColors::*member;
    Colour dark;
    Colour light;
};

/// The light theme leaves the colours of panels and controls unset: on a light desktop they look right by themselves.
constexpr PaletteEntry kPalette[] = {
    {&ThemeColors::editorBackground, {30, 30, 30}, {255, 255, 255}},
    {&ThemeColors::editorForeground, {212, 212, 212}, {0, 0, 0}},
    {&ThemeColors::editorCaret, {255, 255, 255}, {0, 0, 0}},
    {&ThemeColors::editorSelectionBg, {38, 79, 120}, {200, 200, 255}},
    {&ThemeColors::editorLineNumberFg, {133, 133, 133}, {43, 145, 175}},
    {&ThemeColors::editorLineNumberBg, {30, 30, 30}, {255, 255, 255}},
    {&ThemeColors::editorFlashLine, {80, 80, 40}, {255, 255, 180}},
    {&ThemeColors::editorTickBoundary, {60, 90, 140}, {140, 170, 210}},
    {&ThemeColors::syntaxCommand, {86, 156, 214}, {0, 0, 255}},
    {&ThemeColors::syntaxFlow, {197, 134, 192}, {200, 0, 200}},
    {&ThemeColors::syntaxKeyword, {197, 134, 192}, {200, 0, 200}},
    {&ThemeColors::syntaxPrefix, {86, 156, 214}, {0, 0, 255}},
    {&ThemeColors::syntaxNumber, {181, 206, 168}, {128, 64, 64}},
    {&ThemeColors::syntaxString, {206, 145, 120}, {128, 64, 64}},
    {&ThemeColors::syntaxComment, {106, 153, 85}, {0, 128, 0}},
    {&ThemeColors::syntaxUnknown, {244, 71, 71}, {255, 0, 0}},
    {&ThemeColors::syntaxC2P, {78, 201, 176}, {0, 128, 128}},
    {&ThemeColors::errorIndicator, {255, 80, 80}, {255, 0, 0}},
    {&ThemeColors::wordHighlight, {120, 120, 40}, {180, 180, 0}},
    {&ThemeColors::blockMatchHighlight, {50, 80, 120}, {180, 215, 255}},
    {&ThemeColors::commandLineBackground, {30, 30, 30}, {}},
    {&ThemeColors::commandLineResult, {212, 212, 212}, {}},
    {&ThemeColors::commandLineInput, {86, 156, 214}, {0, 0, 255}},
    {&ThemeColors::commandLineExpansion, {106, 153, 85}, {0, 128, 0}},
    {&ThemeColors::commandLineError, {255, 80, 80}, {255, 0, 0}},
    {&ThemeColors::commandLineInfo, {197, 134, 192}, {200, 0, 200}},
    {&ThemeColors::commandLineBuiltin, {220, 220, 170}, {150, 110, 0}},
    {&ThemeColors::commandLineSnippet, {78, 201, 176}, {0, 128, 128}},
    {&ThemeColors::commandLineSubstitution, {255, 170, 60}, {215, 95, 0}},
    {&ThemeColors::commandLineArgument, {140, 140, 140}, {128, 128, 128}},
    {&ThemeColors::hoverBackground, {45, 45, 45}, {242, 242, 242}},
    {&ThemeColors::hoverText, {212, 212, 212}, {30, 30, 30}},
    {&ThemeColors::hoverAccent, {220, 180, 50}, {160, 120, 0}},
    {&ThemeColors::controlBackground, {37, 37, 38}, {}},
    {&ThemeColors::controlText, {204, 204, 204}, {}},
    {&ThemeColors::panelBackground, {30, 30, 30}, {}},
    {&ThemeColors::panelText, {212, 212, 212}, {}},
    {&ThemeColors::diffAddedBg, {0, 60, 30}, {220, 255, 220}},
    {&ThemeColors::diffDeletedBg, {70, 0, 10}, {255, 220, 220}},
    {&ThemeColors::diffModifiedBg, {0, 40, 70}, {220, 235, 255}},
    {&ThemeColors::diffPaddingBg, {40, 40, 40}, {235, 235, 235}},
    {&ThemeColors::diffInlineAdded, {80, 200, 120}, {0, 160, 80}},
    {&ThemeColors::diffInlineDeleted, {220, 80, 80}, {200, 0, 0}},
};

std::function<SystemAppearance()> g_systemAppearance;

SystemAppearance GetSystemAppearance()
{
    return g_systemAppearance ? g_systemAppearance() : SystemAppearance();
}

} // namespace

ThemeColors ThemeColors::Get()
{
    const Preferences& preferences = Preferences::Current();
    ThemeColors colors = ForTheme(preferences.theme);
    colors.ApplyOverrides(IsDark(preferences.theme) ? preferences.darkColours : preferences.lightColours);
    return colors;
}

bool ThemeColors::IsDark(AppTheme theme)
{
    return theme == AppTheme::Dark || (theme == AppTheme::System && GetSystemAppearance().dark);
}

ThemeColors ThemeColors::ForTheme(AppTheme theme)
{
    const bool isDark = IsDark(theme);
    ThemeColors colors;
    for (const PaletteEntry& entry : kPalette)
        colors.*entry.member = isDark ? entry.dark : entry.light;
    if (!isDark) {
        const SystemAppearance appearance = GetSystemAppearance();
        colors.commandLineBackground = appearance.window;
        colors.commandLineResult = appearance.windowText;
    }
    return colors;
}

std::span<const ColorEntry> ThemeColors::GetColorEntries()
{
    return kEntries;
}

void ThemeColors::SetSystemAppearance(std::function<SystemAppearance()> source)
{
    g_systemAppearance = std::move(source);
}

void ThemeColors::ApplyOverrides(const std::map<wxString, Colour>& overrides)
{
    for (const ColorEntry& entry : kEntries) {
        const auto found = overrides.find(entry.key);
        if (found != overrides.end() && found->second.IsSet())
            this->*entry.member = found->second;
    }
}

std::map<wxString, Colour> ThemeColors::WithoutRepetitions(std::map<wxString, Colour> overrides) const
{
    for (const ColorEntry& entry : kEntries) {
        const auto found = overrides.find(entry.key);
        if (found != overrides.end() && found->second == this->*entry.member)
            overrides.erase(found);
    }
    return overrides;
}
