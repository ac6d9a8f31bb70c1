#include "toolkit/OutputText.h"

#include "support/Gui.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <wx/frame.h>
#include <wx/textctrl.h>

#include <string>

namespace {

/// The looks of a character, as the toolkit names them.
std::string GetLook(const wxTextCtrl& text, int position)
{
    GtkWidget* view = gtk_bin_get_child(GTK_BIN(text.GetHandle()));
    GtkTextIter place;
    gtk_text_buffer_get_iter_at_offset(gtk_text_view_get_buffer(GTK_TEXT_VIEW(view)), &place, position);
    std::string names;
    GSList* tags = gtk_text_iter_get_tags(&place);
    for (const GSList* tag = tags; tag; tag = tag->next) {
        gchar* name = nullptr;
        g_object_get(tag->data, "name", &name, nullptr);
        names += std::string(name ? name : "") + ";";
        g_free(name);
    }
    g_slist_free(tags);
    return names;
}

} // namespace

TEST(OutputTextTest, KeepsColoursWhenTheFontChanges)
{
    wxFrame window(nullptr, wxID_ANY, "Test");
    auto* text = new wxTextCtrl(&window, wxID_ANY, "", wxDefaultPosition, wxDefaultSize,
                                wxTE_MULTILINE | wxTE_READONLY | wxTE_RICH2);
    text->SetDefaultStyle(wxTextAttr(*wxBLUE));
    text->AppendText("outs 1\n");
    text->SetDefaultStyle(wxTextAttr(*wxRED));
    text->AppendText("error\n");

    OutputText::SetFont(*text, "Monospace", 10, 8);
    text->AppendText("another\n");
    EXPECT_NE(GetLook(*text, 1).find("WXFORECOLOR 0 0 65535"), std::string::npos) << GetLook(*text, 1);
    for (const int place : {1, 8, 14})
        EXPECT_NE(GetLook(*text, place).find("Monospace 17"), std::string::npos) << GetLook(*text, place);
    for (const int place : {8, 14})
        EXPECT_NE(GetLook(*text, place).find("WXFORECOLOR 65535 0 0"), std::string::npos) << GetLook(*text, place);
}
