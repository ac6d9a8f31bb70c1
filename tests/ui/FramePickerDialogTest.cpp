#include "ui/FramePickerDialog.h"

#include <gtest/gtest.h>
#include <wx/listbox.h>

TEST(FramePickerDialog, ListsTheFramesAndProposesTheFirst)
{
    const std::vector<CobImageCodec::SpriteFrameInfo> frames = {{32, 32, 0}, {64, 48, 0}};
    FramePickerDialog dialog(nullptr, "Select S16 Frame", frames);
    EXPECT_EQ(dialog.GetChoice(), 0);
    for (wxWindow* child : dialog.GetChildren()) {
        if (const auto* list = dynamic_cast<wxListBox*>(child)) {
            EXPECT_EQ(wxJoin(list->GetStrings(), '|'), "Frame 0  (32 x 32)|Frame 1  (64 x 48)");
        }
    }
    EXPECT_EQ(FramePickerDialog(nullptr, "Select S16 Frame", {}).GetChoice(), -1);
}
