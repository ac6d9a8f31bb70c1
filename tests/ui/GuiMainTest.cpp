#include <wx/debug.h>

#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

TEST(GuiMain, FailsATestWhenACheckOfTheToolkitFails)
{
    EXPECT_NONFATAL_FAILURE(wxFAIL_MSG("misuse"), "misuse");
}
