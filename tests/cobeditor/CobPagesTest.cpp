#include "cobeditor/FakeCobEditor.h"
#include "formats/ByteBuilder.h"
#include "support/Desktop.h"
#include "support/DialogAnswers.h"
#include "support/NamedControl.h"
#include "toolkit/TextView.h"

#include <gtest/gtest.h>
#include <wx/button.h>
#include <wx/checkbox.h>
#include <wx/choice.h>
#include <wx/listbox.h>
#include <wx/spinctrl.h>
#include <wx/stattext.h>
#include <wx/textctrl.h>

namespace {

CobDocument Toy()
{
    CobDocument document;
    AddAgent(document);
    CobAgent& agent = document.agents.front();
    agent.name = "Toy";
    agent.requiredFiles = {{0, "ball.s16"}, {7, "ding.wav"}};
    agent.eventScripts = {"stim 1"};
    return document;
}

constexpr CobItem kAgent = {CobItem::Agent, 0, 0};
constexpr CobItem kRequiredFiles = {CobItem::RequiredFiles, 0, 0};

void Click(FakeCobEditor& editor, const std::string& name)
{
    auto& button = GetNamed<wxButton>(*editor.pages, name);
    wxCommandEvent event(wxEVT_BUTTON, button.GetId());
    button.ProcessWindowEvent(event);
}

void Tick(wxCheckBox& box, bool ticked)
{
    box.SetValue(ticked);
    wxCommandEvent event(wxEVT_CHECKBOX, box.GetId());
    box.ProcessWindowEvent(event);
}

bool Shows(FakeCobEditor& editor, const std::string& text)
{
    return FindNamed<wxStaticText>(*editor.pages, text);
}

} // namespace

TEST(CobPages, ChangeNothingByShowingIt)
{
    CobDocument document = Toy();
    CobAgent& agent = document.agents.front();
    agent.name = std::string("a\0b\x80", 4);
    agent.expiryYear = 1999;
    agent.reuseInterval = 4'000'000'000u;
    document.author.month = 200;
    FakeCobEditor editor(document);
    for (int kind = CobItem::Root; kind <= CobItem::EmbeddedFile; ++kind)
        editor.pages->Show({static_cast<CobItem::Kind>(kind), 0, 0});
    editor.pages->Refresh();
    HandlePendingEvents();
    EXPECT_EQ(editor.edits, 0);
    const CobAgent& shown = editor.document.agents.front();
    EXPECT_EQ(shown.name, agent.name);
    EXPECT_EQ(shown.expiryDay, 0u);
    EXPECT_EQ(shown.reuseInterval, 4'000'000'000u);
    EXPECT_EQ(editor.document.author.month, 200);
}

TEST(CobPages, TakeAnExpiryDateWhileItIsTyped)
{
    FakeCobEditor editor(Toy());
    const CobAgent& agent = editor.document.agents.front();
    editor.pages->Show(kAgent);
    auto& year = GetNamed<wxSpinCtrl>(*editor.pages, "Year:");
    EXPECT_FALSE(year.IsEnabled());
    Tick(GetNamed<wxCheckBox>(*editor.pages, "Has expiration date"), true);
    ASSERT_TRUE(WaitUntil([&] { return editor.frame.frame->IsActive(); }));
    year.SetFocus();
    ASSERT_TRUE(WaitUntil([&] { return year.HasFocus(); }));
    Desktop::Press({"ctrl+a"});
    Desktop::Type("2031");
    EXPECT_TRUE(WaitUntil([&] { return agent.expiryYear == 2031; })) << agent.expiryYear;
    EXPECT_EQ(agent.expiryDay, 1u);
    EXPECT_EQ(agent.expiryMonth, 1u);

    Tick(GetNamed<wxCheckBox>(*editor.pages, "Has expiration date"), false);
    EXPECT_EQ(agent.expiryDay + agent.expiryMonth + agent.expiryYear, 0u);
    EXPECT_FALSE(year.IsEnabled());
}

TEST(CobPages, OfferWhatTheGameKnows)
{
    for (const auto version : {CobDocument::Version::C1, CobDocument::Version::C2}) {
        CobDocument document = Toy();
        document.version = version;
        document.agents.front().lastUsage = 12;
        FakeCobEditor editor(document);
        editor.pages->Show(kAgent);
        const bool isC1 = version == CobDocument::Version::C1;
        EXPECT_EQ(GetNamed<wxCheckBox>(*editor.pages, "Inject all units at once (sprinkle)").IsEnabled(), isC1);
        EXPECT_EQ(GetNamed<wxSpinCtrl>(*editor.pages, "Reuse delay (sec):").IsEnabled(), !isC1);
        EXPECT_EQ(GetNamed<wxButton>(*editor.pages, "Reset").IsEnabled(), !isC1);
        EXPECT_TRUE(Shows(editor, "time_t 12"));
    }
}

TEST(CobPages, LetAnAuthorBeLeftOut)
{
    FakeCobEditor editor(Toy());
    const CobAuthor& author = editor.document.author;
    editor.pages->Show({CobItem::Author, 0, 0});
    auto& name = GetNamed<wxTextCtrl>(*editor.pages, "Name:");
    EXPECT_FALSE(name.IsEnabled());
    Tick(GetNamed<wxCheckBox>(*editor.pages, "Include author info block"), true);
    EXPECT_TRUE(author.present);
    EXPECT_TRUE(name.IsEnabled());
    name.SetValue(wxString::FromUTF8("Zoë"));
    EXPECT_EQ(author.name, "Zo\xEB");
    DialogAnswers answers({wxID_OK});
    name.SetValue(wxString::FromUTF8("Zoë漢"));
    EXPECT_EQ(name.GetValue(), wxString::FromUTF8("Zoë"));
    EXPECT_EQ(editor.edits, 2);
}

TEST(CobPages, EditRequiredFilesInTheirList)
{
    FakeCobEditor editor(Toy());
    auto& files = editor.document.agents.front().requiredFiles;
    editor.pages->Show(kRequiredFiles);
    auto& list = GetNamed<wxListBox>(*editor.pages, "Required Files");
    auto& name = GetNamed<wxTextCtrl>(*editor.pages, "Filename:");
    EXPECT_EQ(name.GetValue(), "ball.s16");
    Click(editor, "Add");
    EXPECT_EQ(list.GetSelection(), 2);
    EXPECT_EQ(name.GetValue(), "new1.wav");
    editor.pages->Refresh();
    EXPECT_EQ(list.GetSelection(), 2);

    name.SetValue("new2.wav");
    EXPECT_EQ(files[2].name, "new2.wav");
    EXPECT_EQ(list.GetString(2), "[WAV] new2.wav");
    auto& type = GetNamed<wxChoice>(*editor.pages, "Type:");
    type.SetSelection(0);
    wxCommandEvent chosen(wxEVT_CHOICE, type.GetId());
    type.ProcessWindowEvent(chosen);
    EXPECT_EQ(files[2].type, 0);
    EXPECT_EQ(files[1].type, 7);
    EXPECT_EQ(list.GetString(2), "[S16] new2.wav");

    for (int left : {1, 0, -1}) {
        Click(editor, "Remove");
        EXPECT_EQ(list.GetSelection(), left);
    }
    EXPECT_TRUE(files.empty());
    EXPECT_EQ(name.GetValue(), "");
    EXPECT_FALSE(name.IsEnabled());
}

TEST(CobPages, ShowAScriptAsItsTabHasIt)
{
    FakeCobEditor editor(Toy());
    const CobItem script = {CobItem::EventScript, 0, 0};
    editor.pages->Show(script);
    auto& text = GetNamed<TextView>(*editor.pages, "Preview:");
    EXPECT_EQ(text.GetText(), "stim 1\nendm");
    EXPECT_TRUE(Shows(editor, "Toy - Event Script 1"));
    Click(editor, "Open in Editor");
    EXPECT_EQ(editor.opened, std::vector{script});

    editor.tabs[script] = CreateEditorWithContent(editor.frame, "Event 1", "stim 2 * mine", -1, -1, -1, -1, false);
    editor.pages->Refresh();
    EXPECT_EQ(text.GetText(), "stim 2 * mine");

    editor.document.agents.front().installScripts.clear();
    editor.pages->Show({CobItem::InstallScript, 0, 0});
    EXPECT_EQ(text.GetText(), "(no content)");
    EXPECT_FALSE(GetNamed<wxButton>(*editor.pages, "Open in Editor").IsEnabled());
}

TEST(CobPages, StepThroughASprite)
{
    const std::string sprite =
        U32(1) + U16(2) + U32(22) + U16(1) + U16(1) + U32(24) + U16(2) + U16(1) + U16(1) + U16(2) + U16(3);
    CobDocument document = Toy();
    document.embeddedFiles = {{0, 0, "BALL.S16", {sprite.begin(), sprite.end()}}, {0, 0, "bad.s16", {1}}};
    FakeCobEditor editor(document);
    editor.pages->Show({CobItem::RequiredFile, 0, 0});
    EXPECT_TRUE(Shows(editor, "Required: ball.s16"));
    EXPECT_TRUE(Shows(editor, "S16  2 frames  (28 bytes)"));
    EXPECT_TRUE(Shows(editor, "Frame 0  (1x1)"));
    EXPECT_FALSE(GetNamed<wxButton>(*editor.pages, "<").IsEnabled());
    Click(editor, ">");
    editor.pages->Refresh();
    EXPECT_TRUE(Shows(editor, "Frame 1  (2x1)"));
    EXPECT_FALSE(GetNamed<wxButton>(*editor.pages, ">").IsEnabled());
    EXPECT_FALSE(GetNamed<wxButton>(*editor.pages, "Play").IsEnabled());

    editor.pages->Show({CobItem::EmbeddedFile, 0, 1});
    EXPECT_TRUE(Shows(editor, "S16 (unparseable)  1 bytes"));
    editor.pages->Show({CobItem::RequiredFile, 0, 1});
    EXPECT_TRUE(Shows(editor, "File not found"));
    EXPECT_FALSE(GetNamed<wxButton>(*editor.pages, "Export...").IsEnabled());
}

TEST(CobPages, TellHowASoundPlays)
{
    const std::string format =
        "RIFF" + U32(0) + "WAVEfmt " + U32(16) + U16(1) + U16(6) + U32(100) + U32(1) + U16(1) + U16(8);
    const std::string whole = format + "data" + U32(1500) + std::string(1500, '\0');
    const std::string cut = format + "data" + U32(1501) + std::string(1500, '\0');
    CobDocument document = Toy();
    document.embeddedFiles = {{1, 0, "a.wav", {whole.begin(), whole.end()}}, {1, 0, "b.wav", {cut.begin(), cut.end()}}};
    FakeCobEditor editor(document);
    editor.pages->Show({CobItem::EmbeddedFile, 0, 0});
    EXPECT_TRUE(Shows(editor, "WAV  100 Hz  8-bit  multichannel  2.50 s  (1544 bytes)"));
    editor.pages->Show({CobItem::EmbeddedFile, 0, 1});
    EXPECT_TRUE(Shows(editor, "WAV  100 Hz  8-bit  multichannel  0.00 s  (1544 bytes)"));
    DialogAnswers answers({wxID_OK});
    Click(editor, "Play");
    EXPECT_EQ(answers.texts.front(), "Playback Failed: Failed to load WAV file for playback");
}

TEST(CobPages, ClearAPicture)
{
    CobDocument document = Toy();
    document.agents.front().picture = {2, 1, {1, 2}};
    FakeCobEditor editor(document);
    editor.pages->Show({CobItem::Picture, 0, 0});
    EXPECT_TRUE(Shows(editor, "2 x 1 pixels"));
    const DialogAnswers answers({wxID_NO, wxID_YES});
    Click(editor, "Clear");
    EXPECT_FALSE(editor.document.agents.front().picture.IsEmpty());
    Click(editor, "Clear");
    EXPECT_EQ(answers.texts[1], "Remove Picture: Remove the injector picture of 'Toy'?");
    EXPECT_TRUE(editor.document.agents.front().picture.IsEmpty());
    EXPECT_EQ(editor.edits, 1);
    EXPECT_TRUE(Shows(editor, "(no picture)"));
    EXPECT_FALSE(GetNamed<wxButton>(*editor.pages, "Export...").IsEnabled());
}
