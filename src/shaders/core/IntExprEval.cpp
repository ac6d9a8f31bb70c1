#include "shaders/core/IntExprEval.h"

#include "core/TextUtil.h"

#include <charconv>
#include <iterator>
#include <limits>

namespace {

constexpr int kDeepest = 256;
constexpr std::int64_t kSmallest = std::numeric_limits<std::int64_t>::min();
constexpr std::int64_t kLargestShift = 62;

/// The operators by how closely they bind, the loosest first. "<" and ">" stand for shifts.
constexpr std::string_view kLevels[] = {"|", "^", "&", "<>", "+-", "*/%"};

/// False when the result isn't defined or doesn't fit.
bool Apply(char operation, std::int64_t& left, std::int64_t right)
{
    const bool canDivide = right != 0 && !(left == kSmallest && right == -1);
    const bool canShift = right >= 0 && right <= kLargestShift;
    switch (operation) {
    case '|':
        left |= right;
        return true;
    case '^':
        left ^= right;
        return true;
    case '&':
        left &= right;
        return true;
    case '<':
        return canShift && !__builtin_mul_overflow(left, std::int64_t{1} << right, &left);
    case '>':
        left >>= canShift ? right : 0;
        return canShift;
    case '+':
        return !__builtin_add_overflow(left, right, &left);
    case '-':
        return !__builtin_sub_overflow(left, right, &left);
    case '*':
        return !__builtin_mul_overflow(left, right, &left);
    case '/':
        left /= canDivide ? right : 1;
        return canDivide;
    default:
        left %= canDivide ? right : 1;
        return canDivide;
    }
}

} // namespace

void IntExprEval::skipWs()
{
    m_position = std::min(m_text.find_first_not_of(kWhiteSpace, m_position), m_text.size());
}

bool IntExprEval::Take(char c)
{
    if (!m_text.substr(m_position).starts_with(c))
        return false;
    ++m_position;
    return true;
}

char IntExprEval::TakeOperator(std::size_t level)
{
    skipWs();
    const std::string_view rest = m_text.substr(m_position);
    if (rest.empty() || kLevels[level].find(rest[0]) == std::string_view::npos)
        return 0;
    const bool isDouble = rest.size() > 1 && rest[1] == rest[0];
    const bool isShift = rest[0] == '<' || rest[0] == '>';
    const bool isLogical = isDouble && (rest[0] == '|' || rest[0] == '&');
    if (isLogical || (isShift && !isDouble))
        return 0;
    m_position += isShift ? 2 : 1;
    return rest[0];
}

bool IntExprEval::Binary(std::size_t level, std::int64_t& value)
{
    const auto operand = [&](std::int64_t& result) {
        return level + 1 < std::size(kLevels) ? Binary(level + 1, result) : Unary(result);
    };
    if (!operand(value))
        return false;
    while (const char operation = TakeOperator(level)) {
        std::int64_t right = 0;
        if (!operand(right) || !Apply(operation, value, right))
            return false;
    }
    return true;
}

bool IntExprEval::Unary(std::int64_t& value)
{
    skipWs();
    const char sign = m_position < m_text.size() ? m_text[m_position] : '\0';
    if (sign != '+' && sign != '-' && sign != '~')
        return Primary(value);
    ++m_position;
    if (++m_depth > kDeepest || !Unary(value))
        return false;
    --m_depth;
    if (sign == '~')
        value = ~value;
    return sign != '-' || !__builtin_sub_overflow(std::int64_t{0}, value, &value);
}

bool IntExprEval::Primary(std::int64_t& value)
{
    if (!Take('('))
        return Number(value);
    if (++m_depth > kDeepest || !bitOr(value))
        return false;
    --m_depth;
    skipWs();
    return Take(')');
}

bool IntExprEval::Number(std::int64_t& value)
{
    const std::string_view rest = m_text.substr(m_position);
    const bool isHex = rest.starts_with("0x") || rest.starts_with("0X");
    const char* const begin = rest.data() + (isHex ? 2 : 0);
    std::uint64_t number = 0; // `from_chars` reads no sign for an unsigned number.
    const auto [end, error] = std::from_chars(begin, rest.data() + rest.size(), number, isHex ? 16 : 10);
    if (error != std::errc() || number > std::numeric_limits<std::int64_t>::max())
        return false;
    value = static_cast<std::int64_t>(number);
    m_position += static_cast<std::size_t>(end - rest.data());
    if (!Take('u'))
        Take('U');
    return true;
}
