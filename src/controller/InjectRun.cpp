#include "controller/InjectRun.h"

#include "connection/GameConnection.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <map>
#include <tuple>

namespace {

constexpr const char* kOldScriptRemains = "The old script is still in the game.";

InjectResult Send(GameConnection& game, const InjectStep& step)
{
    InjectResult result;
    if (!game.Execute(step.command, result.reply, result.errorCode))
        return result;
    const bool isSilent = step.kind == ScriptSectionKind::Event;
    const bool refused =
        isSilent ? game.SilentCommandFailed(result.errorCode, result.reply)
                 : result.errorCode != 0 || (IsNewerGame(game.GetGameVersion()) && IsEngineRejection(result.reply));
    result.outcome = refused ? InjectResult::Refused : InjectResult::Accepted;
    return result;
}

/// Installs a script again from the source that the game gave for it.
bool Reinstall(GameConnection& game, const ScriptKey& key, std::string_view source)
{
    const std::vector<CAOSToken> tokens = TokenizeCAOS(source);
    const char* end = tokens.empty() ? "endm" : tokens.back().IsWord("endm") ? "" : ",endm";
    InjectStep step;
    step.kind = ScriptSectionKind::Event;
    step.command = "scrp " + ToString(key) + " " + std::string(Trim(source)) + end;
    return Send(game, step).outcome == InjectResult::Accepted;
}

std::optional<std::string> ReadScript(GameConnection& game, const ScriptKey& key)
{
    return game.GetScript(key.family, key.genus, key.species, key.event);
}

/// Sends an event script to a game that keeps the old one unless that is removed first.
InjectResult Replace(GameConnection& game, const InjectStep& step)
{
    const ScriptKey& key = *step.key;
    const std::optional<std::string> old = ReadScript(game, key);
    if (!old)
        return {};
    std::string reason;
    const bool removed = game.DeleteScript(key.family, key.genus, key.species, key.event, &reason);
    InjectResult result = Send(game, step);
    if (result.outcome == InjectResult::Accepted) {
        if (!removed && ReadScript(game, key) == old)
            return {InjectResult::Refused, 0, reason, kOldScriptRemains, {}};
        return result;
    }

    const std::string present = ReadScript(game, key).value_or(std::string());
    if (!present.empty() && present != *old) {
        result.remark = "The new script is in the game all the same.";
    } else if (!present.empty() || Reinstall(game, key, *old)) {
        result.remark = kOldScriptRemains;
    } else {
        result.remark = "The old script is no longer in the game. Its text is in the output pane.";
        result.lostScript = *old;
    }
    return result;
}

} // namespace

GameSurvey SurveyGame(const InjectOrder& order, bool userIsAsked, const std::stop_token& stop)
{
    GameSurvey survey;
    GameConnection game(stop);
    if (!game.ConnectToGame(order.game, order.copy))
        return survey;
    survey.game = game.GetGameVersion();
    survey.port = game.GetPort();
    if (IsNewerGame(survey.game) && !userIsAsked)
        return survey;

    std::map<std::tuple<int, int, int>, std::vector<int>> events; // by classifier
    for (std::size_t i = 0; i < order.steps.size(); ++i) {
        if (!order.steps[i].key)
            continue;
        const ScriptKey& key = *order.steps[i].key;
        const std::tuple classifier(key.family, key.genus, key.species);
        if (!events.contains(classifier)) {
            GameConnection::Numbers numbers = game.GetEvents(key.family, key.genus, key.species);
            if (!numbers) {
                survey.unanswered = i;
                return survey;
            }
            events[classifier] = std::move(*numbers);
        }
        if (std::ranges::count(events[classifier], key.event) > 0)
            survey.installed.insert(key);
    }
    return survey;
}

std::vector<InjectResult> CarryOut(const InjectOrder& order, const std::stop_token& stop)
{
    std::vector<InjectResult> results;
    GameConnection game(stop);
    if (!game.ConnectToGame(order.game, order.copy, order.port) || game.GetGameVersion() != order.game)
        return {InjectResult()};

    for (const InjectStep& step : order.steps) {
        if (stop.stop_requested())
            break;
        if (IsNewerGame(order.game) || !step.key || !order.installed.contains(*step.key)) {
            results.push_back(Send(game, step));
        } else {
            GameConnection unstopped;
            unstopped.PrepareForGame(order.game, order.copy, order.port);
            results.push_back(Replace(unstopped, step));
        }
        if (results.back().outcome == InjectResult::Unreachable)
            break;
    }
    return results;
}
