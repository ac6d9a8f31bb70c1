#pragma once

#include "core/Colour.h"
#include "core/Preferences.h"

#include <functional>
#include <map>
#include <span>

/// What the desktop says about its looks.
struct SystemAppearance
{
    bool dark = false;
    Colour window{255, 255, 255};
    Colour windowText{0, 0, 0};
};

struct ColorEntry;

/// The colours of one theme. A colour may be unset: a control then keeps the platform's own.
struct ThemeColors
{
    Colour editorBackground;
    Colour editorForeground;
    Colour editorCaret;
    Colour editorSelectionBg;
    Colour editorLineNumberFg;
    Colour editorLineNumberBg;
    Colour editorFlashLine;
    Colour editorTickBoundary;
    Colour syntaxCommand;
    Colour syntaxFlow;
    Colour syntaxKeyword;
    Colour syntaxPrefix;
    Colour syntaxNumber;
    Colour syntaxString;
    Colour syntaxComment;
    Colour syntaxUnknown;
    Colour syntaxC2P;
    Colour errorIndicator;
    Colour wordHighlight;
    Colour blockMatchHighlight;
    Colour commandLineBackground;
    Colour commandLineResult;
    Colour commandLineInput;
    Colour commandLineExpansion;
    Colour commandLineError;
    Colour commandLineInfo;
    Colour commandLineBuiltin;
    Colour commandLineSnippet;
    Colour commandLineSubstitution;
    Colour commandLineArgument;

    Colour hoverBackground;
    Colour hoverText;
    Colour hoverAccent;
    Colour controlBackground; ///< Dialogs and tool windows, around their lists and fields
    Colour controlText;
    Colour panelBackground; ///< Panes, and the lists, trees and input fields of dialogs and tool windows
    Colour panelText;

    Colour diffAddedBg;
    Colour diffDeletedBg;
    Colour diffModifiedBg;
    Colour diffPaddingBg;
    Colour diffInlineAdded;
    Colour diffInlineDeleted;

    /// The theme in force, with the user's own colours. Ask again when the theme changes.
    static ThemeColors Get();

    /// Whether a theme is the dark one, or follows a desktop that is dark.
    static bool IsDark(AppTheme theme);

    /// The built-in colours of a theme.
    static ThemeColors ForTheme(AppTheme theme);

    /// The colours that the user may change, in the order in which they are offered.
    static std::span<const ColorEntry> GetColorEntries();

    /// Where to learn about the desktop's looks. Without it the desktop counts as light.
    static void SetSystemAppearance(std::function<SystemAppearance()> source);

    /// Replaces the colours whose keys are in the map. Unknown keys and unset colours change nothing.
    void ApplyOverrides(const std::map<wxString, Colour>& overrides);

    /// The overrides without those that replace a colour with itself.
    std::map<wxString, Colour> WithoutRepetitions(std::map<wxString, Colour> overrides) const;
};

/// One colour that the user may change.
struct ColorEntry
{
    const char* key; ///< Its name in the settings file
    const char* label;
    const char* group;
    Colour ThemeColors::*member;
};
