#include "support/StandInWorld.h"

#include "caos/CAOSToken.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <functional>
#include <set>

namespace {

/// A value of the little language: a number, a text or an agent.
struct Value
{
    enum Kind
    {
        Integer,
        Text,
        Agent
    };
    Kind kind = Integer;
    int number = 0; ///< also the agent's unid, -1 for none
    std::string text = {};
};

std::string Unquote(std::string_view literal)
{
    std::string text;
    const std::string_view inner = literal.substr(1, literal.size() < 2 ? 0 : literal.size() - 2);
    const bool escapes = literal.front() == '"';
    for (std::size_t i = 0; i < inner.size(); ++i) {
        if (!escapes || inner[i] != '\\' || i + 1 == inner.size()) {
            text += inner[i];
            continue;
        }
        const char next = inner[++i];
        text += next == 'n' ? '\n' : next == 't' ? '\t' : next;
    }
    return text;
}

class Run
{
public:
    Run(StandInWorld& world, std::string_view script) : m_world(world), m_script(script)
    {
        for (const CAOSToken& token : TokenizeCAOS(script))
            if (token.kind != CAOSToken::Comment && token.kind != CAOSToken::Newline)
                m_tokens.push_back(token);
    }

    StandInResult All()
    {
        if (Word() == "scrp")
            Install();
        while (!AtEnd())
            Statement(Take());
        if (!m_refusal.empty())
            return {false, m_refusal};
        return {true, m_output};
    }

private:
    using Statements = std::map<std::string, void (Run::*)(), std::less<>>;

    bool AtEnd() const { return m_at >= m_tokens.size(); }
    std::string Word() const { return AtEnd() ? std::string() : ToLower(m_tokens[m_at].text); }
    std::string Take()
    {
        std::string word = Word();
        ++m_at;
        return word;
    }
    void Refuse(const std::string& why)
    {
        if (m_refusal.empty())
            m_refusal = why;
        m_at = m_tokens.size();
    }

    void Print(const std::string& text)
    {
        m_output += text;
        if (m_world.game == GameVersion::Creatures2)
            m_output += '|';
    }

    int TakeInt()
    {
        const Value value = TakeValue();
        if (value.kind != Value::Integer)
            Refuse("Incompatible type: Decimal expected");
        return value.number;
    }

    StandInKey TakeKey()
    {
        StandInKey key;
        for (int& part : key)
            part = TakeInt();
        return key;
    }

    StandInAgent* Find(int unid)
    {
        const auto found = std::find_if(m_world.agents.begin(), m_world.agents.end(),
                                        [&](const StandInAgent& agent) { return agent.unid == unid; });
        return found == m_world.agents.end() ? nullptr : &*found;
    }

    Value Agent(int unid) { return {Value::Agent, Find(unid) ? unid : -1}; }

    Value OfTarget(int StandInAgent::*field)
    {
        const StandInAgent* target = Find(m_target);
        if (!target)
            Refuse("Invalid TARG: the command needs a target");
        return {Value::Integer, target ? target->*field : 0};
    }

    Value OfRunningScript(std::size_t part)
    {
        const StandInAgent* target = Find(m_target);
        if (!target)
            Refuse("Invalid TARG: the command needs a target");
        return {Value::Integer, target ? target->running[part] : -1};
    }

    int Count(int family, int genus, int species) const
    {
        return static_cast<int>(std::count_if(m_world.agents.begin(), m_world.agents.end(),
                                              [&](const StandInAgent& a) { return Is(a, family, genus, species); }));
    }

    static bool Is(const StandInAgent& agent, int family, int genus, int species)
    {
        return (!family || agent.family == family) && (!genus || agent.genus == genus) &&
               (!species || agent.species == species);
    }

    Value TakeValue()
    {
        if (AtEnd()) {
            Refuse("Expected numeric rvalue");
            return {};
        }
        const CAOSToken& token = m_tokens[m_at];
        const std::string word = Take();
        if (token.kind == CAOSToken::Number) {
            int number = 0;
            TryParseInt(token.text, number);
            return {Value::Integer, number};
        }
        if (token.kind == CAOSToken::String || token.kind == CAOSToken::ByteString)
            return {Value::Text, 0, Unquote(token.text)};
        return NamedValue(word);
    }

    Value NamedValue(const std::string& word)
    {
        static const std::map<std::string, int StandInAgent::*> ofTarget = {
            {"fmly", &StandInAgent::family}, {"gnus", &StandInAgent::genus}, {"spcs", &StandInAgent::species},
            {"unid", &StandInAgent::unid},   {"posx", &StandInAgent::x},     {"posy", &StandInAgent::y}};
        if (const auto found = ofTarget.find(word); found != ofTarget.end())
            return OfTarget(found->second);

        static const std::map<std::string, std::size_t> ofScript = {{"codf", 0}, {"codg", 1}, {"cods", 2}, {"code", 3}};
        if (const auto found = ofScript.find(word); found != ofScript.end())
            return OfRunningScript(found->second);

        static const std::map<std::string, std::function<Value(Run&)>> others = {
            {"null",
             [](Run&) {
                 return Value{Value::Agent, -1};
             }},
            {"ownr",
             [](Run&) {
                 return Value{Value::Agent, -1};
             }},
            {"targ", [](Run& run) { return run.Agent(run.m_target); }},
            {"hots", [](Run& run) { return run.Agent(run.m_world.pointed); }},
            {"hotr", [](Run& run) { return run.Agent(run.m_world.pointed); }},
            {"tack", [](Run& run) { return run.Agent(run.m_world.tacked); }},
            {"agnt", [](Run& run) { return run.Agent(run.TakeInt()); }},
            {"codp", [](Run&) { return Value{}; }},
            {"mopx",
             [](Run&) {
                 return Value{Value::Integer, 120};
             }},
            {"mopy",
             [](Run&) {
                 return Value{Value::Integer, 80};
             }},
            {"paws",
             [](Run& run) {
                 return Value{Value::Integer, run.m_world.paused};
             }},
            {"paus",
             [](Run& run) {
                 return Value{Value::Integer, run.m_world.paused};
             }},
            {"vrsn",
             [](Run& run) {
                 return Value{Value::Integer, run.m_world.engineVersion};
             }},
            {"totl",
             [](Run& run) {
                 const int family = run.TakeInt(), genus = run.TakeInt(), species = run.TakeInt();
                 return Value{Value::Integer, run.Count(family, genus, species)};
             }},
            {"eame",
             [](Run& run) {
                 const bool edition = run.TakeValue().text == "engine_community_edition";
                 return Value{Value::Integer, edition ? run.m_world.communityEdition : 0};
             }},
            {"strl",
             [](Run& run) {
                 return Value{Value::Integer, static_cast<int>(run.TakeValue().text.size())};
             }},
            {"sorc",
             [](Run& run) {
                 return Value{Value::Text, 0, run.Source(run.TakeKey())};
             }},
        };
        if (const auto found = others.find(word); found != others.end())
            return found->second(*this);

        int number = 0;
        if (word.size() == 4 && word.starts_with("va") && TryParseInt(std::string_view(word).substr(2), number))
            return m_variables[number];
        Refuse("Invalid command " + word);
        return {};
    }

    std::string Source(const StandInKey& key) const
    {
        const auto found = m_world.scripts.find(key);
        return found == m_world.scripts.end() ? std::string() : found->second;
    }

    bool Compare(const Value& a, const std::string& sign, const Value& b)
    {
        const int order = a.kind == Value::Text ? a.text.compare(b.text) : a.number - b.number;
        static const std::map<std::string, bool (*)(int)> signs = {
            {"=", [](int o) { return o == 0; }},  {"eq", [](int o) { return o == 0; }},
            {"<>", [](int o) { return o != 0; }}, {"ne", [](int o) { return o != 0; }},
            {"<", [](int o) { return o < 0; }},   {"lt", [](int o) { return o < 0; }},
            {">", [](int o) { return o > 0; }},   {"gt", [](int o) { return o > 0; }},
            {"<=", [](int o) { return o <= 0; }}, {"le", [](int o) { return o <= 0; }},
            {">=", [](int o) { return o >= 0; }}, {"ge", [](int o) { return o >= 0; }}};
        const auto found = signs.find(sign);
        if (found == signs.end()) {
            Refuse("Invalid command " + sign);
            return false;
        }
        return found->second(order);
    }

    /// Goes behind the word that closes the block, or behind `orElse` on the same level.
    void SkipTo(const std::string& open, const std::string& close, const std::string& orElse = {})
    {
        for (int depth = 0; !AtEnd();) {
            const std::string word = Take();
            if (word == open)
                ++depth;
            else if ((word == close || (!orElse.empty() && word == orElse)) && depth == 0)
                return;
            else if (word == close)
                --depth;
        }
    }

    void Statement(const std::string& word)
    {
        static const Statements statements = {
            {"inst", &Run::Nothing},   {"endi", &Run::Nothing},  {"endm", &Run::Nothing},     {"dde:", &Run::Nothing},
            {"outv", &Run::PrintInt},  {"putv", &Run::PrintInt}, {"outs", &Run::PrintText},   {"puts", &Run::PrintText},
            {"gids", &Run::List},      {"scrx", &Run::Remove},   {"scrp", &Run::PrintSource}, {"sets", &Run::Assign},
            {"setv", &Run::Assign},    {"seta", &Run::Assign},   {"doif", &Run::If},          {"else", &Run::Else},
            {"enum", &Run::Enumerate}, {"next", &Run::Next},     {"targ", &Run::Target},      {"rtar", &Run::AnyTarget},
            {"kill", &Run::Kill},      {"stop", &Run::Stop},     {"dbg:", &Run::Debug},       {"cmrt", &Run::Ignored},
            {"new:", &Run::New}};
        const auto found = statements.find(word);
        if (found == statements.end())
            Refuse("Invalid command " + word);
        else
            (this->*found->second)();
    }

    void Nothing() {}
    void Ignored() { TakeInt(); }
    void Stop() { m_at = m_tokens.size(); }
    void PrintInt() { Print(std::to_string(TakeInt())); }
    void PrintText()
    {
        const Value value = TakeValue();
        if (value.kind != Value::Text)
            Refuse("Incompatible type: String expected");
        Print(value.text);
    }
    void PrintSource() { Print(Source(TakeKey())); }

    void Install()
    {
        Take();
        const StandInKey key = TakeKey();
        if (!m_refusal.empty())
            return;
        const std::size_t from = m_tokens[m_at - 1].End();
        const bool ended = m_at < m_tokens.size() && ToLower(m_tokens.back().text) == "endm";
        const std::size_t to = ended ? m_tokens.back().offset : m_script.size();
        std::string_view body = Trim(m_script.substr(from, to - from));
        while (body.starts_with(','))
            body = Trim(body.substr(1));
        while (body.ends_with(','))
            body = Trim(body.substr(0, body.size() - 1));
        m_world.scripts[key] = body;
        Stop();
    }

    void Remove()
    {
        const StandInKey key = TakeKey();
        if (m_refusal.empty() && m_world.scripts.erase(key) == 0)
            Refuse("Script not found");
    }

    void List()
    {
        static const std::map<std::string, std::size_t> levels = {{"root", 0}, {"fmly", 1}, {"gnus", 2}, {"spcs", 3}};
        const std::string level = Take();
        if (level == "dump" && m_world.listsInBulk)
            return ListAll();
        const auto found = levels.find(level);
        if (found == levels.end())
            return Refuse("Invalid command gids " + level);
        StandInKey wanted = {};
        for (std::size_t i = 0; i < found->second; ++i)
            wanted[i] = TakeInt();
        std::set<int> numbers;
        for (const auto& [key, source] : m_world.scripts)
            if (std::equal(key.begin(), key.begin() + found->second, wanted.begin()))
                numbers.insert(key[found->second]);
        if (m_world.game == GameVersion::Creatures2) {
            for (int number : numbers)
                Print(std::to_string(number));
            return;
        }
        std::string text;
        for (int number : numbers)
            text += std::to_string(number) + ' ';
        Print(text);
    }

    void ListAll()
    {
        std::string text = "GIDS1\n";
        for (const auto& [key, source] : m_world.scripts)
            text += std::to_string(key[0]) + ' ' + std::to_string(key[1]) + ' ' + std::to_string(key[2]) + ' ' +
                    std::to_string(key[3]) + '\n';
        Print(text);
    }

    void Assign()
    {
        const std::string name = Take();
        int number = 0;
        if (!name.starts_with("va") || !TryParseInt(std::string_view(name).substr(2), number))
            return Refuse("Invalid command " + name);
        m_variables[number] = TakeValue();
    }

    void If()
    {
        const Value left = TakeValue();
        const std::string sign = Take();
        if (!Compare(left, sign, TakeValue()))
            SkipTo("doif", "endi", "else");
    }
    void Else() { SkipTo("doif", "endi"); }

    void Enumerate()
    {
        const int family = TakeInt(), genus = TakeInt(), species = TakeInt();
        m_waiting.clear();
        for (const StandInAgent& agent : m_world.agents)
            if (Is(agent, family, genus, species))
                m_waiting.push_back(agent.unid);
        m_loop = m_at;
        std::reverse(m_waiting.begin(), m_waiting.end());
        if (m_waiting.empty())
            SkipTo("enum", "next");
        else
            Next();
    }
    void Next()
    {
        if (m_waiting.empty()) {
            m_target = -1;
            return;
        }
        m_target = m_waiting.back();
        m_waiting.pop_back();
        m_at = m_loop;
    }

    void Target() { m_target = TakeValue().number; }
    void AnyTarget()
    {
        const int family = TakeInt(), genus = TakeInt(), species = TakeInt();
        m_target = -1;
        for (const StandInAgent& agent : m_world.agents)
            if (Is(agent, family, genus, species))
                m_target = agent.unid;
    }
    void Kill()
    {
        const int unid = TakeValue().number;
        if (std::erase_if(m_world.agents, [&](const StandInAgent& agent) { return agent.unid == unid; }) == 0)
            Refuse("Invalid TARG: there is no such agent");
    }
    void New()
    {
        Take(); // the kind of agent
        StandInAgent agent{TakeInt(), TakeInt(), TakeInt()};
        TakeValue(); // its pictures
        while (!AtEnd() && m_tokens[m_at].kind == CAOSToken::Number)
            Take();
        for (const StandInAgent& other : m_world.agents)
            agent.unid = std::max(agent.unid, other.unid + 1);
        m_target = agent.unid;
        m_world.agents.push_back(agent);
    }

    void Debug()
    {
        static const std::map<std::string, std::function<void(Run&)>> commands = {
            {"paws", [](Run& run) { run.m_world.paused = true; }},
            {"play", [](Run& run) { run.m_world.paused = false; }},
            {"tock", [](Run& run) { ++run.m_world.ticks; }},
            {"tack",
             [](Run& run) {
                 run.m_world.tacked = run.TakeValue().number;
                 ++run.m_world.ticks;
             }},
            {"flsh", [](Run&) {}},
            {"cpro", [](Run&) {}},
            {"prof", [](Run& run) { run.Print("family,genus,species,event,time\n2,15,1000,9,12\n"); }},
            {"html", [](Run& run) { run.Print(run.TakeInt() ? "<html>By category</html>" : "<html>By name</html>"); }},
            {"ctag", [](Run& run) { run.m_world.contextTags = run.TakeInt() != 0; }},
            {"outs", [](Run& run) { run.m_world.debugLines.push_back("[-1 -1 -1 -1] " + run.TakeValue().text); }},
            {"poll", [](Run& run) { run.Poll(); }},
        };
        const std::string name = Take();
        const auto found = commands.find(name);
        if (found == commands.end())
            Refuse("Invalid command dbg: " + name);
        else
            found->second(*this);
    }

    void Poll()
    {
        std::string text;
        for (const std::string& line : m_world.debugLines) {
            const std::size_t tag = line.starts_with('[') && !m_world.contextTags ? line.find("] ") : std::string::npos;
            text += (tag == std::string::npos ? line : line.substr(tag + 2)) + '\n';
        }
        m_world.debugLines.clear();
        Print(text);
    }

    StandInWorld& m_world;
    std::string_view m_script;
    std::vector<CAOSToken> m_tokens;
    std::size_t m_at = 0;
    std::string m_output;
    std::string m_refusal;
    int m_target = -1;
    std::map<int, Value> m_variables;
    std::vector<int> m_waiting; ///< agents that the loop still has to visit, the next one last
    std::size_t m_loop = 0;
};

} // namespace

StandInWorld StandInWorld::Sample(GameVersion game)
{
    StandInWorld world;
    world.game = game;
    const std::string say = IsNewerGame(game) ? "outs \"Boing\"\n" : "dde: puts [Boing]\n";
    world.scripts = {
        {{2, 15, 1000, 9}, "inst\n" + say + "setv va00 12\ndoif va00 gt 10\nsetv va00 0\nendi\n"},
        {{2, 15, 1000, 10}, "* thrown\nsetv va00 1\n"},
        {{2, 21, 5, 1}, "inst\nsetv ov00 1\n"},
        {{3, 1, 2, 1}, "setv va01 3\n"},
    };
    world.agents = {
        {2, 15, 1000, 101, 300, 40, {2, 15, 1000, 9}}, {2, 15, 1000, 102, 320, 40}, {2, 21, 5, 103, 10, 20}};
    world.pointed = 101;
    world.debugLines = {"[2 15 1000 9 5] Boing", "[-1 -1 -1 -1] The world is loaded"};
    return world;
}

StandInResult RunInStandInWorld(StandInWorld& world, std::string_view script)
{
    return Run(world, script).All();
}
