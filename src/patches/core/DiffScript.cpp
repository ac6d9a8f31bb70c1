#include "patches/core/DiffScript.h"

#include <dtl/dtl.hpp>

#include <algorithm>
#include <unordered_map>

namespace {

/// Takes just the kind of each step from the library: its positions are wrong in long scripts.
template<typename Element, typename Sequence>
std::vector<DiffStep> Compare(const Sequence& left, const Sequence& right)
{
    dtl::Diff<Element, Sequence> diff(left, right);
    diff.compose();
    const auto script = diff.getSes().getSequence();
    std::vector<DiffStep> steps;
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

} // namespace

/// Elements that stand on one side only are sure to be deleted or added. The comparison is many times faster without
/// them, so they are put back into its result.
std::vector<DiffStep> CompareLists(const std::vector<std::string_view>& left,
                                   const std::vector<std::string_view>& right)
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
    for (DiffStep step : Compare<int>(WithoutAlone(lists.left), WithoutAlone(lists.right))) {
        addAlone();
        steps.push_back(step);
        nextLeft += step == DiffStep::Added ? 0 : 1;
        nextRight += step == DiffStep::Deleted ? 0 : 1;
    }
    addAlone();
    return steps;
}

std::vector<DiffStep> CompareBytes(std::string_view left, std::string_view right)
{
    return Compare<char>(left, right);
}
