#include "tools/Calculators.h"

#include "support/Controls.h"
#include "support/EditorAppFrame.h"
#include "support/NamedControl.h"
#include "tools/AnimStringDialog.h"
#include "tools/BitfieldCalculatorDialog.h"
#include "ui/CommandIds.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/button.h>
#include <wx/checkbox.h>
#include <wx/choice.h>
#include <wx/clipbrd.h>
#include <wx/spinctrl.h>
#include <wx/stattext.h>
#include <wx/stc/stc.h>
#include <wx/textctrl.h>

using testing::ElementsAre;

namespace {

template<typename Control>
void Send(Control& control, const wxEventTypeTag<wxCommandEvent>& type)
{
    wxCommandEvent event(type, control.GetId());
    event.SetEventObject(&control);
    control.HandleWindowEvent(event);
}

class CalculatorsTest : public testing::Test
{
protected:
    CalculatorsTest() { LoadGame(GameVersion::Creatures3); }
    ~CalculatorsTest() override
    {
        for (CaosEditorPanel* editor : GetEditors(app))
            editor->SetModified(false);
    }

    void LoadGame(GameVersion game)
    {
        app.game = game;
        app.valueDecodeInfo.Load(game, [](const std::string&) { return std::filesystem::path(); });
    }

    template<typename Dialog>
    Dialog& Open(int command)
    {
        app.GetCommands().Run(command);
        return *FindAll<Dialog>(*app.frame).at(0);
    }
    BitfieldCalculatorDialog& OpenBits() { return Open<BitfieldCalculatorDialog>(ID_ToolsBitfield); }
    AnimStringDialog& OpenAnimation() { return Open<AnimStringDialog>(ID_ToolsAnimation); }

    void ChangeGame(ToolDialog& dialog, GameVersion game)
    {
        LoadGame(game);
        dialog.OnGameChanged();
    }

    static wxCheckBox& Box(wxWindow& dialog, const std::string& name)
    {
        for (wxCheckBox* box : FindAll<wxCheckBox>(dialog))
            if (box->GetLabel().EndsWith(name))
                return *box;
        throw std::runtime_error("No such bit: " + name);
    }
    static void Tick(wxWindow& dialog, const std::string& name, bool on = true)
    {
        Box(dialog, name).SetValue(on);
        Send(Box(dialog, name), wxEVT_CHECKBOX);
    }
    static std::vector<std::string> Ticked(wxWindow& dialog)
    {
        std::vector<std::string> ticked;
        for (const wxCheckBox* box : FindAll<wxCheckBox>(dialog))
            if (box->GetValue())
                ticked.push_back(box->GetLabel().utf8_string());
        return ticked;
    }
    static void Choose(wxWindow& dialog, const std::string& choice, int row)
    {
        auto& control = GetNamed<wxChoice>(dialog, choice);
        control.SetSelection(row);
        Send(control, wxEVT_CHOICE);
    }
    static wxTextCtrl& Value(wxWindow& dialog) { return GetNamed<wxTextCtrl>(dialog, "Value:"); }
    static wxButton& Button(wxWindow& dialog, const std::string& name) { return GetNamed<wxButton>(dialog, name); }

    /// What "Copy" gives; nothing when there is nothing to copy.
    static std::string Copy(wxWindow& dialog)
    {
        if (!Button(dialog, "Copy").IsEnabled())
            return {};
        Send(Button(dialog, "Copy"), wxEVT_BUTTON);
        wxTextDataObject text;
        wxClipboardLocker clipboard;
        wxTheClipboard->GetData(text);
        return text.GetText().utf8_string();
    }

    EditorAppFrame app;
    Calculators calculators{app};
};

TEST_F(CalculatorsTest, TurnsBitsIntoANumberAndBack)
{
    wxWindow& dialog = OpenBits();
    Tick(dialog, "Carryable");
    Tick(dialog, "Mouseable");
    EXPECT_EQ(Value(dialog).GetValue(), "3");
    EXPECT_EQ(Copy(dialog), "3");

    Value(dialog).SetValue("8193");
    EXPECT_THAT(Ticked(dialog), ElementsAre("1  Carryable", "8192  Click Through"));
    Tick(dialog, "Carryable", false);
    EXPECT_EQ(Copy(dialog), "8192");
}

TEST_F(CalculatorsTest, AScriptGetsNoValueThatIsNoNumber)
{
    wxWindow& dialog = OpenBits();
    const std::pair<const char*, const char*> values[] = {
        {" 16\n", "16"},      {"-1", "-1"}, {"65536", "65536"}, {"", ""},           {"12abc", ""},
        {"3\nkill targ", ""}, {"0x10", ""}, {"2.5", ""},        {"4294967297", ""},
    };
    for (const auto& [typed, copied] : values) {
        Value(dialog).SetValue(typed);
        EXPECT_EQ(Copy(dialog), copied) << typed;
    }
}

TEST_F(CalculatorsTest, WritesTheWholeCommandWhereItAlsoSaysWhatClicksDo)
{
    LoadGame(GameVersion::Creatures1);
    BitfieldCalculatorDialog& dialog = OpenBits();
    EXPECT_EQ(FindNamed<wxChoice>(dialog, "Click:"), nullptr);
    Choose(dialog, "Type:", 1);
    EXPECT_EQ(FindAll<wxCheckBox>(dialog).size(), 3u);
    Tick(dialog, "Can Activate 1");
    Tick(dialog, "Can Activate 2");
    Choose(dialog, "Click:", 3);
    EXPECT_EQ(Copy(dialog), "bhvr 3 3");

    ChangeGame(dialog, GameVersion::Creatures3);
    EXPECT_TRUE(Box(dialog, "Rotatable").IsShownOnScreen());
    Choose(dialog, "Type:", 1);
    EXPECT_EQ(FindNamed<wxChoice>(dialog, "Click:"), nullptr);
    Tick(dialog, "Can Pick Up");
    EXPECT_EQ(Copy(dialog), "32");
}

TEST_F(CalculatorsTest, InsertsInOneStepInPlaceOfWhatIsSelected)
{
    BitfieldCalculatorDialog& dialog = OpenBits();
    EXPECT_TRUE(Button(dialog, "Copy").IsEnabled());
    EXPECT_FALSE(Button(dialog, "Insert").IsEnabled()); // into what?

    CaosEditorPanel& editor = *CreateNewEditor(app, wxString(), true);
    dialog.OnActiveDocumentChanged(&editor);
    wxStyledTextCtrl& text = editor.GetTextControl();
    editor.SetContent("attr 12\nattr 34\n", false);
    Tick(dialog, "Mouseable");
    text.SetSelection(5, 7);
    Send(Button(dialog, "Insert"), wxEVT_BUTTON);
    EXPECT_EQ(editor.GetText(), "attr 2\nattr 34\n");
    EXPECT_EQ(text.GetCurrentPos(), 6);
    text.Undo();
    EXPECT_EQ(editor.GetText(), "attr 12\nattr 34\n");
    EXPECT_FALSE(editor.IsModified());

    text.SetRectangularSelectionAnchor(5);
    text.SetRectangularSelectionCaret(15);
    Send(Button(dialog, "Insert"), wxEVT_BUTTON);
    EXPECT_EQ(editor.GetText(), "attr \nattr 2\n"); // as when it is pasted
    text.Undo();
    EXPECT_EQ(editor.GetText(), "attr 12\nattr 34\n");
}

TEST_F(CalculatorsTest, AnAnimationFollowsTheGame)
{
    AnimStringDialog& dialog = OpenAnimation();
    EXPECT_EQ(Copy(dialog), "[0 1 2 3 4 5 6 7 8 9 255]");
    EXPECT_EQ(FindNamed<wxChoice>(dialog, "Poses:"), nullptr);
    GetNamed<wxSpinCtrl>(dialog, "To:").SetValue(120);
    Send(GetNamed<wxSpinCtrl>(dialog, "To:"), wxEVT_TEXT);
    EXPECT_EQ(Copy(dialog), ""); // too long

    ChangeGame(dialog, GameVersion::Creatures1);
    EXPECT_EQ(Copy(dialog), "[0123456789R]");
    Choose(dialog, "Poses:", 1);
    EXPECT_EQ(Copy(dialog), "[00010203040506070809R]");
}

TEST_F(CalculatorsTest, ComesBackAsItWasClosed)
{
    BitfieldCalculatorDialog& dialog = OpenBits();
    Tick(dialog, "Mouseable");
    wxKeyEvent escape(wxEVT_CHAR_HOOK);
    escape.m_keyCode = WXK_ESCAPE;
    Value(dialog).HandleWindowEvent(escape);
    EXPECT_FALSE(dialog.IsShown());

    EXPECT_EQ(&OpenBits(), &dialog);
    dialog.OnConnected(); // to the same game
    EXPECT_TRUE(dialog.IsShown());
    EXPECT_EQ(Copy(dialog), "2");
    dialog.Close();
    EXPECT_FALSE(dialog.IsShown());
}

} // namespace
