#include "editor/CodeBlocks.h"

#include "caos/CAOSToken.h"
#include "caos/StatementRoles.h"

#include <algorithm>
#include <ranges>

namespace {

/// Quickly rules out the many lines without any block word.
bool MayHoldBlockWords(std::string_view line)
{
    for (std::size_t start = 0; start < line.size(); ++start) {
        if (!IsLetter(line[start]))
            continue;
        std::size_t end = start + 1;
        while (end < line.size() && IsLetter(line[end]))
            ++end;
        if (GetBlockInfo(line.substr(start, end - start)).role != BlockRole::None)
            return true;
        start = end;
    }
    return false;
}

/// Walks from a word to the end of its block, or to its beginning, and collects the words that belong to it.
void CollectPartners(std::ranges::input_range auto&& words, std::string_view opener, BlockRole end,
                     std::vector<BlockWord>& partners)
{
    const BlockRole nested = end == BlockRole::Close ? BlockRole::Open : BlockRole::Close;
    int depth = 1;
    for (const BlockWord& word : words) {
        if (word.block.opener != opener)
            continue;
        if (word.block.role == nested)
            ++depth;
        else if (word.block.role == end)
            --depth;
        if (depth == 0 || (depth == 1 && word.block.role == BlockRole::Middle))
            partners.push_back(word);
        if (depth == 0)
            return;
    }
}

} // namespace

std::vector<BlockWord> FindBlockWords(std::string_view script, const CAOSSyntax& syntax)
{
    std::vector<BlockWord> words;
    for (std::size_t lineStart = 0; lineStart < script.size();) {
        const std::size_t lineEnd = std::min(script.find('\n', lineStart), script.size());
        const std::string_view line = script.substr(lineStart, lineEnd - lineStart);
        if (MayHoldBlockWords(line)) {
            const std::vector<CAOSToken> tokens = TokenizeCAOS(line);
            const std::vector<TokenRole> roles = FindTokenRoles(tokens, syntax, LineBreaks::EndStatements);
            for (std::size_t i = 0; i < tokens.size(); ++i) {
                if (tokens[i].kind != CAOSToken::Word || roles[i].kind != TokenRole::Statement)
                    continue;
                const BlockInfo block = GetBlockInfo(tokens[i].text);
                if (block.role != BlockRole::None)
                    words.push_back({lineStart + tokens[i].offset, lineStart + tokens[i].End(), block});
            }
        }
        lineStart = lineEnd + 1;
    }
    return words;
}

std::vector<BlockWord> FindBlockPartners(std::span<const BlockWord> words, std::size_t index)
{
    const auto [opener, role] = words[index].block;
    std::vector<BlockWord> partners;
    if (role != BlockRole::Open) {
        CollectPartners(std::views::reverse(words.first(index)), opener, BlockRole::Open, partners);
    }
    if (role != BlockRole::Close)
        CollectPartners(words.subspan(index + 1), opener, BlockRole::Close, partners);
    return partners;
}
