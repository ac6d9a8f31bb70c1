#include "caos/BlockWords.h"

#include "core/TextUtil.h"

namespace {

struct BlockWord
{
    std::string_view word;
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
    for (const BlockWord& entry : kBlockWords) {
        if (EqualsNoCase(entry.word, word))
            return entry.info;
    }
    return {};
}
