#include "caos/CAOSSyntax.h"

#include "caos/SyntaxReader.h"

#include <gtest/gtest.h>

namespace {

TEST(CAOSSyntax, LoadsTheTableOfEveryGame)
{
    for (const char* game : {"c1", "c2", "c3", "cv", "sm"}) {
        CAOSSyntax syntax;
        ASSERT_TRUE(syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data" / game / "caos.syntax")) << game;
        EXPECT_EQ(syntax.GetTokenType("DOIF"), CAOSTokenType::Flow);
        EXPECT_EQ(syntax.GetTokenType("new:"), CAOSTokenType::Prefix);
        EXPECT_TRUE(syntax.HasCompoundPrefix("New:"));
        EXPECT_FALSE(syntax.HasCompoundPrefix("new"));
        ASSERT_TRUE(syntax.FindCommand("NEW: SIMP"));
        EXPECT_EQ(syntax.FindAround("new:", "simp", "2"), syntax.FindCommand("new: simp"));
        EXPECT_EQ(syntax.FindAround("", "new:", "simp"), syntax.FindCommand("new: simp"));
        EXPECT_EQ(syntax.FindAround("new:", "setv", "va00"), syntax.FindCommand("setv"));
    }
}

} // namespace
