#pragma once

#include "core/Preferences.h"

#include <gtest/gtest.h>

#include <string>

/// Runs the tests of a fixture for both main windows. The fixture asks `GetParam` which one it is to open.
#define FOR_BOTH_LAYOUTS(Fixture)                                                                                      \
    INSTANTIATE_TEST_SUITE_P(Layouts, Fixture, testing::Values(LayoutMode::Tabbed, LayoutMode::MultiWindow),           \
                             [](const testing::TestParamInfo<LayoutMode>& info) -> std::string {                       \
                                 return info.param == LayoutMode::Tabbed ? "Tabbed" : "MultiWindow";                   \
                             })
