// What applying a patch would do to each script, in words and as a preview.

#include "core/TextUtil.h"
#include "patches/core/PatchStatus.h"

#include <algorithm>
#include <set>
#include <tuple>

using WorldPatch::Evaluation;
using WorldPatch::Hunk;
using WorldPatch::OpState;
using WorldPatch::PatchFile;
using WorldPatch::ScriptOp;
using WorldPatch::ScriptOpKind;

namespace PatchStatus {

namespace {

/// Makes the reasons fit the kind of script.
struct Wording
{
    std::string_view missing; ///< why a script that doesn't exist can't be edited
    std::string_view noun;
};

constexpr Wording kGameScript = {"the game has no such script", "the game's script"};
constexpr Wording kRemoveScript = {"the agent has no remove script", "the remove script"};

std::string Quoted(std::string_view text)
{
    return '"' + std::string(text) + '"';
}

bool Matches(const OpStatus& status)
{
    return status.state == OpState::WouldApply || status.state == OpState::Applied;
}

OpStatus StatusOfScript(std::string text)
{
    OpStatus status;
    status.present = !text.empty();
    status.gameText = std::move(text);
    return status;
}

std::string ExplainMissing(std::string_view fragment)
{
    return Quoted(fragment) + " isn't in the script";
}

/// Why an edit doesn't fit a script that exists. Each of its hunks is tried alone.
std::string ExplainEdit(const std::vector<Hunk>& hunks, const std::string& script)
{
    const Hunk* open = nullptr; // the first that is still to be replaced
    bool isPartlyApplied = false;
    for (const Hunk& hunk : hunks) {
        const OpState state = WorldPatch::Evaluate({ScriptOpKind::Edit, {}, {hunk}, {}}, true, script).state;
        if (state == OpState::CannotApply) {
            const std::size_t count = WorldPatch::CountOf(script, hunk.original);
            return count == 0 ? ExplainMissing(hunk.original)
                              : Quoted(hunk.original) + " is in the script " + std::to_string(count) + " times";
        }
        isPartlyApplied = isPartlyApplied || state == OpState::Applied;
        if (state == OpState::WouldApply && !open)
            open = &hunk;
    }
    if (isPartlyApplied && open)
        return "Some changes are already present. " + Quoted(open->original) + " still needs to be replaced";
    return "two of its \"-\" fragments overlap in the script";
}

std::string Explain(const ScriptOp& op, const OpStatus& status, const Wording& wording)
{
    if (op.kind == ScriptOpKind::Edit)
        return status.present ? ExplainEdit(op.hunks, status.gameText) : std::string(wording.missing);
    if (op.kind != ScriptOpKind::Remove)
        return "the game has a different script there";
    const auto missing = std::ranges::find_if(
        op.hunks, [&](const Hunk& hunk) { return status.gameText.find(hunk.original) == std::string::npos; });
    return missing == op.hunks.end() ? std::string() : ExplainMissing(missing->original);
}

/// Finds out what the script was like before an operation that has been applied to it.
void PreviewApplied(const ScriptOp& op, OpStatus& status, const Wording& wording)
{
    PatchFile alone;
    alone.ops.push_back(op);
    if (!Reversible(alone)) {
        status.note = op.kind == ScriptOpKind::Remove
                          ? "This removal can't be undone. No original script is available to preview."
                          : "An empty \"+\" line can't be undone, so there's no earlier script to show.";
        return;
    }
    Evaluation earlier = Evaluate(Reversed(alone).ops.front(), status.present, status.gameText);
    if (earlier.state != OpState::WouldApply) {
        status.note =
            "Reversing this operation on " + std::string(wording.noun) + " didn't recover an earlier version.";
        return;
    }
    status.hasPreview = true;
    status.beforeExists = !earlier.removes;
    status.before = std::move(earlier.text);
    status.afterExists = status.present;
    status.after = status.gameText;
}

/// `isMatched` tells that an earlier operation fits the same script, or has been applied to it.
OpStatus Evaluated(const ScriptOp& op, OpStatus status, bool isMatched, const Wording& wording)
{
    Evaluation evaluation = Evaluate(op, status.present, status.gameText);
    status.state = evaluation.state;
    if (!Matches(status)) {
        status.reason = Explain(op, status, wording);
    } else if (isMatched) {
        status.state = OpState::Skipped;
    } else if (status.state == OpState::Applied) {
        PreviewApplied(op, status, wording);
    } else {
        status.hasPreview = true;
        status.beforeExists = status.present;
        status.before = status.gameText;
        status.afterExists = !evaluation.removes;
        status.after = std::move(evaluation.text);
    }
    return status;
}

/// What a patch waits for: the first of its needs that isn't met.
std::string ExplainWaiting(const PatchFile& file, const GameScripts& scripts)
{
    for (const WorldPatch::Need& need : file.needs) {
        const auto script = scripts.find(need.classifier);
        if (script == scripts.end() || script->second.empty())
            return "until the game has script " + need.classifier;
        for (const std::string& fragment : need.fragments) {
            if (script->second.find(fragment) == std::string::npos)
                return "until script " + need.classifier + " holds " + Quoted(fragment);
        }
    }
    return {};
}

} // namespace

Report Check(const PatchFile& file, const GameScripts& scripts)
{
    Report report;
    const bool isPlanned = PlanFile(file, ReaderOf(scripts), report.plan);
    const std::string waiting = isPlanned && report.plan.waiting ? ExplainWaiting(file, scripts) : std::string();

    std::set<std::string_view> matched; // scripts that an operation fits
    for (const ScriptOp& op : file.ops) {
        const auto script = scripts.find(op.classifier);
        OpStatus status = StatusOfScript(script == scripts.end() ? std::string() : script->second);
        if (!isPlanned || script == scripts.end())
            status.reason = "the game's script wasn't read";
        else if (!report.plan.waiting)
            status = Evaluated(op, std::move(status), matched.contains(op.classifier), kGameScript);
        else
            std::tie(status.state, status.reason) = std::tuple(OpState::Waiting, waiting);
        if (Matches(status))
            matched.insert(op.classifier);
        report.ops.push_back(std::move(status));
    }
    for (std::size_t i = 0; i < file.ops.size(); ++i)
        report.ops[i].alsoMatched =
            report.ops[i].state == OpState::CannotApply && matched.contains(file.ops[i].classifier);
    return report;
}

std::vector<std::vector<CobMatch>> CheckCobEdits(const PatchFile& file, std::span<const CobRemoveScript> scripts)
{
    std::vector<bool> isMatched(scripts.size());
    std::vector<std::vector<CobMatch>> matches;
    for (const WorldPatch::CobEdit& edit : file.cobEdits) {
        const ScriptOp op = {ScriptOpKind::Edit, {}, edit.hunks, {}};
        std::vector<CobMatch>& found = matches.emplace_back();
        for (std::size_t i = 0; i < scripts.size(); ++i) {
            if (TrimEnd(scripts[i].agentName, " ") != edit.agentName)
                continue;
            OpStatus status = StatusOfScript(scripts[i].text);
            if (file.needs.empty())
                status = Evaluated(op, std::move(status), isMatched[i], kRemoveScript);
            else
                status.reason = "the file also has needs lines";
            isMatched[i] = isMatched[i] || Matches(status);
            found.push_back({i, std::move(status)});
        }
    }
    for (std::vector<CobMatch>& found : matches) {
        for (CobMatch& match : found)
            match.status.alsoMatched = match.status.state == OpState::CannotApply && isMatched[match.scriptIndex];
    }
    return matches;
}

} // namespace PatchStatus
