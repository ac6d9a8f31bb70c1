#include "toolkit/WrappingText.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <wx/frame.h>

#include <string>

namespace {

class WrappingTextTest : public testing::Test
{
protected:
    ~WrappingTextTest() override { window->Destroy(); }

    /// How each line is broken: "w" between words where that is possible, "a" anywhere.
    std::string Breaks() const
    {
        GtkTextView* view = GTK_TEXT_VIEW(gtk_bin_get_child(GTK_BIN(field->GetHandle())));
        GtkTextIter line;
        gtk_text_buffer_get_start_iter(gtk_text_view_get_buffer(view), &line);
        std::string breaks;
        do {
            GtkTextAttributes* attributes = gtk_text_view_get_default_attributes(view);
            gtk_text_iter_get_attributes(&line, attributes);
            breaks += attributes->wrap_mode == GTK_WRAP_CHAR        ? 'a'
                      : attributes->wrap_mode == GTK_WRAP_WORD_CHAR ? 'w'
                                                                    : '?';
            gtk_text_attributes_unref(attributes);
        } while (gtk_text_iter_forward_line(&line));
        return breaks;
    }

    const wxString longWord = wxString('x', 100'000);
    wxFrame* window = new wxFrame(nullptr, wxID_ANY, "Test");
    WrappingText* field = new WrappingText(window);
};

TEST_F(WrappingTextTest, BreaksLinesWithVeryLongWordsAnywhere)
{
    wxString words;
    wxString numbers;
    for (int i = 0; i < 2000; ++i) {
        words += "word ";
        numbers += "12,"; // The toolkit never breaks a line after such a comma.
    }
    const wxString text = words + "\n" + longWord + "\n\nx " + numbers + "\nend";
    field->SetValue(text);
    EXPECT_EQ(Breaks(), "wawaw");
    EXPECT_EQ(field->GetValue(), text);
    field->AppendText(longWord + "\n" + longWord);
    EXPECT_EQ(Breaks(), "wawaaa");
}

TEST_F(WrappingTextTest, AHintIsNoPartOfTheText)
{
    field->SetHint("One line for each");
    EXPECT_EQ(field->GetValue(), "");
    GtkTextBuffer* buffer = gtk_text_view_get_buffer(GTK_TEXT_VIEW(gtk_bin_get_child(GTK_BIN(field->GetHandle()))));
    gtk_text_buffer_insert_interactive_at_cursor(buffer, "dropped", -1, true); // The field has no keyboard then.
    EXPECT_EQ(field->GetValue(), "dropped");
    EXPECT_EQ(gtk_text_buffer_get_char_count(buffer), 7);
}

TEST_F(WrappingTextTest, FollowsEachChange)
{
    field->SetValue("a\n" + longWord.Left(700) + " " + longWord.Left(700) + "\nb");
    EXPECT_EQ(Breaks(), "www");
    field->Remove(702, 703);
    EXPECT_EQ(Breaks(), "waw");
    field->Remove(1, 2);
    EXPECT_EQ(Breaks(), "aw");
    field->SetInsertionPoint(700);
    field->WriteText("\n");
    EXPECT_EQ(Breaks(), "www");
}

/// As a field does that refuses what was typed.
TEST_F(WrappingTextTest, LetsTheTextChangeWhileItChanges)
{
    field->SetValue("former");
    bool isRefused = false;
    field->Bind(wxEVT_TEXT, [&](wxCommandEvent&) {
        if (!std::exchange(isRefused, true))
            field->ChangeValue("former\n" + longWord);
    });
    field->WriteText(longWord);
    EXPECT_TRUE(isRefused);
    EXPECT_EQ(field->GetValue(), "former\n" + longWord);
    EXPECT_EQ(Breaks(), "wa");
}

} // namespace
