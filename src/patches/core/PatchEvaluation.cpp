#include "patches/core/PatchEvaluation.h"

#include "patches/core/SuffixOrder.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace WorldPatch {

namespace {

bool Contains(std::string_view text, std::string_view fragment)
{
    return text.find(fragment) != std::string_view::npos;
}

/// Finds the fragments of an edit in its script. Where there are many, the script is put in order once, as reading it
/// for each of them would take long.
class FragmentFinder
{
public:
    struct Found
    {
        std::size_t place = std::string_view::npos; ///< any of them
        bool isUnique = false;

        explicit operator bool() const { return place != std::string_view::npos; }
    };

    FragmentFinder(std::string_view text, std::size_t fragments) : m_text(text)
    {
        constexpr std::size_t kMany = 500;
        if (fragments < kMany)
            return;
        std::vector<std::size_t> letters;
        letters.reserve(text.size() + 1);
        for (char letter : text)
            letters.push_back(static_cast<unsigned char>(letter) + std::size_t{1});
        letters.push_back(0); // An empty fragment also stands at the end.
        m_order.emplace(std::move(letters));
    }

    Found Find(std::string_view fragment) const
    {
        if (m_order) {
            const auto found = std::ranges::equal_range(m_order->GetPlaces(), fragment, {}, [&](std::size_t place) {
                return m_text.substr(place, fragment.size());
            });
            return found.empty() ? Found() : Found{found.front(), found.size() == 1};
        }
        const std::size_t place = m_text.find(fragment);
        return {place, place != std::string_view::npos && m_text.find(fragment, place + 1) == std::string_view::npos};
    }

private:
    const std::string_view m_text;
    std::optional<SuffixOrder> m_order;
};

struct HunkState
{
    bool present = false;    ///< the script already shows the replacement
    bool applicable = false; ///< the original can be replaced unambiguously
};

HunkState StateOf(const Hunk& hunk, const FragmentFinder& script)
{
    const FragmentFinder::Found original = script.Find(hunk.original);
    const bool isReplaced = static_cast<bool>(script.Find(hunk.replacement));
    if (Contains(hunk.replacement, hunk.original))
        return {isReplaced, original.isUnique && !isReplaced};
    return {!original && isReplaced, original.isUnique};
}

/// Replaces the fragments, each of which occurs just once. They may touch but not overlap.
Evaluation ReplaceAll(const std::vector<Hunk>& hunks, std::string_view text, const FragmentFinder& script)
{
    std::vector<std::pair<std::size_t, const Hunk*>> places;
    for (const Hunk& hunk : hunks)
        places.emplace_back(script.Find(hunk.original).place, &hunk);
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
    const FragmentFinder script(text, hunks.size());
    bool allPresent = true;
    bool allApplicable = true;
    for (const Hunk& hunk : hunks) {
        const HunkState state = StateOf(hunk, script);
        allPresent = allPresent && state.present;
        allApplicable = allApplicable && state.applicable;
    }
    if (allPresent)
        return {OpState::Applied, false, {}};
    return allApplicable ? ReplaceAll(hunks, text, script) : Evaluation();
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
