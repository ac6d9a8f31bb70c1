#include "editor/VariablesPanel.h"

#include "editor/CaosEditorPanel.h"
#include "editor/EditorMenu.h"
#include "editor/ScriptEditors.h"
#include "editor/VariableDialogs.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/Gui.h"

#include <gtest/gtest.h>
#include <wx/htmllbox.h>
#include <wx/menu.h>
#include <wx/stc/stc.h>
#include <wx/textctrl.h>

namespace {

/// Fills in the fields of the dialog that is open.
void FillIn(const std::vector<wxString>& texts)
{
    auto text = texts.begin();
    for (wxWindow* window : wxTopLevelWindows.back()->GetChildren()) {
        if (auto* field = dynamic_cast<wxTextCtrl*>(window); field && text != texts.end())
            field->SetValue(*text++);
    }
}

/// The pane beside some editors, with the command table of Creatures 3.
class VariablesPanelTest : public testing::Test
{
protected:
    VariablesPanelTest()
    {
        app.syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax");
        app.panes.push_back(&panel);
        panel.SetSize(300, 400);
    }

    CaosEditorPanel& Open(const wxString& text)
    {
        CaosEditorPanel& editor = *CreateNewEditor(app, "script", true);
        editor.SetContent(text, false);
        panel.SetEditor(&editor);
        return editor;
    }

    /// The rows without their colours and sizes.
    std::string Rows() const
    {
        std::string rows;
        for (wxString row : list.GetStrings()) {
            for (std::size_t start; (start = row.find("<font")) != wxString::npos;)
                row.erase(start, row.find('>', start) + 1 - start);
            row.Replace("</font>", "");
            rows += row.utf8_string() + '\n';
        }
        return rows;
    }

    void Activate(int row)
    {
        wxCommandEvent event(wxEVT_LISTBOX_DCLICK, list.GetId());
        event.SetInt(row);
        list.ProcessWindowEvent(event);
    }

    EditorAppFrame app;
    VariablesPanel& panel = *new VariablesPanel(app.frame, app);
    wxSimpleHtmlListBox& list = dynamic_cast<wxSimpleHtmlListBox&>(*panel.GetChildren()[0]);
};

TEST_F(VariablesPanelTest, ShowsWhatTheScriptSaysAsText)
{
    Open("*#VAR ov20 <i>Mood</i> -|- a & b\nsetv ov20 1\nsetv game \"score\" 1");
    EXPECT_EQ(Rows(), "<b>Object variables</b>\nov20 - &lt;i&gt;Mood&lt;/i&gt;<br>a &amp; b\n"
                      "&nbsp;<br><b>Global variables</b>\nscore\n");
    panel.SetEditor(nullptr);
    EXPECT_EQ(Rows(), "");
}

TEST_F(VariablesPanelTest, FollowsTheTextAndKeepsTheSelection)
{
    CaosEditorPanel& editor = Open("setv ov20 1\nsetv ov21 1");
    list.SetSelection(2);
    editor.GetTextControl().InsertText(0, "setv ov10 1\n");
    ASSERT_TRUE(WaitUntil([this] { return list.GetCount() == 4; }));
    EXPECT_EQ(list.GetSelection(), 3);

    RemoveEditor(app, &editor);
    EXPECT_EQ(list.GetCount(), 0U);
}

TEST_F(VariablesPanelTest, LeadsToTheFirstUse)
{
    CaosEditorPanel& editor = Open("*#VAR ov20 a\n*#VAR ov21 b\nsetv ov21 1\nsetv ov21 2");
    Activate(2);
    EXPECT_EQ(editor.GetTextControl().GetCurrentLine(), 2);
    Activate(1);
    EXPECT_EQ(editor.GetTextControl().GetCurrentLine(), 0) << "a variable without a use leads to what is said about it";
    Activate(0);
    EXPECT_EQ(editor.GetTextControl().GetCurrentLine(), 0);
}

TEST_F(VariablesPanelTest, ANameIsOneStepForUndo)
{
    CaosEditorPanel& editor = Open("scrp 1 2 3 4\nsetv va00 1\nendm\nsetv ov20 1");
    const auto name = [&](const char* word, int line, const std::vector<wxString>& texts) {
        DialogAnswers answers({wxID_OK});
        answers.onDialog = [&] { FillIn(texts); };
        panel.EditIndexedVariable(word, line);
    };
    name("OV20", 3, {"", " "});
    EXPECT_FALSE(editor.IsModified());
    name("OV20", 3, {" Mood ", ""});
    name("VA00", 2, {"", "Counter"});
    EXPECT_TRUE(editor.GetText().StartsWith("*#VAR ov20 Mood -|- \n*#VAR scrp 1 2 3 4 va00 -|- Counter\nscrp"));
    EXPECT_NE(Rows().find("va00<br>Counter\n"), std::string::npos);
    name("ov20", 5, {"", ""});
    EXPECT_TRUE(editor.GetText().StartsWith("*#VAR scrp 1 2 3 4 va00 -|- Counter\nscrp"));
    for (int i = 0; i < 3; ++i)
        editor.GetTextControl().Undo();
    EXPECT_FALSE(editor.IsModified());
}

TEST_F(VariablesPanelTest, ChangesOnlyTheScriptThatTheUserWasAskedAbout)
{
    CaosEditorPanel& first = Open("* ov20: mood\nsetv ov20 1");
    CaosEditorPanel& second = Open("* ov20: mood\nsetv ov20 1");
    DialogAnswers answers({wxID_OK, wxID_OK});
    answers.onDialog = [&] {
        FillIn({"Mood"});
        panel.SetEditor(answers.texts.size() == 1 ? &first : &second);
    };
    panel.EditIndexedVariable("ov20", 1);
    panel.ImportLegacyComments();
    EXPECT_FALSE(first.IsModified());
    EXPECT_FALSE(second.IsModified());
}

TEST_F(VariablesPanelTest, ConvertsHandwrittenDescriptionsInOneStep)
{
    CaosEditorPanel& editor = Open("* ov20: Mood\n* by me\nsetv ov20 1\n* ov21 = Age");
    EXPECT_TRUE(panel.HasLegacyComments());
    DialogAnswers answers({wxID_OK, wxID_OK});
    panel.ImportLegacyComments();
    EXPECT_EQ(editor.GetText(), "*#VAR ov20 -|- Mood\n*#VAR ov21 -|- Age\n* by me\nsetv ov20 1\n");
    EXPECT_FALSE(panel.HasLegacyComments());
    panel.ImportLegacyComments();
    EXPECT_EQ(answers.texts.back(),
              "Convert Comments: No \"* ov00: ...\" variable comments were found in this script.");
    editor.GetTextControl().Undo();
    EXPECT_FALSE(editor.IsModified());
}

TEST_F(VariablesPanelTest, TheEditorsMenuNamesVariables)
{
    CaosEditorPanel& editor = Open("setv ov20 1");
    Open("");
    const std::unique_ptr<wxMenu> menu = editor.Menu().Build(6);
    const int item = menu->FindItem("Edit Name and Description for OV20...");
    ASSERT_NE(item, wxNOT_FOUND);
    DialogAnswers answers({wxID_OK});
    answers.onDialog = [] { FillIn({"Mood"}); };
    wxCommandEvent event(wxEVT_MENU, item);
    menu->ProcessEvent(event);
    HandlePendingEvents();
    EXPECT_EQ(editor.GetText(), "*#VAR ov20 Mood -|- \nsetv ov20 1");
}

} // namespace
