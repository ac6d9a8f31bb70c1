/*
 * Checks the remove section that WriteRemovalScript derives from what a file installs: enum loops
 * that kill agents by classifier, then scrx lines for event scripts. The writer returns a span and
 * its new text, or no value when there is nothing to remove. Generate splices that text into the
 * file to show where it lands, while Removal flattens it to one line to show what it does. The
 * last test runs the generation in an editor and undoes it.
 */
#include "controller/RemovalScript.h"

#include "caos/CAOSSyntax.h"
#include "editor/ScriptEditors.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"

#include <wx/stc/stc.h>

namespace {

CAOSSyntax LoadTable(const char* game)
{
    CAOSSyntax syntax;
    EXPECT_TRUE(syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data" / game / "caos.syntax"));
    return syntax;
}

/// The file with its remove script.
std::string Generate(const std::string& file, const CAOSSyntax& syntax)
{
    const std::optional<TextReplacement> removal = WriteRemovalScript(file, syntax, 2);
    if (!removal)
        return "nothing";
    return std::string(file).replace(removal->start, removal->end - removal->start, removal->text);
}

/// What the remove script of a file does, in one line.
std::string Removal(const std::string& file, const CAOSSyntax& syntax)
{
    const std::optional<TextReplacement> removal = WriteRemovalScript(file, syntax, 0);
    if (!removal)
        return "nothing";
    // The text may open with line breaks that set it off from the file, so the search finds rscr
    // before skipping its four letters.
    std::string text = removal->text.substr(removal->text.find("rscr") + 4);
    std::ranges::replace(text, '\n', ' ');
    return text;
}

TEST(RemovalScript, TakesOutWhatTheFileInstalls)
{
    // Classifiers come out once each and in numeric order, so 2 3 9 precedes 2 15 9, which two
    // scripts share. A classifier must be written out in full: va00 gives nothing, and neither
    // does 4294967297, which would wrap to 1 in 32 bits. Comments, strings and the remove section
    // itself don't count as installing.
    const CAOSSyntax syntax = LoadTable("c3");
    struct
    {
        const char* file;
        const char* removal;
    } constexpr kCases[] = {
        {"scrp 2 15 9 2 endm scrp 2 15 9 1 endm scrp 2 3 9 1 endm",
         " enum 2 3 9 kill targ next enum 2 15 9 kill targ next scrx 2 3 9 1 scrx 2 15 9 1 scrx 2 15 9 2 "},
        {"NEW: Simp 2 15 1000 \"a\" 1 0 0", " enum 2 15 1000 kill targ next "},
        {"iscr\nnew: comp\n2 * family\n15 1000 \"a\" 1 0 0", " enum 2 15 1000 kill targ next "},
        {"new: simp 2 15 va00 \"a\" 1 0 0", "nothing"},
        {"new: simp 2 15 4294967297 \"a\" 1 0 0", "nothing"},
        {"* new: simp 2 15 1000\nouts \"new: simp 2 15 1000\"", "nothing"},
        {"rscr new: simp 2 15 1000 \"a\" 1 0 0", "nothing"},
        {"new: simp 2 15", "nothing"},
        {"", "nothing"},
    };
    for (const auto& [file, removal] : kCases)
        EXPECT_EQ(Removal(file, syntax), removal) << file;
    // Here the classifier comes from setv cls2; the doif merely compares one, so it adds no second
    // loop.
    EXPECT_EQ(Removal("new: simp toys 2 0 1000 0 setv cls2 2 13 7 doif cls2 2 13 eq 8", LoadTable("c2")),
              " enum 2 13 7 kill targ next ");
}

TEST(RemovalScript, NeverEndsMoreThanTheFileMade)
{
    // A zero in enum matches any value, so a loop over 2 3 0 would kill agents the file didn't
    // make. Such scripts get their scrx line and no loop.
    const CAOSSyntax syntax = LoadTable("c3");
    // Scripts for whole families, and for creatures.
    for (const char* key : {"4 0 0 9", "4 1 1 9", "2 0 0 9", "2 3 0 9", "0 3 4 9", "0 0 0 9", "-1 2 3 9"})
        EXPECT_EQ(Removal(std::string("scrp ") + key + " endm", syntax), std::string(" scrx ") + key + " ");
    // Words that take a classifier to look for agents that were there before.
    for (const char* script :
         {"rtar 2 15 1000", "setv va00 totl 4 1 1", "star 2 15 1000", "enum 2 15 1000 next", "setv va00 cati 2 15 1000",
          "scrx 2 15 1000 9", "new: simp 2 15 0 \"a\" 1 0 0", "new: simp 4 1 1 \"a\" 1 0 0"})
        EXPECT_EQ(Removal(script, syntax), "nothing") << script;
}

TEST(RemovalScript, ReplacesTheOldOneAndNothingElse)
{
    const CAOSSyntax syntax;
    const std::string script = "scrp 2 15 9 1\nendm\n";
    const std::string removal = "rscr\nenum 2 15 9\n  kill targ\nnext\nscrx 2 15 9 1";
    // Appended text is set off by one blank line, reusing one that is already there. An old
    // section is replaced in place up to the next endm or section word, keeping its indentation
    // and any comment that introduces the following script. An unclosed quote ends with its line,
    // so it can't hide the endm below.
    const std::pair<std::string, std::string> cases[] = {
        {script, script + "\n" + removal + "\n"},
        {script + "\n", script + "\n" + removal + "\n"},
        {"scrp 2 15 9 1 endm", "scrp 2 15 9 1 endm\n\n" + removal + "\n"},
        {"scrp 2 15 9 1\r\nendm\r\n\r\n", "scrp 2 15 9 1\r\nendm\r\n\r\n" + removal + "\n"},
        {"* rscr\n" + script + "RSCR\nscrx 1 2 3 4\n", "* rscr\n" + script + removal + "\n"},
        {"  rscr\nscrx 1 2 3 4\nendm\nouts \"go\"\n" + script, "  " + removal + "\nendm\nouts \"go\"\n" + script},
        {"rscr\nscrx 1 2 3 4\n\n* The bell\n" + script, removal + "\n\n* The bell\n" + script},
        {"rscr\niscr\nouts \"go\"\n" + script, removal + "\niscr\nouts \"go\"\n" + script},
        {script + "rscr\nouts \"a\nendm\nouts \"go\"\n", script + removal + "\nendm\nouts \"go\"\n"},
        {"rscr", "nothing"},
    };
    for (const auto& [file, expected] : cases) {
        const std::string result = Generate(file, syntax);
        EXPECT_EQ(result, expected) << file;
        // A second run must find its own section and rewrite it unchanged, rather than add
        // another.
        EXPECT_EQ(Generate(result, syntax), result);
    }
}

TEST(RemovalScript, IsOneStepToUndo)
{
    EditorAppFrame app;
    CaosEditorPanel& editor = *CreateNewEditor(app, "bell", true);
    {
        const DialogAnswers answers({wxID_OK});
        OnToolsGenerateRemoval(app);
        EXPECT_TRUE(answers.texts[0].EndsWith("Nothing to remove."));
    }
    // The é takes two bytes in UTF-8 but is one character, so mixing byte and character offsets
    // would shift the replacement by one.
    const wxString script = wxString::FromUTF8("* Caf\u00e9\nscrp 2 15 9 1\nendm\nrscr\nscrx 1 2 3 4\n");
    editor.SetContent(script, false);
    OnToolsGenerateRemoval(app);
    EXPECT_TRUE(editor.GetText().EndsWith("endm\nrscr\nenum 2 15 9\n    kill targ\nnext\nscrx 2 15 9 1\n"));
    // A single undo has to bring back the old section, so removal and insertion must form one
    // action.
    editor.GetTextControl().Undo();
    EXPECT_EQ(editor.GetText(), script);
}

} // namespace
