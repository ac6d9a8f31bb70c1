#include "controller/ScriptInjector.h"

ScriptInjector::ScriptInjector(IAppFrame& frame, GameSession& game, InjectToast& toast)
    : m_frame(frame), m_game(game), m_toast(toast)
{}

void ScriptInjector::InjectWhole() {}

void ScriptInjector::InjectSections(bool, bool, bool) {}

ScriptInjector::CheckResult ScriptInjector::CheckActiveEditor()
{
    return CheckResult::Errors;
}

void ScriptInjector::ReportCheck() {}
