#include "patches/core/PatchGenerator.h"

#include "patches/core/PatchEvaluation.h"
#include "patches/core/ScriptAlignment.h"
#include "patches/core/TextRepeats.h"

#include <algorithm>

using WorldPatch::Evaluate;
using WorldPatch::Evaluation;
using WorldPatch::Hunk;
using WorldPatch::OpState;
using WorldPatch::PatchFile;
using WorldPatch::ScriptOp;
using WorldPatch::ScriptOpKind;

namespace PatchGenerator {

namespace {

PatchFile Alone(const ScriptOp& op)
{
    PatchFile file;
    file.ops.push_back(op);
    return file;
}

ScriptOp Reverse(const ScriptOp& op)
{
    return WorldPatch::Reversed(Alone(op)).ops.front();
}

bool Contains(std::string_view text, std::string_view piece)
{
    return text.find(piece) != std::string_view::npos;
}

bool HasLineBreak(std::string_view text)
{
    return text.find_first_of("\r\n") != std::string_view::npos;
}

/// Tells whether a change alone turns each script into the other, and is seen to have done so, by the rules of
/// `WorldPatch::Evaluate`, which itself would read both scripts whole for each of many attempts.
class SoundnessCheck
{
public:
    explicit SoundnessCheck(const Alignment& alignment)
        : m_old(alignment.oldText),
          m_new(alignment.newText),
          m_repeats(FindRepeats(m_old, m_new)),
          m_hasLineBreaks(HasLineBreak(m_old) || HasLineBreak(m_new))
    {}

    bool IsSound(const Change& change) const
    {
        const std::string_view original = change.original.In(m_old);
        const std::string_view replacement = change.replacement.In(m_new);
        if (!FitsLine(original) || !FitsLine(replacement))
            return false;
        const std::size_t oldPlace = change.original.begin;
        const std::size_t newPlace = change.replacement.begin;
        const TextRepeats& ofOld = m_repeats.ofOld;
        const TextRepeats& ofNew = m_repeats.ofNew;
        if (original.size() <= ofOld.inOld[oldPlace] || replacement.size() <= ofNew.inNew[newPlace])
            return false; // One of the two texts stands in its script twice.
        return (original.size() > ofOld.inNew[oldPlace] || Contains(replacement, original)) &&
               (replacement.size() > ofNew.inOld[newPlace] || Contains(original, replacement));
    }

private:
    /// Whether a patch can hold the text on one line.
    bool FitsLine(std::string_view text) const
    {
        return !text.empty() && text.back() != ' ' && text.back() != '\t' && !(m_hasLineBreaks && HasLineBreak(text));
    }

    const std::string_view m_old;
    const std::string_view m_new;
    const VersionRepeats m_repeats;
    const bool m_hasLineBreaks;
};

/// Each run of changes, with one common command on either side of it.
std::vector<Range> FindChanges(const std::vector<AlignmentStep>& steps)
{
    std::vector<Range> ranges;
    for (std::size_t i = 0; i < steps.size(); ++i) {
        if (steps[i].kind == DiffStep::Common)
            continue;
        const std::size_t first = i == 0 ? 0 : i - 1;
        while (i < steps.size() && steps[i].kind != DiffStep::Common)
            ++i;
        ranges.push_back({first, std::min(i, steps.size() - 1)});
    }
    return ranges;
}

/// Joins ranges that share a step. They stay in order, as none grows over the end of another.
void Merge(std::vector<Range>& ranges)
{
    std::vector<Range> merged;
    for (const Range& range : ranges) {
        if (merged.empty() || range.first > merged.back().last)
            merged.push_back(range);
        else
            merged.back() = {merged.back().first, std::max(merged.back().last, range.last)};
    }
    ranges = std::move(merged);
}

/// Extends the range on both sides to the next command that the game's script has. False when it holds all already.
bool Widen(Range& range, const std::vector<AlignmentStep>& steps)
{
    const Range before = range;
    while (range.first > 0 && steps[--range.first].kind == DiffStep::Added) {
    }
    while (range.last + 1 < steps.size() && steps[++range.last].kind == DiffStep::Added) {
    }
    return range.first != before.first || range.last != before.last;
}

/// Widens the ranges until each makes a sound hunk. False when one never does.
bool FindSoundRanges(const Alignment& alignment, std::vector<Range>& ranges)
{
    const SoundnessCheck check(alignment);
    for (bool widened = true; widened;) {
        widened = false;
        Merge(ranges);
        for (Range& range : ranges) {
            range.accepted = range.accepted || check.IsSound(FindChange(alignment, range));
            if (range.accepted)
                continue;
            if (!Widen(range, alignment.steps))
                return false;
            widened = true;
        }
    }
    return true;
}

/// Whether undoing the operation brings the game's script back.
bool ReversesWell(const ScriptOp& op, std::string_view gameScript, std::string_view editedScript)
{
    const ScriptOp reverse = Reverse(op);
    const Evaluation undone = Evaluate(reverse, true, editedScript);
    const bool restores = op.kind == ScriptOpKind::Add ? undone.removes : !undone.removes && undone.text == gameScript;
    return undone.state == OpState::WouldApply && restores &&
           Evaluate(reverse, !gameScript.empty(), gameScript).state == OpState::Applied;
}

} // namespace

Generated MakeEdit(std::string_view classifier, std::string_view gameScript, std::string_view editedScript,
                   const CAOSSyntax& syntax)
{
    Generated generated;
    generated.op.classifier = classifier;
    if (gameScript.empty()) {
        generated.reason = "the game has no script to edit";
        return generated;
    }
    if (gameScript == editedScript) {
        generated.reason = "the edited script is the same as the game's";
        generated.unchanged = true;
        return generated;
    }

    const Alignment alignment = Align(gameScript, editedScript, syntax);
    generated.normalized = alignment.newText;
    if (generated.normalized == gameScript) {
        generated.reason = "the edited script differs from the game's only in spacing";
        generated.unchanged = true;
        return generated;
    }

    std::vector<Range> ranges = FindChanges(alignment.steps);
    if (!FindSoundRanges(alignment, ranges)) {
        generated.reason = HasLineBreak(gameScript) || HasLineBreak(generated.normalized)
                               ? "the script holds a line break, which a patch file can't hold"
                               : "no part of the script around the change can be found exactly once";
        return generated;
    }
    for (const Range& range : ranges)
        generated.op.hunks.push_back(HunkFor(alignment, range));
    generated.reason = Verify(generated.op, gameScript, generated.normalized);
    return generated;
}

std::string Verify(const ScriptOp& op, std::string_view gameScript, std::string_view editedScript)
{
    const Evaluation applied = Evaluate(op, !gameScript.empty(), gameScript);
    if (applied.state != OpState::WouldApply || applied.removes || applied.text != editedScript)
        return "it wouldn't turn the game's script into the edited one";
    if (Evaluate(op, true, editedScript).state != OpState::Applied)
        return "it wouldn't count as done once applied";
    if (WorldPatch::Reversible(Alone(op)) && !ReversesWell(op, gameScript, editedScript))
        return "switching it off wouldn't bring back the game's script";
    const PatchFile read = WorldPatch::ParsePatch(FormatOp(op));
    if (!read.errors.empty() || read.ops.size() != 1 || !SameOp(read.ops[0], op))
        return "the generated patch text did not reproduce the intended operation";
    return {};
}

bool SameOp(const ScriptOp& a, const ScriptOp& b)
{
    return a.kind == b.kind && a.classifier == b.classifier && a.caos == b.caos && a.hunks == b.hunks;
}

} // namespace PatchGenerator
