#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

/// Works out a constant whole number, written as for the C preprocessor, such as "(2 << 3) + 0x10u". Comparisons and
/// conditions aren't known.
///
/// It reads from the start of the text as far as that is an expression. `AtEnd` tells whether anything follows.
class IntExprEval
{
public:
    explicit IntExprEval(std::string_view text) : m_text(text) {}

    /// False when there is no expression, or its value can't be had.
    bool bitOr(std::int64_t& value) { return Binary(0, value); }
    void skipWs();
    bool AtEnd() const { return m_position == m_text.size(); }

private:
    /// Reads operators of a level and all that bind more closely.
    bool Binary(std::size_t level, std::int64_t& value);
    /// The operator of that level that stands here, or 0. Moves past it.
    char TakeOperator(std::size_t level);
    bool Unary(std::int64_t& value);
    bool Primary(std::int64_t& value);
    bool Number(std::int64_t& value);
    bool Take(char c);

    std::string_view m_text;
    std::size_t m_position = 0;
    int m_depth = 0; ///< how many brackets and signs are open
};
