#include "toolkit/Appearance.h"

#include "core/ThemeColors.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/settings.h>

TEST(Appearance, SwitchesControlsAndColoursTogether)
{
    auto* window = new wxFrame(nullptr, wxID_ANY, "Test");
    ShowWindow(*window);
    int changes = 0;
    window->Bind(wxEVT_SYS_COLOUR_CHANGED, [&](wxSysColourChangedEvent& event) {
        ++changes;
        event.Skip();
    });
    const bool isDesktopDark = wxSystemSettings::GetAppearance().IsDark();

    for (const auto& [theme, isDark] : {std::pair(AppTheme::Dark, true),
                                        {AppTheme::Light, false},
                                        {AppTheme::Dark, true},
                                        {AppTheme::System, isDesktopDark}})
    {
        changes = 0;
        Appearance::Apply(theme);
        EXPECT_TRUE(WaitUntil([&] { return changes > 0; }));
        EXPECT_EQ(wxSystemSettings::GetAppearance().IsDark(), isDark);
        EXPECT_EQ(ThemeColors::ForTheme(AppTheme::System).panelBackground.IsSet(), isDark);

        changes = 0;
        Appearance::Apply(theme);
        HandlePendingEvents();
        EXPECT_EQ(changes, 0) << "the desktop's theme is read anew for nothing";
    }
    ThemeColors::SetSystemAppearance(nullptr);
    window->Destroy();
}
