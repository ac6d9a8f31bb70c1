#include "caos/BlockWords.h"

#include "core/TextUtil.h"

#include <cstdint>

namespace {

/// The four letters of a block word, in lower case, as one number.
constexpr std::uint32_t Pack(std::string_view word)
{
    std::uint32_t packed = 0;
    for (const char c : word)
        packed = packed << 8 | static_cast<unsigned char>(ToLower(c));
    return packed;
}

struct BlockWord
{
    constexpr BlockWord(std::string_view word, BlockInfo block) : packed(Pack(word)), info(block) {}

    std::uint32_t packed;
    BlockInfo info;
};

constexpr BlockWord kBlockWords[] = {
    {"doif", {"doif", BlockRole::Open}},  {"else", {"doif", BlockRole::Middle}}, {"elif", {"doif", BlockRole::Middle}},
    {"endi", {"doif", BlockRole::Close}}, {"reps", {"reps", BlockRole::Open}},   {"repe", {"reps", BlockRole::Close}},
    {"loop", {"loop", BlockRole::Open}},  {"untl", {"loop", BlockRole::Close}},  {"ever", {"loop", BlockRole::Close}},
    {"enum", {"enum", BlockRole::Open}},  {"econ", {"enum", BlockRole::Open}},   {"epas", {"enum", BlockRole::Open}},
    {"esee", {"enum", BlockRole::Open}},  {"etch", {"enum", BlockRole::Open}},   {"escn", {"enum", BlockRole::Open}},
    {"ermn", {"enum", BlockRole::Open}},  {"elst", {"enum", BlockRole::Open}},   {"next", {"enum", BlockRole::Close}},
    {"nscn", {"enum", BlockRole::Close}}, {"subr", {"subr", BlockRole::Open}},   {"retn", {"subr", BlockRole::Close}},
    {"scrp", {"scrp", BlockRole::Open}},  {"endm", {"scrp", BlockRole::Close}},
};

} // namespace

BlockInfo GetBlockInfo(std::string_view word)
{
    if (word.size() != 4)
        return {};
    const std::uint32_t packed = Pack(word);
    for (const BlockWord& entry : kBlockWords) {
        if (entry.packed == packed)
            return entry.info;
    }
    return {};
}
