#include "connection/GameConnection.h"
#include "connection/GameReply.h"

#include <algorithm>

namespace {

/// The command followed by numbers, each after a blank.
std::string Command(std::string text, std::initializer_list<int> numbers)
{
    for (int number : numbers)
        text.append(" ").append(std::to_string(number));
    return text;
}

} // namespace

GameConnection::Numbers GameConnection::GetFamilies()
{
    return ListNumbers("gids root");
}

GameConnection::Numbers GameConnection::GetGenera(int family)
{
    return ListNumbers(Command("gids fmly", {family}));
}

GameConnection::Numbers GameConnection::GetSpecies(int family, int genus)
{
    return ListNumbers(Command("gids gnus", {family, genus}));
}

GameConnection::Numbers GameConnection::GetEvents(int family, int genus, int species)
{
    return ListNumbers(Command("gids spcs", {family, genus, species}));
}

GameConnection::Numbers GameConnection::ListNumbers(const std::string& command)
{
    std::string reply;
    int errorCode = 0;
    if (!Execute(ScriptoriumCmdFor(m_game, command), reply, errorCode))
        return std::nullopt;
    return ParseNumberList(m_game, reply, errorCode);
}

GameConnection::Numbers GameConnection::ParseNumberList(GameVersion game, const std::string& reply, int errorCode)
{
    if (errorCode != 0 || IsEngineRejection(reply))
        return std::nullopt;
    std::vector<int> numbers = ReadNumbers(game, reply);
    if (numbers.empty() && !TrimReply(reply).empty())
        return std::nullopt; // Who takes that for an empty list replaces scripts unasked.
    std::sort(numbers.begin(), numbers.end());
    return numbers;
}

std::optional<std::string> GameConnection::GetScript(int family, int genus, int species, int event)
{
    std::string reply;
    int errorCode = 0;
    std::vector<std::string> scripts;
    if (!Execute(ScriptSourceCommand(m_game, family, genus, species, event), reply, errorCode) || errorCode != 0 ||
        !ParseScriptSources(m_game, reply, scripts))
        return std::nullopt;
    return scripts.front();
}

bool GameConnection::DeleteScript(int family, int genus, int species, int event, std::string* error)
{
    std::string reply;
    int errorCode = 0;
    std::string reason;
    if (!Execute(Command("scrx", {family, genus, species, event}), reply, errorCode)) {
        reason = kNoAnswer;
    } else if (SilentCommandFailed(errorCode, reply)) {
        reason = TrimReply(reply);
        if (reason.empty())
            reason = "Engine reported error " + std::to_string(errorCode) + ".";
    }
    if (reason.empty())
        return true;
    if (error)
        *error = reason;
    return false;
}

std::string GameConnection::ScriptoriumCmdFor(GameVersion game, const std::string& command)
{
    return IsNewerGame(game) ? command : "dde: " + command;
}

std::string GameConnection::ScriptSourceCommand(GameVersion game, int family, int genus, int species, int event)
{
    if (!IsNewerGame(game))
        return Command("dde: scrp", {family, genus, species, event});
    return Command("sets va00 sorc", {family, genus, species, event}) + "\noutv strl va00\nouts \" \"\nouts va00";
}

bool GameConnection::ParseScriptSources(GameVersion game, const std::string& reply, std::vector<std::string>& scripts)
{
    scripts.clear();
    if (!IsNewerGame(game)) {
        scripts.push_back(reply);
        return true;
    }
    std::optional<std::vector<std::string>> sources = ReadSources(reply, 1);
    if (sources)
        scripts = std::move(*sources);
    return sources.has_value();
}

std::string GameConnection::StripPipes(std::string text)
{
    std::erase(text, '|');
    return text;
}
