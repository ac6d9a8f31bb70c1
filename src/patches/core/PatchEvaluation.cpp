#include "patches/core/PatchEvaluation.h"

#include <algorithm>
#include <utility>

namespace WorldPatch {

namespace {

bool Contains(std::string_view text, std::string_view fragment)
{
    return text.find(fragment) != std::string_view::npos;
}

struct HunkState
{
    bool present = false;    ///< the script already shows the replacement
    bool applicable = false; ///< the original can be replaced without doubt
};

HunkState StateOf(const Hunk& hunk, std::string_view text)
{
    const std::size_t first = text.find(hunk.original);
    const bool occurs = first != std::string_view::npos;
    const bool once = occurs && text.find(hunk.original, first + 1) == std::string_view::npos;
    const bool replaced = Contains(text, hunk.replacement);
    if (Contains(hunk.replacement, hunk.original))
        return {replaced, once && !replaced};
    return {!occurs && replaced, once};
}

/// Replaces the fragments, each of which occurs just once. They may touch but not overlap.
Evaluation ReplaceAll(const std::vector<Hunk>& hunks, std::string_view text)
{
    std::vector<std::pair<std::size_t, const Hunk*>> places;
    for (const Hunk& hunk : hunks)
        places.emplace_back(text.find(hunk.original), &hunk);
    std::ranges::stable_sort(places, {}, [](const auto& place) { return place.first; });

    std::string result;
    std::size_t end = 0;
    for (const auto& [position, hunk] : places) {
        if (position < end)
            return {};
        result.append(text.substr(end, position - end)).append(hunk->replacement);
        end = position + hunk->original.size();
    }
    return {OpState::WouldApply, false, result.append(text.substr(end))};
}

Evaluation EvaluateEdit(const std::vector<Hunk>& hunks, std::string_view text)
{
    bool allPresent = true;
    bool allApplicable = true;
    for (const Hunk& hunk : hunks) {
        const HunkState state = StateOf(hunk, text);
        allPresent = allPresent && state.present;
        allApplicable = allApplicable && state.applicable;
    }
    if (allPresent)
        return {OpState::Applied, false, {}};
    return allApplicable ? ReplaceAll(hunks, text) : Evaluation();
}

} // namespace

Evaluation Evaluate(const ScriptOp& op, bool present, std::string_view text)
{
    const Evaluation applied{OpState::Applied, false, {}};
    const Evaluation removal{OpState::WouldApply, true, {}};
    switch (op.kind) {
    case ScriptOpKind::Edit:
        return present ? EvaluateEdit(op.hunks, text) : Evaluation();
    case ScriptOpKind::Add:
        if (!present)
            return {OpState::WouldApply, false, op.caos};
        return text == op.caos ? applied : Evaluation();
    case ScriptOpKind::Remove:
        if (!present)
            return applied;
        return std::ranges::all_of(op.hunks, [&](const Hunk& hunk) { return Contains(text, hunk.original); })
                   ? removal
                   : Evaluation();
    case ScriptOpKind::RemoveExact:
        if (!present)
            return applied;
        return text == op.caos ? removal : Evaluation();
    }
    return {};
}

std::size_t CountOf(std::string_view text, std::string_view fragment)
{
    std::size_t count = 0;
    for (std::size_t at = text.find(fragment); at != std::string_view::npos; at = text.find(fragment, at + 1))
        ++count;
    return count;
}

bool Reversible(const PatchFile& file)
{
    if (!file.run.empty())
        return false;
    if (file.ops.empty())
        return !file.genomeEdits.empty();
    return std::ranges::none_of(file.ops, [](const ScriptOp& op) {
        const bool deletes = std::ranges::any_of(op.hunks, [](const Hunk& hunk) { return hunk.replacement.empty(); });
        return op.kind == ScriptOpKind::Remove || (op.kind == ScriptOpKind::Edit && deletes);
    });
}

PatchFile Reversed(const PatchFile& file)
{
    PatchFile reversed;
    reversed.metadata = file.metadata;

    reversed.ops.assign(file.ops.rbegin(), file.ops.rend());
    for (ScriptOp& op : reversed.ops) {
        for (Hunk& hunk : op.hunks)
            std::swap(hunk.original, hunk.replacement);
        if (op.kind == ScriptOpKind::Add)
            op.kind = ScriptOpKind::RemoveExact;
    }

    reversed.genomeEdits.assign(file.genomeEdits.rbegin(), file.genomeEdits.rend());
    for (GenomeEdit& edit : reversed.genomeEdits) {
        std::ranges::reverse(edit.geneOps);
        for (GeneOp& op : edit.geneOps) {
            if (op.kind == GeneOpKind::Add)
                op.kind = GeneOpKind::Remove;
            for (CodonEdit& codon : op.codonEdits)
                std::swap(codon.oldValue, codon.newValue);
        }
    }
    return reversed;
}

} // namespace WorldPatch
