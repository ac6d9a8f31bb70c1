#include "scriptorium/LiveScripts.h"

#include "connection/GameConnection.h"
#include "core/TextUtil.h"
#include "ui/IAppFrame.h"

#include <algorithm>

namespace {

constexpr std::size_t kMostPlaces = 500; ///< in one question

std::string ListCommand(GameVersion game, const ScriptPath& place)
{
    constexpr const char* kQuestions[] = {"gids root", "gids fmly", "gids gnus", "gids spcs"};
    std::string command = kQuestions[place.size()];
    for (const int number : place)
        command += ' ' + std::to_string(number);
    return GameConnection::ScriptoriumCmdFor(game, command);
}

/// Each place's numbers stand on a line of their own. Nothing when lines are missing.
std::optional<LiveScripts::Numbers> ReadLists(GameVersion game, const std::string& reply, int errorCode,
                                              std::size_t count)
{
    if (errorCode != 0 || IsEngineRejection(reply))
        return std::nullopt;
    LiveScripts::Numbers lists;
    std::size_t start = 0;
    while (lists.size() < count && start <= reply.size()) {
        const std::size_t end = std::min(reply.find('\n', start), reply.size());
        lists.push_back(ReadNumbers(game, std::string_view(reply).substr(start, end - start)));
        std::ranges::sort(lists.back());
        start = end + 1;
    }
    return lists.size() == count ? std::optional(lists) : std::nullopt;
}

} // namespace

bool LiveScripts::IsConnected() const
{
    return m_frame.GetConnection().IsConnected();
}

void LiveScripts::Send(std::string script, std::function<void(Outcome, const std::string&, int)> then)
{
    const GameVersion game = IsConnected() ? m_frame.GetGameVersion() : GameVersion::Unknown;
    if (m_game != game)
        m_executor.ConfigureForGame(game);
    m_game = game;
    m_executor.Execute(std::move(script), [then = std::move(then)](bool ok, const std::string& reply, int errorCode) {
        const Outcome failure = errorCode < 0 ? Outcome::Withdrawn : Outcome::Unreachable;
        then(ok ? Outcome::Done : failure, reply, errorCode);
    });
}

void LiveScripts::List(const std::vector<ScriptPath>& places, std::function<void(const std::optional<Numbers>&)> then)
{
    const GameVersion game = m_frame.GetGameVersion();
    const std::size_t count = std::min(places.size(), IsNewerGame(game) ? kMostPlaces : 1);
    std::string question;
    for (std::size_t i = 0; i < count; ++i)
        question += (i == 0 ? "" : "\nouts \"\\n\"\n") + ListCommand(game, places[i]);
    Send(question, [game, count, then = std::move(then)](Outcome outcome, const std::string& reply, int errorCode) {
        then(outcome == Outcome::Done ? ReadLists(game, reply, errorCode, count) : std::nullopt);
    });
}

void LiveScripts::Fetch(const ScriptKey& script, std::function<void(Outcome, const std::string&)> then)
{
    const GameVersion game = m_frame.GetGameVersion();
    Send(GameConnection::ScriptSourceCommand(game, script.family, script.genus, script.species, script.event),
         [game, then = std::move(then)](Outcome outcome, const std::string& reply, int errorCode) {
             std::vector<std::string> sources = {""};
             const bool isRefused = outcome == Outcome::Done && (errorCode != 0 || IsEngineRejection(reply));
             if (outcome == Outcome::Done && !isRefused && !GameConnection::ParseScriptSources(game, reply, sources))
                 outcome = Outcome::Unreachable; // Half a script would be taken for a whole one.
             then(outcome, outcome == Outcome::Done ? sources.front() : std::string());
         });
}

void LiveScripts::Delete(const ScriptKey& script, std::function<void(Outcome, const std::string&)> then)
{
    const GameVersion game = m_frame.GetGameVersion();
    Send("scrx " + ToString(script),
         [game, then = std::move(then)](Outcome outcome, const std::string& reply, int errorCode) {
             // The newer games say nothing when it works, the older ones may say anything.
             std::string refusal = TrimReply(reply);
             if (errorCode == 0 && !IsNewerGame(game))
                 refusal.clear();
             if (errorCode != 0 && refusal.empty())
                 refusal = "Engine reported error " + std::to_string(errorCode) + ".";
             then(outcome, outcome == Outcome::Done ? refusal : std::string());
         });
}
