#include "core/PostToApplication.h"

#include <gtest/gtest.h>
#include <wx/app.h>

TEST(PostToApplication, RunsLaterWhereThereIsAnApplication)
{
    bool ran = false;
    PostToApplication([&] { ran = true; });
    EXPECT_FALSE(ran); // without an application there is no GUI thread to run it on

    wxAppConsole application;
    wxApp::SetInstance(&application);
    PostToApplication([&] { ran = true; });
    EXPECT_FALSE(ran);
    application.ProcessPendingEvents();
    EXPECT_TRUE(ran);
    wxApp::SetInstance(nullptr);
}
