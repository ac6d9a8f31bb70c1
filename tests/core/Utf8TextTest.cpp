#include "core/Utf8Text.h"

#include <gtest/gtest.h>

TEST(Utf8Text, IsTakenForItOnlyWhenEachCharacterIsWrittenAsItShouldBe)
{
    struct Case
    {
        std::string_view bytes;
        bool isUtf8;
    };
    const Case cases[] = {
        {"", true},
        {{"a\0b", 3}, true},
        {"\xC2\x80 \xDF\xBF \xE0\xA0\x80 \xED\x9F\xBF \xEF\xBF\xBF \xF0\x90\x80\x80 \xF4\x8F\xBF\xBF", true},
        {"caf\xE9", false},
        {"caf\xE9s", false},
        {"\xC3", false},             // cut off
        {"\xE2\x82", false},         //
        {"\xF0\x9F\x98", false},     //
        {"\x80", false},             // without a start
        {"\xC0\xAF", false},         // longer than needed
        {"\xC1\xBF", false},         //
        {"\xE0\x9F\xBF", false},     //
        {"\xF0\x8F\xBF\xBF", false}, //
        {"\xED\xA0\x80", false},     // half of a pair
        {"\xF4\x90\x80\x80", false}, // beyond the last character
        {"\xF5\x80\x80\x80", false}, //
    };
    for (const Case& c : cases)
        EXPECT_EQ(IsUtf8(c.bytes), c.isUtf8) << testing::PrintToString(c.bytes);
}
