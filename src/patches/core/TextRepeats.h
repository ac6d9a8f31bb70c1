#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

/// For each byte of a text: the length of the longest piece from there on that also stands at another place.
struct TextRepeats
{
    std::vector<std::size_t> inOld;
    std::vector<std::size_t> inNew;
};

struct VersionRepeats
{
    TextRepeats ofOld;
    TextRepeats ofNew;
};

/// Finds what occurs more than once in two versions of a text, in nearly linear time however often it does.
VersionRepeats FindRepeats(std::string_view oldText, std::string_view newText);
