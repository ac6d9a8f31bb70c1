#include "controller/AppController.h"

#include "editor/CaosEditorPanel.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "ui/CommandIds.h"
#include "ui/MenuBuilder.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/menu.h>
#include <wx/toolbar.h>

#include <initializer_list>
#include <memory>

namespace {

/// A window with all menus and the tool bar.
class AppControllerTest : public testing::Test
{
protected:
    AppControllerTest()
    {
        app.frame = &frame;
        frame.SetMenuBar(MenuBuilder::CreateMenuBar(false, app.game));
        MenuBuilder::PopulateToolBar(*frame.CreateToolBar(), app.game);
        controller.BindCommonEvents(frame);
    }
    ~AppControllerTest() override
    {
        frame.DestroyChildren();
        frame.Destroy();
        HandlePendingEvents();
    }

    bool IsEnabled(int id)
    {
        frame.GetMenuBar()->UpdateMenus();
        frame.GetToolBar()->UpdateWindowUI();
        return frame.GetMenuBar()->IsEnabled(id);
    }

    FakeAppFrame app;
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Commands");
    AppController controller{app};
};

TEST_F(AppControllerTest, OffersWhatTheWindowCanDo)
{
    for (const int id : {int(ID_FileOpen), int(ID_FileSaveAll), int(wxID_ABOUT)})
        EXPECT_TRUE(IsEnabled(id)) << id;
    const std::initializer_list<int> forScripts = {wxID_FIND, wxID_PASTE, ID_FileSave, ID_EditReformat,
                                                   ID_InjectInstall};
    for (const int id : forScripts)
        EXPECT_FALSE(IsEnabled(id)) << id;

    EXPECT_FALSE(frame.GetToolBar()->GetToolEnabled(ID_EditReformat));

    app.activeDocument = new CaosEditorPanel(&frame, app, 0);
    for (const int id : forScripts)
        EXPECT_TRUE(IsEnabled(id)) << id;
    EXPECT_TRUE(frame.GetToolBar()->GetToolEnabled(ID_EditReformat));
    app.GetServices().GetScriptoriumSourceKind = [] { return ScriptSourceKind::BootstrapFolder; };
    EXPECT_FALSE(IsEnabled(ID_InjectInstall));
}

TEST_F(AppControllerTest, ReadsNoTextAsAScriptThatIsNone)
{
    auto* editor = new CaosEditorPanel(&frame, app, 0);
    app.activeDocument = editor;
    const std::initializer_list<int> forCaos = {ID_ToolsCheckSyntax, ID_ToolsRemoval, ID_InjectInstall};
    for (const int id : forCaos)
        EXPECT_TRUE(IsEnabled(id)) << id;
    editor->SetPlainText();
    for (const int id : forCaos)
        EXPECT_FALSE(IsEnabled(id)) << id;
    EXPECT_TRUE(IsEnabled(ID_FileSave));
}

TEST_F(AppControllerTest, WritesNoRemoveScriptIntoAnotherScriptOfAnAgent)
{
    auto* editor = new CaosEditorPanel(&frame, app, 0);
    app.activeDocument = editor;
    editor->Origin().SetSource(std::make_unique<ContainerSource>("toy.cob", "cob2:0:event:0", ""));
    EXPECT_FALSE(IsEnabled(ID_ToolsRemoval));
    EXPECT_TRUE(IsEnabled(ID_ToolsCheckSyntax));
    editor->Origin().SetSource(std::make_unique<BootstrapSource>("toys.cos", ""));
    EXPECT_TRUE(IsEnabled(ID_ToolsRemoval));
}

TEST_F(AppControllerTest, WhatTheProgramLacksIsDisabled)
{
    for (const int id : {ID_ViewSnippets, ID_ViewDebugMonitor}) {
        EXPECT_FALSE(app.GetCommands().Has(id));
        EXPECT_FALSE(IsEnabled(id)) << id;
    }
}

TEST_F(AppControllerTest, KeysOfADisabledCommandDoNothing)
{
    int runs = 0;
    bool enabled = false;
    app.GetCommands().Add(ID_FileReload, {[&](int) { ++runs; }, [&] { return enabled; }, {}, {}});
    wxCommandEvent event(wxEVT_MENU, ID_FileReload);
    frame.ProcessWindowEvent(event);
    EXPECT_EQ(runs, 0);
    enabled = true;
    frame.ProcessWindowEvent(event);
    EXPECT_EQ(runs, 1);
}

} // namespace
