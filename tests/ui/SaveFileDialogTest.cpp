#include "ui/SaveFileDialog.h"

#include <gtest/gtest.h>

TEST(SaveFileDialog, ANameGetsTheExtensionOfTheChosenFilter)
{
    constexpr char filters[] = "Agent (*.agent)|*.agent|Scripts (*.cos;*.txt)|*.cos;*.txt|All Files (*.*)|*.*";
    const struct
    {
        const char* typed;
        int filter;
        const char* saved;
    } cases[] = {
        {"/a/pet", 0, "/a/pet.agent"},   {"/a/pet", 1, "/a/pet.cos"},
        {"/a/pet", 2, "/a/pet"},         {"/a/pet v1.2", 0, "/a/pet v1.2.agent"},
        {"/a/pet.TXT", 0, "/a/pet.TXT"}, {"/my.agent/pet", 0, "/my.agent/pet.agent"},
        {"/a/pet", -1, "/a/pet"},
    };
    for (const auto& [typed, filter, saved] : cases)
        EXPECT_EQ(AddExtension(typed, filters, filter), saved);
}
