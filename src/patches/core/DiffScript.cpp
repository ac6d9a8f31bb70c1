#include "patches/core/DiffScript.h"

#include <dtl/dtl.hpp>

#include <algorithm>
#include <cstdint>
#include <span>
#include <unordered_map>

namespace {

using Steps = std::vector<DiffStep>;

/// Compares elements for the library, which can't be stopped otherwise: once it has met more unequal ones than the
/// effort allows, or is told to stop, all count as equal, and it comes to an end at once.
template<typename Element>
class LimitedCompare : public dtl::Compare<Element>
{
public:
    LimitedCompare(std::size_t& effort, const std::stop_token& stop) : m_effort(effort), m_stop(stop) {}

    bool impl(const Element& left, const Element& right) const override
    {
        if (m_effort == 0 || left == right)
            return true;
        --m_effort;
        if (m_effort % kStopCheck == 0 && m_stop.stop_requested())
            m_effort = 0;
        return false;
    }

private:
    static constexpr std::size_t kStopCheck = 1 << 20; ///< Looking more often would slow the comparison down.

    std::size_t& m_effort;
    const std::stop_token& m_stop;
};

/// Takes just the kind of each step from the library: its positions are wrong in long scripts.
template<typename Element, typename Sequence>
std::optional<Steps> Compare(const Sequence& left, const Sequence& right, std::size_t& effort,
                             const std::stop_token& stop = {})
{
    dtl::Diff<Element, Sequence, LimitedCompare<Element>> diff(left, right, LimitedCompare<Element>(effort, stop));
    diff.compose();
    if (effort == 0)
        return std::nullopt;
    const auto script = diff.getSes().getSequence();
    Steps steps;
    steps.reserve(script.size());
    for (const auto& [element, info] : script)
        steps.push_back(static_cast<DiffStep>(info.type));
    return steps;
}

constexpr int kAlone = -1; ///< the number of an element that the other list lacks

struct NumberedLists
{
    std::vector<int> left;
    std::vector<int> right;
};

/// Gives equal elements equal numbers.
NumberedLists Number(const std::vector<std::string_view>& left, const std::vector<std::string_view>& right)
{
    NumberedLists lists;
    std::unordered_map<std::string_view, int> numbers;
    for (std::string_view element : left)
        lists.left.push_back(numbers.try_emplace(element, static_cast<int>(numbers.size())).first->second);

    std::vector<bool> shared(numbers.size());
    for (std::string_view element : right) {
        const auto found = numbers.find(element);
        lists.right.push_back(found == numbers.end() ? kAlone : found->second);
        if (found != numbers.end())
            shared[static_cast<std::size_t>(found->second)] = true;
    }
    for (int& number : lists.left) {
        if (!shared[static_cast<std::size_t>(number)])
            number = kAlone;
    }
    return lists;
}

std::vector<int> WithoutAlone(std::vector<int> numbers)
{
    std::erase(numbers, kAlone);
    return numbers;
}

/// The places of an element on both sides.
struct Pair
{
    std::size_t left = 0;
    std::size_t right = 0;
};

/// The elements that occur once on each side, in the order of the left one.
std::vector<Pair> FindUniquePairs(const std::vector<int>& left, const std::vector<int>& right)
{
    struct Element
    {
        int leftCount = 0;
        int rightCount = 0;
        std::size_t right = 0;
    };
    std::unordered_map<int, Element> elements;
    for (int number : left)
        ++elements[number].leftCount;
    for (std::size_t i = 0; i < right.size(); ++i) {
        Element& element = elements[right[i]];
        ++element.rightCount;
        element.right = i;
    }
    std::vector<Pair> pairs;
    for (std::size_t i = 0; i < left.size(); ++i) {
        const Element& element = elements[left[i]];
        if (element.leftCount == 1 && element.rightCount == 1)
            pairs.push_back({i, element.right});
    }
    return pairs;
}

/// As many of the pairs as can stand beside each other at once.
std::vector<Pair> KeepInOrder(const std::vector<Pair>& pairs)
{
    constexpr std::size_t kNone = SIZE_MAX;
    std::vector<std::size_t> lasts; ///< of all rows of each length the one that ends first on the right: its last pair
    std::vector<std::size_t> before(pairs.size(), kNone);
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        const auto last =
            std::ranges::lower_bound(lasts, pairs[i].right, {}, [&](std::size_t pair) { return pairs[pair].right; });
        if (last != lasts.begin())
            before[i] = *(last - 1);
        if (last == lasts.end())
            lasts.push_back(i);
        else
            *last = i;
    }
    std::vector<Pair> kept;
    for (std::size_t i = lasts.empty() ? kNone : lasts.back(); i != kNone; i = before[i])
        kept.push_back(pairs[i]);
    std::ranges::reverse(kept);
    return kept;
}

/// The library gives up on lists that differ too much, and then finds hardly anything in common. Such lists are cut at
/// the elements that occur once, and compared piece by piece.
Steps CompareNumbers(const std::vector<int>& left, const std::vector<int>& right, const std::stop_token& stop)
{
    std::size_t effort = dtl::MAX_CORDINATES_SIZE;
    if (std::optional<Steps> steps = Compare<int>(left, right, effort))
        return std::move(*steps);

    Steps steps;
    Pair begin;
    const auto addPiece = [&](const Pair& end) {
        if (stop.stop_requested())
            return;
        const auto leftPiece = std::span(left).subspan(begin.left, end.left - begin.left);
        const auto rightPiece = std::span(right).subspan(begin.right, end.right - begin.right);
        std::size_t noLimit = SIZE_MAX;
        const auto piece = Compare<int>(std::vector(leftPiece.begin(), leftPiece.end()),
                                        std::vector(rightPiece.begin(), rightPiece.end()), noLimit, stop);
        if (piece)
            steps.insert(steps.end(), piece->begin(), piece->end());
    };
    for (const Pair& pair : KeepInOrder(FindUniquePairs(left, right))) {
        addPiece(pair);
        steps.push_back(DiffStep::Common);
        begin = {pair.left + 1, pair.right + 1};
    }
    addPiece({left.size(), right.size()});
    return steps;
}

} // namespace

/// Elements that stand on one side only are sure to be deleted or added. The comparison is many times faster without
/// them, so they are put back into its result.
std::vector<DiffStep> CompareLists(const std::vector<std::string_view>& left,
                                   const std::vector<std::string_view>& right, const std::stop_token& stop)
{
    const NumberedLists lists = Number(left, right);
    std::vector<DiffStep> steps;
    std::size_t nextLeft = 0;
    std::size_t nextRight = 0;
    const auto addAlone = [&] {
        for (; nextLeft < left.size() && lists.left[nextLeft] == kAlone; ++nextLeft)
            steps.push_back(DiffStep::Deleted);
        for (; nextRight < right.size() && lists.right[nextRight] == kAlone; ++nextRight)
            steps.push_back(DiffStep::Added);
    };
    for (DiffStep step : CompareNumbers(WithoutAlone(lists.left), WithoutAlone(lists.right), stop)) {
        addAlone();
        steps.push_back(step);
        nextLeft += step == DiffStep::Added ? 0 : 1;
        nextRight += step == DiffStep::Deleted ? 0 : 1;
    }
    addAlone();
    return steps;
}

std::optional<std::vector<DiffStep>> CompareBytes(std::string_view left, std::string_view right, std::size_t& effort)
{
    return Compare<char>(left, right, effort);
}
