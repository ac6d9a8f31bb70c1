#include "ui/GameTextField.h"

#include "support/Gui.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/modalhook.h>
#include <wx/textctrl.h>

namespace {

/// Closes message boxes as soon as they are to be shown, and counts them.
class ClosedMessages : public wxModalDialogHook
{
public:
    ClosedMessages() { Register(); }
    ~ClosedMessages() override { Unregister(); }

    int count = 0;

protected:
    int Enter(wxDialog*) override
    {
        ++count;
        return wxID_OK;
    }
};

} // namespace

TEST(GameTextField, GivesBackTheFormerTextAndPlace)
{
    auto* window = new wxFrame(nullptr, wxID_ANY, "Test"); // Shown, it would select the field's text at some moment.
    auto* field = new wxTextCtrl(window, wxID_ANY, "abcd");
    ClosedMessages messages;
    std::string bytes = "abcd";
    int calls = 0;
    bool taken = true;
    field->Bind(wxEVT_TEXT, [&](wxCommandEvent&) {
        ++calls;
        taken = TakeGameTextField(*field, bytes, window);
    });

    field->SetInsertionPoint(2);
    field->WriteText(wxString::FromUTF8("αβ"));
    EXPECT_FALSE(taken);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(messages.count, 1);
    EXPECT_EQ(field->GetValue(), "abcd");
    EXPECT_EQ(bytes, "abcd");
    HandlePendingEvents();
    EXPECT_EQ(field->GetInsertionPoint(), 2);

    field->WriteText(wxString::FromUTF8("é"));
    EXPECT_TRUE(taken);
    EXPECT_EQ(bytes, "ab\xE9"
                     "cd");
    window->Destroy();
}
