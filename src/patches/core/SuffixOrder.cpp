#include "patches/core/SuffixOrder.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace {

using Places = SuffixOrder::Places;

/// Memory for what each round works out. Getting it anew would take more time than the work.
struct Room
{
    Places ends;
    Places result;
};

/// Sorts places by their ranks, of which there are `count`. Those with the same rank stay in order.
void SortByRank(Places& places, const Places& ranks, std::size_t count, Room& room)
{
    room.ends.assign(count, 0);
    for (std::size_t rank : ranks)
        ++room.ends[rank];
    std::partial_sum(room.ends.begin(), room.ends.end(), room.ends.begin());
    room.result.resize(places.size());
    for (auto place = places.rbegin(); place != places.rend(); ++place)
        room.result[--room.ends[ranks[*place]]] = *place;
    std::swap(places, room.result);
}

/// Ranks the sorted places by twice the length; equal ones share a rank. Returns how many ranks there are.
std::size_t Number(const Places& places, Places& ranks, std::size_t half, Room& room)
{
    const auto secondHalf = [&](std::size_t place) {
        return place + half < ranks.size() ? ranks[place + half] + 1 : 0;
    };
    room.result.resize(ranks.size());
    std::size_t rank = 0;
    room.result[places.front()] = rank;
    for (std::size_t i = 1; i < places.size(); ++i) {
        const std::size_t before = places[i - 1];
        const std::size_t place = places[i];
        if (ranks[before] != ranks[place] || secondHalf(before) != secondHalf(place))
            ++rank;
        room.result[place] = rank;
    }
    std::swap(ranks, room.result);
    return rank + 1;
}

} // namespace

SuffixOrder::SuffixOrder(Places text) : m_places(text.size()), m_ranks(std::move(text))
{
    const std::size_t size = m_ranks.size();
    Room room;
    std::iota(m_places.begin(), m_places.end(), 0);
    SortByRank(m_places, m_ranks, *std::ranges::max_element(m_ranks) + 1, room);
    // Each round compares twice as many characters, by the ranks that their halves have already.
    Places bySecondHalf;
    for (std::size_t length = 1; Number(m_places, m_ranks, length / 2, room) < size; length *= 2) {
        bySecondHalf.clear();
        for (std::size_t i = size - std::min(length, size); i < size; ++i)
            bySecondHalf.push_back(i);
        for (std::size_t place : m_places) {
            if (place >= length)
                bySecondHalf.push_back(place - length);
        }
        std::swap(m_places, bySecondHalf);
        SortByRank(m_places, m_ranks, size, room);
    }
}
