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

std::function<SystemAppearance()> g_systemAppearance;

SystemAppearance GetSystemAppearance()
{
    return g_systemAppearance ? g_systemAppearance() : SystemAppearance();
}

bool IsDark(AppTheme theme)
{
    return theme == AppTheme::Dark || (theme == AppTheme::System && GetSystemAppearance().dark);
}

ThemeColors Dark()
{
    ThemeColors colors;
    colors.editorBackground = {30, 30, 30};
    colors.editorForeground = {212, 212, 212};
    colors.editorCaret = {255, 255, 255};
    colors.editorSelectionBg = {38, 79, 120};
    colors.editorLineNumberFg = {133, 133, 133};
    colors.editorLineNumberBg = {30, 30, 30};
    colors.editorFlashLine = {80, 80, 40};
    colors.editorTickBoundary = {60, 90, 140};
    colors.syntaxCommand = {86, 156, 214};
    colors.syntaxFlow = {197, 134, 192};
    colors.syntaxKeyword = {197, 134, 192};
    colors.syntaxPrefix = {86, 156, 214};
    colors.syntaxNumber = {181, 206, 168};
    colors.syntaxString = {206, 145, 120};
    colors.syntaxComment = {106, 153, 85};
    colors.syntaxUnknown = {244, 71, 71};
    colors.syntaxC2P = {78, 201, 176};
    colors.errorIndicator = {255, 80, 80};
    colors.wordHighlight = {120, 120, 40};
    colors.blockMatchHighlight = {50, 80, 120};
    colors.commandLineBackground = {30, 30, 30};
    colors.commandLineResult = {212, 212, 212};
    colors.commandLineInput = {86, 156, 214};
    colors.commandLineExpansion = {106, 153, 85};
    colors.commandLineError = {255, 80, 80};
    colors.commandLineInfo = {197, 134, 192};
    colors.commandLineBuiltin = {220, 220, 170};
    colors.commandLineSnippet = {78, 201, 176};
    colors.commandLineSubstitution = {255, 170, 60};
    colors.commandLineArgument = {140, 140, 140};
    colors.hoverBackground = {45, 45, 45};
    colors.hoverText = {212, 212, 212};
    colors.hoverAccent = {220, 180, 50};
    colors.controlBackground = {37, 37, 38};
    colors.controlText = {204, 204, 204};
    colors.panelBackground = {30, 30, 30};
    colors.panelText = {212, 212, 212};
    colors.diffAddedBg = {0, 60, 30};
    colors.diffDeletedBg = {70, 0, 10};
    colors.diffModifiedBg = {0, 40, 70};
    colors.diffPaddingBg = {40, 40, 40};
    colors.diffInlineAdded = {80, 200, 120};
    colors.diffInlineDeleted = {220, 80, 80};
    return colors;
}

/// Leaves the colours of panels and controls unset: on a light desktop they look right by themselves.
ThemeColors Light(const SystemAppearance& appearance)
{
    ThemeColors colors;
    colors.editorBackground = {255, 255, 255};
    colors.editorForeground = {0, 0, 0};
    colors.editorCaret = {0, 0, 0};
    colors.editorSelectionBg = {200, 200, 255};
    colors.editorLineNumberFg = {43, 145, 175};
    colors.editorLineNumberBg = {255, 255, 255};
    colors.editorFlashLine = {255, 255, 180};
    colors.editorTickBoundary = {140, 170, 210};
    colors.syntaxCommand = {0, 0, 255};
    colors.syntaxFlow = {200, 0, 200};
    colors.syntaxKeyword = {200, 0, 200};
    colors.syntaxPrefix = {0, 0, 255};
    colors.syntaxNumber = {128, 64, 64};
    colors.syntaxString = {128, 64, 64};
    colors.syntaxComment = {0, 128, 0};
    colors.syntaxUnknown = {255, 0, 0};
    colors.syntaxC2P = {0, 128, 128};
    colors.errorIndicator = {255, 0, 0};
    colors.wordHighlight = {180, 180, 0};
    colors.blockMatchHighlight = {180, 215, 255};
    colors.commandLineBackground = appearance.window;
    colors.commandLineResult = appearance.windowText;
    colors.commandLineInput = {0, 0, 255};
    colors.commandLineExpansion = {0, 128, 0};
    colors.commandLineError = {255, 0, 0};
    colors.commandLineInfo = {200, 0, 200};
    colors.commandLineBuiltin = {150, 110, 0};
    colors.commandLineSnippet = {0, 128, 128};
    colors.commandLineSubstitution = {215, 95, 0};
    colors.commandLineArgument = {128, 128, 128};
    colors.hoverBackground = {242, 242, 242};
    colors.hoverText = {30, 30, 30};
    colors.hoverAccent = {160, 120, 0};
    colors.diffAddedBg = {220, 255, 220};
    colors.diffDeletedBg = {255, 220, 220};
    colors.diffModifiedBg = {220, 235, 255};
    colors.diffPaddingBg = {235, 235, 235};
    colors.diffInlineAdded = {0, 160, 80};
    colors.diffInlineDeleted = {200, 0, 0};
    return colors;
}

} // namespace

ThemeColors ThemeColors::Get()
{
    const Preferences& preferences = Preferences::Current();
    ThemeColors colors = ForTheme(preferences.theme);
    colors.ApplyOverrides(IsDark(preferences.theme) ? preferences.darkColours : preferences.lightColours);
    return colors;
}

ThemeColors ThemeColors::ForTheme(AppTheme theme)
{
    return IsDark(theme) ? Dark() : Light(GetSystemAppearance());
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
