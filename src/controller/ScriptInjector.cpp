#include "controller/ScriptInjector.h"

#include "connection/EngineTarget.h"
#include "controller/GameSession.h"
#include "controller/InjectReport.h"
#include "controller/InjectToast.h"
#include "core/Preferences.h"
#include "editor/CaosEditorPanel.h"
#include "editor/ScriptEditors.h"
#include "ui/CommandIds.h"
#include "ui/IAppFrame.h"

#include <wx/frame.h>
#include <wx/msgdlg.h>
#include <wx/stc/stc.h>

#include <utility>

ScriptInjector::ScriptInjector(IAppFrame& frame, GameSession& game, InjectToast& toast)
    : m_frame(frame), m_game(game), m_toast(toast)
{
    CommandTable& commands = frame.GetCommands();
    commands.Add(
        ID_InjectScript, [this] { InjectWhole(); }, [this] { return CanInject(false); });
    constexpr std::pair<int, InjectChoice> kChoices[] = {
        {ID_InjectInstall, {.install = true}},
        {ID_InjectEvents, {.events = true}},
        {ID_InjectInstallAndEvents, {.install = true, .events = true}},
        {ID_InjectRemove, {.remove = true}},
    };
    for (const auto& [id, choice] : kChoices)
        commands.Add(
            id, [this, choice = choice] { InjectSections(choice); }, [this] { return CanInject(true); });
}

bool ScriptInjector::CanInject(bool bySections) const
{
    const CaosEditorPanel* editor = GetActiveEditor(m_frame);
    return editor && !editor->IsPlainText() && TakesSections(m_frame.GetGameVersion()) == bySections && !m_isBusy &&
           !m_frame.GetServices().IsScriptoriumOffline();
}

void ScriptInjector::InjectWhole()
{
    if (CanInject(false))
        Begin(*GetActiveEditor(m_frame), [](const wxString& text) { return PlanWholeInjection(text); });
}

void ScriptInjector::InjectSections(const InjectChoice& choice)
{
    const GameVersion game = m_frame.GetGameVersion();
    if (CanInject(true))
        Begin(*GetActiveEditor(m_frame),
              [&](const wxString& text) { return PlanSectionInjection(text, game, choice); });
}

void ScriptInjector::Begin(CaosEditorPanel& editor, const std::function<InjectPlan(const wxString&)>& makePlan)
{
    m_script = EditorScript::From(editor);
    m_checkedFor = m_frame.GetGameVersion();
    editor.GetTextControl().SetFocus();
    if (CheckScript(m_frame, m_script) == CheckResult::Errors)
        return;

    InjectPlan plan = makePlan(editor.GetText());
    m_order = {m_checkedFor, EngineTarget::Current(), 0, std::move(plan.steps), {}};
    if (!plan.error.empty())
        return Refuse(plan.error);
    if (m_order.steps.empty())
        return Report(m_order.steps, {});

    m_isBusy = true;
    m_task.Run([order = m_order, userIsAsked = Preferences::Current().confirmReplaceScript](
                   const std::stop_token& stop) { return SurveyGame(order, userIsAsked, stop); },
               [this](const GameSurvey& survey) { m_isBusy = Continue(survey); });
}

bool ScriptInjector::Continue(const GameSurvey& survey)
{
    if (EngineTarget::Current() != m_order.copy || !IsSameGameFamily(m_frame.GetGameVersion(), m_order.game)) {
        Refuse("Not injected. Another game was chosen meanwhile.");
        return false;
    }
    if (survey.game == GameVersion::Unknown) {
        m_game.ReportUnreachable();
        return false;
    }
    m_game.Adopt(survey.game);
    if (m_frame.GetGameVersion() != m_checkedFor && CheckScript(m_frame, m_script) == CheckResult::Errors)
        return false;
    if (survey.unanswered) {
        const InjectResult unreachable;
        Report(std::span(m_order.steps).subspan(*survey.unanswered, 1), {&unreachable, 1});
        return false;
    }

    m_order.game = survey.game;
    m_order.port = survey.port;
    m_order.installed = survey.installed;
    if (Preferences::Current().confirmReplaceScript)
        std::erase_if(m_order.steps, [this](const InjectStep& step) { return !MayReplace(step); });
    if (m_order.steps.empty()) {
        Report(m_order.steps, {});
        return false;
    }
    m_task.Run([order = m_order](const std::stop_token& stop) { return CarryOut(order, stop); },
               [this](const std::vector<InjectResult>& results) {
                   m_isBusy = false;
                   Report(m_order.steps, results);
               });
    return true;
}

bool ScriptInjector::MayReplace(const InjectStep& step) const
{
    if (!step.key || !m_order.installed.contains(*step.key))
        return true;
    return wxMessageBox("A script for classifier " + ToString(*step.key) +
                            " already exists in the scriptorium. Do you want to replace it?",
                        "Replace Script", wxYES_NO | wxICON_QUESTION, m_frame.GetFrame()) == wxYES;
}

void ScriptInjector::Report(std::span<const InjectStep> steps, std::span<const InjectResult> results)
{
    const InjectReport report = DescribeInjection(m_script.title, steps, results);
    for (const wxString& line : report.outputs)
        m_frame.AppendOutput(line);
    for (const wxString& line : report.errors)
        m_frame.AppendError(line);
    if (!report.toast.empty())
        m_toast.Show(report.toast);
    if (report.hasNewEvents && !m_frame.GetServices().IsScriptoriumOffline())
        m_frame.GetServices().ScriptoriumRefresh();
}

void ScriptInjector::Refuse(const wxString& reason)
{
    m_frame.AppendError("[" + m_script.title + "]: " + reason);
}
