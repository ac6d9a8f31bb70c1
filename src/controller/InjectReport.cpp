#include "controller/InjectReport.h"

#include "connection/GameReply.h"
#include "core/GameText.h"

#include <algorithm>

namespace {

wxString DescribeFailure(const InjectStep& step, const InjectResult& result)
{
    wxString text;
    if (result.outcome == InjectResult::Unreachable) {
        text = kNoAnswer;
    } else {
        const wxString code = wxString::Format("Error %d", result.errorCode);
        const wxString reason = DecodeGameText(TrimReply(result.reply));
        if (step.label.empty())
            text = code + ": " + reason;
        else
            text = reason.empty() ? code : reason;
    }
    if (result.remark.empty())
        return text;
    return text + (text.EndsWith(".") ? " " : ". ") + result.remark;
}

/// How many scripts of each kind were accepted, such as "1 install script, 2 event scripts".
wxString Summarize(std::span<const InjectStep> steps, std::span<const InjectResult> results)
{
    constexpr std::pair<ScriptSectionKind, const char*> kinds[] = {{ScriptSectionKind::Install, "install script"},
                                                                   {ScriptSectionKind::Event, "event script"},
                                                                   {ScriptSectionKind::Remove, "remove script"}};
    wxString summary;
    for (const auto& [kind, name] : kinds) {
        const auto count = std::ranges::count(steps.first(results.size()), kind, &InjectStep::kind);
        if (count > 0)
            summary +=
                wxString::Format("%s%d %s%s", summary.empty() ? "" : ", ", int(count), name, count == 1 ? "" : "s");
    }
    return summary;
}

} // namespace

wxString StepPrefix(const wxString& title, const InjectStep& step)
{
    return "[" + title + "]" + (step.label.empty() ? "" : " " + step.label) + ": ";
}

InjectReport DescribeInjection(const wxString& title, std::span<const InjectStep> steps,
                               std::span<const InjectResult> results)
{
    InjectReport report;
    for (std::size_t i = 0; i < results.size(); ++i) {
        const wxString prefix = StepPrefix(title, steps[i]);
        const InjectResult& result = results[i];
        const bool isEvent = steps[i].kind == ScriptSectionKind::Event;
        if (result.outcome != InjectResult::Accepted) {
            report.errors.push_back(prefix + DescribeFailure(steps[i], result));
            if (result.outcome == InjectResult::Unreachable && !result.reply.empty())
                report.outputs.push_back(prefix + DecodeGameText(result.reply) + " (the reply broke off)");
            if (!result.lostScript.empty())
                report.outputs.push_back(prefix + DecodeGameText(result.lostScript));
            continue;
        }
        report.hasNewEvents |= isEvent;
        // What an event script's installation prints means nothing to the user.
        if (!result.reply.empty() && (!isEvent || steps[i].label.empty()))
            report.outputs.push_back(prefix + DecodeGameText(result.reply));
    }
    const std::size_t unsent = steps.size() - results.size();
    if (unsent > 0 && !results.empty() && results.back().outcome == InjectResult::Unreachable)
        report.errors.back() +=
            wxString::Format("\n%zu more script%s not sent.", unsent, unsent == 1 ? " was" : "s were");
    if (report.errors.empty()) {
        const bool isWhole = !steps.empty() && steps[0].label.empty();
        const wxString summary = Summarize(steps, results);
        report.toast = summary.empty() ? wxString("Nothing was injected.")
                       : isWhole       ? wxString("Script injected.")
                                       : "Injected " + summary + ".";
    }
    return report;
}
