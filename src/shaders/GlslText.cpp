#include "shaders/GlslText.h"

#include "core/ThemeColors.h"
#include "toolkit/StyledText.h"
#include "toolkit/ToolkitColour.h"

#include <wx/stc/stc.h>

namespace {

constexpr int kFontSize = 10;
constexpr int kTabWidth = 4;

constexpr char kKeywords[] =
    "void bool int uint float double vec2 vec3 vec4 ivec2 ivec3 ivec4 uvec2 uvec3 uvec4 bvec2 bvec3 bvec4 mat2 mat3 "
    "mat4 mat2x2 mat3x3 mat4x4 sampler2D sampler3D samplerCube const uniform varying attribute in out inout flat "
    "layout "
    "if else for while do switch case default break continue return discard true false struct precision highp mediump "
    "lowp";
constexpr char kFunctions[] =
    "abs sign floor ceil fract mod min max clamp mix step smoothstep sqrt inversesqrt pow exp log exp2 log2 sin cos "
    "tan "
    "asin acos atan radians degrees length distance dot cross normalize reflect refract texture textureLod texelFetch "
    "dFdx dFdy shade spriteUV sampleSprite shaderTime param texelSize worldPos gl_FragCoord gl_Position";

struct StyleColour
{
    int style;
    Colour ThemeColors::*colour;
};

/// What isn't here has the colour of other text.
constexpr StyleColour kStyles[] = {
    {wxSTC_C_COMMENT, &ThemeColors::syntaxComment},     {wxSTC_C_COMMENTLINE, &ThemeColors::syntaxComment},
    {wxSTC_C_COMMENTDOC, &ThemeColors::syntaxComment},  {wxSTC_C_NUMBER, &ThemeColors::syntaxNumber},
    {wxSTC_C_WORD, &ThemeColors::syntaxKeyword},        {wxSTC_C_WORD2, &ThemeColors::syntaxCommand},
    {wxSTC_C_STRING, &ThemeColors::syntaxString},       {wxSTC_C_CHARACTER, &ThemeColors::syntaxString},
    {wxSTC_C_PREPROCESSOR, &ThemeColors::syntaxPrefix},
};

} // namespace

void GlslText::SetUpPlain(wxStyledTextCtrl& control, const ThemeColors& colours)
{
    StyledText::SetUp(control, colours);
    const wxFont font(wxFontInfo(kFontSize).Family(wxFONTFAMILY_TELETYPE));
    // The largest font of all styles gives the lines their height, whether it is used or not.
    for (int style = 0; style <= wxSTC_STYLE_MAX; ++style)
        control.StyleSetFont(style, font);
    control.SetTabWidth(kTabWidth);
    control.SetIndent(kTabWidth);
    control.SetUseTabs(false);
    control.SetMarginWidth(1, 0);
}

void GlslText::SetUp(wxStyledTextCtrl& control, const ThemeColors& colours)
{
    SetUpPlain(control, colours);
    StyledText::FitLineNumbers(control);
    control.SetLexer(wxSTC_LEX_CPP);
    // Scintilla would take what depends on a macro of the compiler for dead code.
    control.SetProperty("lexer.cpp.track.preprocessor", "0");
    control.SetKeyWords(0, kKeywords);
    control.SetKeyWords(1, kFunctions);
    for (const auto& [style, colour] : kStyles) {
        if ((colours.*colour).IsSet())
            control.StyleSetForeground(style, ToToolkitColour(colours.*colour));
    }
}
