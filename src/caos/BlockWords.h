#pragma once

#include <string_view>

enum class BlockRole : int
{
    None,
    Open,
    Middle,
    Close,
};

/// The part that a word plays in a block, and the word that stands for all openers of such blocks.
struct BlockInfo
{
    std::string_view opener;
    BlockRole role = BlockRole::None;
};

/// The block that a word (in any case) opens, divides or closes. The same in every game.
BlockInfo GetBlockInfo(std::string_view word);
