#include "ui/GameTextField.h"

#include "support/Gui.h"
#include "toolkit/WrappingText.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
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

TEST(GameTextField, LetsUsersEditWhatItCanShow)
{
    auto* window = new wxFrame(nullptr, wxID_ANY, "Test");
    auto* line = new wxTextCtrl(window, wxID_ANY);
    auto* lines = new WrappingText(window);
    const std::string text(100'000, 'x');
    for (wxTextCtrl* field : std::initializer_list<wxTextCtrl*>{line, lines})
        ShowGameText(*field, text);
    EXPECT_FALSE(line->IsEditable());
    EXPECT_TRUE(lines->IsEditable());
    EXPECT_EQ(lines->GetValue(), text);
    ShowGameText(*lines, std::string(1'000'000, 'x'));
    EXPECT_FALSE(lines->IsEditable());
    window->Destroy();
}

TEST(GameTextField, GivesBackWhatWasSelected)
{
    auto* window = new wxFrame(nullptr, wxID_ANY, "Test");
    auto* field = new WrappingText(window);
    field->SetValue("abcd");
    const ClosedMessages messages;
    std::string bytes = "abcd";
    field->Bind(wxEVT_TEXT, [&](wxCommandEvent&) { TakeGameTextField(*field, bytes, window); });

    // As the toolkit does when users type or paste over a selection.
    GtkTextBuffer* buffer = gtk_text_view_get_buffer(GTK_TEXT_VIEW(gtk_bin_get_child(GTK_BIN(field->GetHandle()))));
    const auto replaceAll = [&](const char* text) {
        field->SelectAll();
        gtk_text_buffer_begin_user_action(buffer);
        gtk_text_buffer_delete_selection(buffer, true, true);
        gtk_text_buffer_insert_interactive_at_cursor(buffer, text, -1, true);
        gtk_text_buffer_end_user_action(buffer);
    };
    replaceAll("αβ");
    EXPECT_EQ(messages.count, 1);
    EXPECT_EQ(field->GetValue(), "abcd");
    EXPECT_EQ(bytes, "abcd");
    replaceAll("ab");
    EXPECT_EQ(bytes, "ab");
    window->Destroy();
}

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
