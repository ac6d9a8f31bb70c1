#include "scriptorium/ClassifierDialogs.h"

#include "scriptorium/FindClassifierByNameDialog.h"
#include "support/DialogAnswers.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"
#include "toolkit/ReportList.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/button.h>
#include <wx/frame.h>
#include <wx/textctrl.h>
#include <wx/uiaction.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ClassifierDialogsTest : public testing::Test
{
protected:
    ~ClassifierDialogsTest() override { frame->Destroy(); }

    static std::vector<wxTextCtrl*> Fields(const wxWindow& dialog)
    {
        std::vector<wxTextCtrl*> fields;
        for (wxWindow* child : dialog.GetChildren()) {
            if (auto* field = dynamic_cast<wxTextCtrl*>(child))
                fields.push_back(field);
        }
        return fields;
    }

    wxFrame* frame = new wxFrame(nullptr, wxID_ANY, "Main");
};

TEST_F(ClassifierDialogsTest, ABlankLeadsToTheNextField)
{
    const DialogAnswers none;
    GoToClassifierDialog dialog(frame);
    ShowWindow(dialog);
    const std::vector<wxTextCtrl*> fields = Fields(dialog);
    ASSERT_TRUE(WaitUntil([&] { return dialog.IsActive() && fields[0]->HasFocus(); }));
    wxUIActionSimulator().Text("2 15 1000 9 ");
    EXPECT_TRUE(WaitUntil([&] { return fields[3]->GetValue() == "9"; }));
    EXPECT_TRUE(dialog.TransferDataFromWindow());
    EXPECT_THAT((std::vector{dialog.family, dialog.genus, dialog.species, dialog.event}), ElementsAre(2, 15, 1000, 9));
}

TEST_F(ClassifierDialogsTest, TakesNumbersOnly)
{
    struct Case
    {
        std::vector<wxString> fields;
        const char* refusal;
    };
    const Case cases[] = {
        {{"+7", " 0", "-0", ""}, nullptr},
        {{"7", "7", "2147483647", " "}, nullptr},
        {{"7", "7", "7", "7 "}, nullptr},
        {{"", "7", "7", ""}, "Family must be a non-negative integer."},
        {{"7", "-1", "x", ""}, "Genus must be a non-negative integer."},
        {{"7", "7", "7 ", ""}, "Species must be a non-negative integer."},
        {{"7", "7", "0x10", ""}, "Species must be a non-negative integer."},
        {{"7", "7", "2147483648", ""}, "Species must be a non-negative integer."},
        {{"7", "7", "7", "1e3"}, "Event must be a non-negative integer or blank."},
    };
    for (const Case& c : cases) {
        DialogAnswers answers(c.refusal ? std::vector<int>{wxID_OK} : std::vector<int>());
        GoToClassifierDialog dialog(frame);
        for (std::size_t i = 0; i < c.fields.size(); ++i)
            Fields(dialog)[i]->SetValue(c.fields[i]);
        EXPECT_EQ(dialog.TransferDataFromWindow(), c.refusal == nullptr) << c.fields[2];
        if (c.refusal) {
            EXPECT_THAT(answers.texts, ElementsAre(wxString("Go To Classifier: ") + c.refusal));
        }
    }
}

class FindByNameTest : public ClassifierDialogsTest
{
protected:
    FindByNameTest() { names.ParseText("2|||Critters\n2|15||Small critter\n2|15|7|Critter ball\n3|||Critter too\n"); }

    std::vector<wxString> Search(FindClassifierByNameDialog& dialog, const wxString& text)
    {
        Fields(dialog).front()->SetValue(text);
        const ReportList& list = List(dialog);
        std::vector<wxString> rows;
        for (long row = 0; row < list.GetItemCount(); ++row) {
            rows.emplace_back();
            for (int column = 0; column < list.GetColumnCount(); ++column)
                rows.back() += list.GetItemText(row, column) + "|";
        }
        return rows;
    }

    static ReportList& List(FindClassifierByNameDialog& dialog)
    {
        for (wxWindow* child : dialog.GetChildren()) {
            if (auto* list = dynamic_cast<ReportList*>(child))
                return *list;
        }
        throw std::runtime_error("no list");
    }

    ClassifierNames names;
};

TEST_F(FindByNameTest, ListsWhatHasScriptsAndGivesTheChosenOne)
{
    FindClassifierByNameDialog dialog(frame, names, {{2, 15, 8}, {2, 16, 1}});
    wxWindow* const ok = dialog.FindWindow(wxID_OK);
    EXPECT_THAT(Search(dialog, "CRITTER"), ElementsAre("Critters|Family|2|||", "Small critter|Genus|2|15||"));
    EXPECT_FALSE(ok->IsEnabled());
    EXPECT_FALSE(dialog.TransferDataFromWindow());

    List(dialog).SetItemState(1, wxLIST_STATE_SELECTED, wxLIST_STATE_SELECTED);
    EXPECT_TRUE(ok->IsEnabled());
    EXPECT_TRUE(dialog.TransferDataFromWindow());
    EXPECT_EQ(dialog.GetChosenMatch().name, "Small critter");
    EXPECT_EQ(dialog.GetChosenMatch().genus, 15);

    EXPECT_THAT(Search(dialog, ""), IsEmpty());
    EXPECT_FALSE(ok->IsEnabled());
    EXPECT_THAT(Search(dialog, "critter "), IsEmpty()) << "the ball has no scripts, nor has the other family";
}

} // namespace
