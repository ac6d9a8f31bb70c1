#include "caos/TickBoundaries.h"

#include "caos/CAOSToken.h"
#include "caos/StatementRoles.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <string>
#include <tuple>
#include <unordered_map>

namespace {

/// Statements that the newer engines run in one tick outside of instant mode.
constexpr int kStatementsPerTick = 5;
constexpr int kMaxCallDepth = 16;

struct TokenRange
{
    std::size_t begin = 0;
    std::size_t end = 0;
};

/// Where the script stands in its tick.
struct TickState
{
    bool inst = false; ///< in instant mode
    int budget = 1;    ///< statements left, in the newer engines

    auto operator<=>(const TickState&) const = default;
};

class TickBoundaryAnalyzer
{
public:
    TickBoundaryAnalyzer(std::string_view text, const CAOSSyntax& syntax, GameVersion game)
        : m_tokens(TokenizeCode(text)), m_roles(FindTokenRoles(m_tokens, syntax)), m_isNewerGame(IsNewerGame(game))
    {}

    std::vector<int> Run()
    {
        const std::size_t mainEnd = FindSubroutines();
        TickState state;
        Walk({0, mainEnd}, state, 0);
        std::sort(m_lines.begin(), m_lines.end());
        m_lines.erase(std::unique(m_lines.begin(), m_lines.end()), m_lines.end());
        return std::move(m_lines);
    }

private:
    bool IsStatement(std::size_t position, std::string_view word) const
    {
        return m_roles[position].kind == TokenRole::Statement && m_tokens[position].IsWord(word);
    }

    /// Notes the body of each subroutine. Returns where the main script ends.
    std::size_t FindSubroutines()
    {
        std::size_t mainEnd = m_tokens.size();
        TokenRange* open = nullptr;
        for (std::size_t i = 0; i < m_tokens.size(); ++i) {
            const bool opens = IsStatement(i, "subr");
            const bool endsScript = IsStatement(i, "endm");
            if (endsScript)
                mainEnd = std::min(mainEnd, i);
            if (open && (opens || endsScript || IsStatement(i, "retn"))) {
                open->end = i;
                open = nullptr;
            }
            if (opens && i + 1 < m_tokens.size()) {
                open = &m_subroutines[ToLower(m_tokens[i + 1].text)];
                *open = {i + 2, m_tokens.size()};
            }
        }
        return mainEnd;
    }

    void Walk(TokenRange range, TickState& state, int depth)
    {
        for (std::size_t i = range.begin; i < range.end; ++i) {
            if (m_roles[i].kind != TokenRole::Statement)
                continue;
            if (IsStatement(i, "inst"))
                state.inst = true;
            else if (IsStatement(i, "slow"))
                Slow(i, state);
            else if (IsStatement(i, "gsub"))
                Call(i + 1, state, depth);
            else if (!IsStatement(i, "subr") && !IsStatement(i, "retn") && !IsStatement(i, "endm"))
                Count(i, state);
        }
    }

    void Slow(std::size_t position, TickState& state)
    {
        state.inst = false;
        if (m_isNewerGame)
            Spend(position, state);
        else
            Report(position);
    }

    void Count(std::size_t position, TickState& state)
    {
        const CAOSCommandInfo* info = m_roles[position].info;
        if (!info || (info->type != CAOSTokenType::Command && info->type != CAOSTokenType::Flow))
            return;
        const bool yields = info->tickBehavior == "next";
        if (!m_isNewerGame) {
            if (yields && !state.inst)
                Report(position);
        } else if (yields) {
            state = {false, kStatementsPerTick};
            Report(position);
        } else if (!state.inst) {
            Spend(position, state);
        }
    }

    void Spend(std::size_t position, TickState& state)
    {
        if (--state.budget < 1) {
            Report(position);
            state.budget = kStatementsPerTick;
        }
    }

    void Report(std::size_t position) { m_lines.push_back(m_tokens[position].line - 1); }

    /// Follows a call. The same call in the same state is walked once, and no call into itself.
    void Call(std::size_t label, TickState& state, int depth)
    {
        if (label >= m_tokens.size() || depth >= kMaxCallDepth)
            return;
        const auto subroutine = m_subroutines.find(ToLower(m_tokens[label].text));
        if (subroutine == m_subroutines.end() || m_active.contains(subroutine->first))
            return;

        const auto [known, isNew] = m_results.try_emplace({subroutine->first, state, depth}, state);
        if (!isNew) {
            state = known->second;
            return;
        }
        m_active.insert(subroutine->first);
        Walk(subroutine->second, state, depth + 1);
        m_active.erase(subroutine->first);
        known->second = state;
    }

    std::vector<CAOSToken> m_tokens; ///< without comments and line breaks
    std::vector<TokenRole> m_roles;
    const bool m_isNewerGame;
    std::unordered_map<std::string, TokenRange> m_subroutines; ///< by label, in lower case
    std::map<std::tuple<std::string_view, TickState, int>, TickState> m_results;
    std::set<std::string_view> m_active;
    std::vector<int> m_lines;
};

} // namespace

std::vector<int> FindTickBoundaries(std::string_view text, const CAOSSyntax& syntax, GameVersion game)
{
    return TickBoundaryAnalyzer(text, syntax, game).Run();
}
