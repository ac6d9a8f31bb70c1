#include "ui/ModalDialogs.h"

#include "support/Gui.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <wx/filedlg.h>

namespace {

bool Offers(GtkFileFilter* filter, const char* name)
{
    GtkFileFilterInfo file = {};
    file.contains = GTK_FILE_FILTER_DISPLAY_NAME;
    file.display_name = name;
    return gtk_file_filter_filter(filter, &file);
}

TEST(ModalDialogs, FileDialogsOfferNamesInCapitals)
{
    EXPECT_FALSE(IsAnswerAwaited());
    wxFileDialog dialog(nullptr, "Open", "/", wxString(), "All Files (*.*)|*.*|Scripts (*.cos;*.c2ob)|*.cos;*.c2ob");
    dialog.SetFilterIndex(1);
    bool isChecked = false;
    dialog.CallAfter([&] {
        EXPECT_TRUE(IsAnswerAwaited());
        GtkFileFilter* filter = gtk_file_chooser_get_filter(GTK_FILE_CHOOSER(dialog.GetHandle()));
        EXPECT_STREQ(gtk_file_filter_get_name(filter), "Scripts (*.cos;*.c2ob)");
        for (const char* name : {"bell.cos", "BELL.COS", "Ball.C2ob"})
            EXPECT_TRUE(Offers(filter, name)) << name;
        for (const char* name : {"bell.cob", "cos"})
            EXPECT_FALSE(Offers(filter, name)) << name;
        isChecked = true;
        dialog.EndModal(wxID_CANCEL);
    });
    dialog.ShowModal();
    EXPECT_TRUE(isChecked);
    EXPECT_FALSE(IsAnswerAwaited());
}

} // namespace
