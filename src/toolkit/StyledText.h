#pragma once

#include <string>
#include <string_view>

class wxString;
class wxStyledTextCtrl;
struct ThemeColors;

/// What every styled text control of the program shares. Texts are UTF-8 bytes, and their offsets are the control's
/// positions. The control's own text functions stop at a NUL byte; these don't.
namespace StyledText {

std::string GetBytes(const wxStyledTextCtrl& control);
std::string GetBytes(const wxStyledTextCtrl& control, int start, int end);
/// A line (from 0) without its end.
std::string GetLine(const wxStyledTextCtrl& control, int line);
std::string GetSelection(const wxStyledTextCtrl& control);
/// The selected text; everything when nothing is selected.
std::string GetSelectionOrAll(const wxStyledTextCtrl& control);

/// Replaces the whole text, in one step for undo. Whoever follows changes hears of one, without the text in it: a long
/// one would take long to send along.
void SetBytes(wxStyledTextCtrl& control, std::string_view bytes);
/// Replaces a stretch of the text, in one step for undo. The caret stays where the text around it goes.
void ReplaceBytes(wxStyledTextCtrl& control, int start, int end, std::string_view bytes);

/// Selects a stretch of the text and brings its end into view, even out of folded lines, with some lines around it.
void Select(wxStyledTextCtrl& control, int start, int end);

/// Opens a list of words for the one at the caret, of which some bytes are typed already. It stays on the screen and
/// doesn't cover the line.
void ShowCompletions(wxStyledTextCtrl& control, int typed, const wxString& words);

/// Sets the user's font, the theme's colours, tabs and line numbers; all styles then look alike. The control gets the
/// usual editing keys and leaves all others to the menus.
void SetUp(wxStyledTextCtrl& control, const ThemeColors& colours);

/// Makes room for the number of the last line.
void FitLineNumbers(wxStyledTextCtrl& control);

} // namespace StyledText
