#pragma once

class wxStyledTextCtrl;
struct ThemeColors;

/// How the shader editor shows its texts.
namespace GlslText {

/// Sets up a text that is no code: font, colours and tabs.
void SetUpPlain(wxStyledTextCtrl& control, const ThemeColors& colours);

/// Sets up a text whose words are coloured as GLSL.
void SetUp(wxStyledTextCtrl& control, const ThemeColors& colours);

} // namespace GlslText
