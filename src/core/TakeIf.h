#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <iterator>

/// Takes what fits out of a queue. The order stays.
template<typename Item, typename Condition>
std::deque<Item> TakeIf(std::deque<Item>& queue, Condition fits)
{
    const auto taken = std::ranges::stable_partition(queue, std::not_fn(fits));
    std::deque<Item> items(std::make_move_iterator(taken.begin()), std::make_move_iterator(taken.end()));
    queue.erase(taken.begin(), taken.end());
    return items;
}
