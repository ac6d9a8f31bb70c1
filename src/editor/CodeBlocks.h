#pragma once

#include "caos/BlockWords.h"

#include <cstddef>
#include <span>
#include <string_view>
#include <vector>

class CAOSSyntax;

/// A word that opens, divides or closes a block, and where it stands in the script.
struct BlockWord
{
    std::size_t start = 0;
    std::size_t end = 0;
    BlockInfo block;
};

/// The block words of a script, in order. Each line is read by itself, as a reader does, so that an unfinished one
/// changes nothing below it.
std::vector<BlockWord> FindBlockWords(std::string_view script, const CAOSSyntax& syntax);

/// The other words of the block that a word belongs to: those above it, the nearest first, then those below it. Where
/// the block lacks its end, those up to the end of the script.
std::vector<BlockWord> FindBlockPartners(std::span<const BlockWord> words, std::size_t index);
