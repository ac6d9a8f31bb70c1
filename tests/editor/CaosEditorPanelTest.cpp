#include "editor/CaosEditorPanel.h"

#include "core/FileUtil.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/stc/stc.h>

namespace {

/// An editor in a window, with the command table of Creatures 3.
class CaosEditorPanelTest : public testing::Test
{
protected:
    CaosEditorPanelTest()
    {
        app.syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax");
        app.frame = &frame;
        frame.Show();
        HandlePendingEvents();
    }
    ~CaosEditorPanelTest() override { frame.DestroyChildren(); }

    std::string Line(int line) const { return text.GetLine(line).Trim().utf8_string(); }

    FakeAppFrame app;
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Editor", wxDefaultPosition, wxSize(600, 400));
    CaosEditorPanel& editor = *new CaosEditorPanel(&frame, app, 0);
    wxStyledTextCtrl& text = editor.GetTextControl();
};

TEST_F(CaosEditorPanelTest, LoadedTextIsUnmodifiedAndWhole)
{
    const wxString content(L"outs \"\u00e9\0b\"\r\n", 12);
    editor.SetContent(content, false);
    EXPECT_EQ(editor.GetText(), content);
    EXPECT_FALSE(editor.IsModified());
    EXPECT_FALSE(text.CanUndo());
}

} // namespace
