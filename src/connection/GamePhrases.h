#pragma once

#include "core/GameVersion.h"

#include <initializer_list>
#include <string>
#include <string_view>

class CAOSSyntax;

/// How a game's own CAOS says what every game can do.
class GamePhrases
{
public:
    explicit GamePhrases(GameVersion game) : m_game(game) {}

    /// The command that prints a number: "outv", or "dde: putv" for Creatures 1 and 2.
    std::string_view ValuePrinter() const { return IsOld() ? "dde: putv" : "outv"; }
    /// The command that prints a text: "outs", or "dde: puts" for Creatures 1 and 2.
    std::string_view TextPrinter() const { return IsOld() ? "dde: puts" : "outs"; }

    /// Prints the value of a numeric expression.
    std::string PrintValue(std::string_view expression) const;
    /// Prints the text itself, which may not hold the character that ends a literal.
    std::string PrintText(std::string_view text) const;
    /// Prints several numbers with a blank between them. The commands are joined by `join`.
    std::string PrintValues(std::initializer_list<std::string_view> expressions, std::string_view join = " ") const;

    std::string_view Equal() const { return IsOld() ? "eq" : "="; }
    std::string_view NotEqual() const { return IsOld() ? "ne" : "<>"; }

    /// The command that puts an agent into a variable.
    std::string_view SetAgent() const { return IsOld() ? "setv" : "seta"; }
    /// What stands for no agent.
    std::string_view NoAgent() const { return m_game == GameVersion::Creatures1 ? "0" : "null"; }

    /// The word for the agent under the mouse pointer: "hotr" where a community edition knows it, otherwise "hots".
    static std::string_view PointerAgent(bool communityEdition, const CAOSSyntax& syntax);

private:
    bool IsOld() const { return m_game == GameVersion::Creatures1 || m_game == GameVersion::Creatures2; }

    GameVersion m_game;
};
