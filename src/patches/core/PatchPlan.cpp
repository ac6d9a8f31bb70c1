#include "patches/core/PatchPlan.h"

#include "patches/core/PatchEvaluation.h"

#include <algorithm>
#include <map>

namespace WorldPatch {

namespace {

bool IsMet(const Need& need, const std::string& script)
{
    return !script.empty() && std::ranges::all_of(need.fragments, [&](const std::string& fragment) {
        return script.find(fragment) != std::string::npos;
    });
}

/// The first operation that fits the script, or has been applied to it, decides.
void PlanScript(const std::string& classifier, const std::vector<const ScriptOp*>& ops, const std::string& script,
                FilePlan& plan)
{
    for (const ScriptOp* op : ops) {
        Evaluation evaluation = Evaluate(*op, !script.empty(), script);
        if (evaluation.state == OpState::WouldApply)
            plan.changes.push_back({classifier, evaluation.removes, script, std::move(evaluation.text)});
        if (evaluation.state != OpState::CannotApply)
            return;
    }
    plan.conflicts.push_back(classifier);
}

/// Makes the change once the old script is removed. Returns what went wrong.
std::string_view InstallAndCheck(const PlannedChange& change, const ScriptRunner& runner)
{
    if (!change.removes && !InstallScript(change.classifier, change.after, runner))
        return "couldn't reach the game after removing the old script";
    std::string script;
    if (!ReadScript(change.classifier, runner, script))
        return "couldn't read the new script back";
    return script == change.after ? "" : "the script read back differently";
}

} // namespace

bool PlanFile(const PatchFile& file, const ScriptRunner& runner, FilePlan& plan)
{
    plan = {};
    std::string script;
    for (const Need& need : file.needs) {
        if (!ReadScript(need.classifier, runner, script))
            return false;
        if (!IsMet(need, script)) {
            plan.waiting = true;
            return true;
        }
    }

    std::map<std::string_view, std::vector<const ScriptOp*>> opsOfScript;
    for (const ScriptOp& op : file.ops)
        opsOfScript[op.classifier].push_back(&op);
    for (const ScriptOp& op : file.ops) {
        const std::vector<const ScriptOp*>& ops = opsOfScript[op.classifier];
        if (ops.front() != &op)
            continue;
        if (!ReadScript(op.classifier, runner, script))
            return false;
        PlanScript(op.classifier, ops, script, plan);
    }

    if (!plan.changes.empty() || (file.ops.empty() && file.genomeEdits.empty()))
        plan.run = file.run;
    return true;
}

bool ApplyChange(const PlannedChange& change, const ScriptRunner& runner, std::string& message)
{
    std::string script;
    if (!ReadScript(change.classifier, runner, script)) {
        message = "couldn't read the script before applying the change";
        return false;
    }
    if (script != change.before) {
        message = "the script changed after it was checked; left it alone";
        return false;
    }
    std::string_view problem = "couldn't reach the game";
    const auto install = [&] {
        problem = InstallAndCheck(change, runner);
        return problem.empty() ? Installed::Yes : Installed::No;
    };
    const Replacement result = ReplaceScript(change.classifier, change.before, install, runner);
    if (result == Replacement::Done)
        return true;
    message = problem;
    if (result == Replacement::OldRestored)
        message += ", so the old one was restored";
    else if (result == Replacement::OldLost)
        message += ", and the old one could not be restored";
    return false;
}

} // namespace WorldPatch
