#include "toolkit/ItemTree.h"

#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/frame.h>

TEST(ItemTreeTest, WhatIsSelectedByKeyComesIntoView)
{
    wxFrame frame(nullptr, wxID_ANY, "Test");
    ItemTree tree(&frame, wxTR_HIDE_ROOT | wxTR_MULTIPLE);
    const wxTreeItemId root = tree.AddRoot("root");
    const wxTreeItemId first = tree.AppendItem(root, "first");
    for (int i = 0; i < 200; ++i)
        tree.AppendItem(root, wxString() << i);
    const wxTreeItemId last = tree.AppendItem(root, "last");
    ShowWindow(frame);
    ASSERT_TRUE(WaitUntil([&] { return frame.IsActive(); }));
    tree.SetFocus();
    tree.SelectItem(first);
    ASSERT_FALSE(tree.IsVisible(last));
    Desktop::Press({"End"});
    EXPECT_TRUE(WaitUntil([&] { return tree.IsVisible(last); }));
    Desktop::Press({"Home"});
    EXPECT_TRUE(WaitUntil([&] { return tree.IsVisible(first); }));
}
