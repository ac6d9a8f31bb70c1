#include "toolkit/AccessibleName.h"

#include "support/NamedControl.h"

#include <gtest/gtest.h>
#include <wx/dialog.h>
#include <wx/panel.h>
#include <wx/stattext.h>
#include <wx/textctrl.h>

TEST(AccessibleName, FieldsWithoutNamesAreCalledLikeTheirLabels)
{
    wxDialog dialog(nullptr, wxID_ANY, "Go To Classifier");
    new wxStaticText(&dialog, wxID_ANY, "&Family:");
    auto* family = new wxTextCtrl(&dialog, wxID_ANY);
    auto* panel = new wxPanel(&dialog);
    new wxStaticText(panel, wxID_ANY, "Filter:");
    auto* filter = new wxTextCtrl(panel, wxID_ANY);
    SetAccessibleName(*filter, "Names that contain");
    NameFieldsAfterLabels(dialog);
    dialog.Show();
    EXPECT_EQ(FindNamed<wxTextCtrl>(dialog, "Family:"), family);
    EXPECT_EQ(FindNamed<wxTextCtrl>(dialog, "Names that contain"), filter);
}
