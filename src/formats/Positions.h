#pragma once

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <optional>
#include <utility>
#include <vector>

/// The item at a position in a list of a document, or null when the list has none there.
template<typename List>
auto ItemAt(List& list, int position) -> decltype(list.data())
{
    const bool isThere = position >= 0 && static_cast<std::size_t>(position) < list.size();
    return isThere ? &list[static_cast<std::size_t>(position)] : nullptr;
}

/// Positions in a list of a document, each once and in ascending order: what is to be removed from it.
class Positions
{
public:
    Positions() = default;
    Positions(std::initializer_list<int> positions)
    {
        for (int position : positions)
            Insert(position);
    }

    void Insert(int position)
    {
        const auto place = std::ranges::lower_bound(m_positions, position);
        if (place == m_positions.end() || *place != position)
            m_positions.insert(place, position);
    }

    bool Contains(int position) const { return std::ranges::binary_search(m_positions, position); }
    bool Empty() const { return m_positions.empty(); }
    std::size_t Size() const { return m_positions.size(); }
    auto begin() const { return m_positions.begin(); }
    auto end() const { return m_positions.end(); }

    /// Drops the positions that a list of this size doesn't have.
    void Restrict(std::size_t listSize)
    {
        std::erase_if(m_positions, [listSize](int position) {
            return position < 0 || static_cast<std::size_t>(position) >= listSize;
        });
    }

    /// Where the item that is at `position` now stands after the removal; nothing when it is removed itself.
    std::optional<int> AfterRemoval(int position) const
    {
        const auto place = std::ranges::lower_bound(m_positions, position);
        if (place != m_positions.end() && *place == position)
            return std::nullopt;
        return position - static_cast<int>(place - m_positions.begin());
    }

    /// Removes the items at these positions. Positions that the list doesn't have are ignored.
    template<typename Item>
    void RemoveFrom(std::vector<Item>& list) const
    {
        std::size_t kept = 0;
        for (std::size_t i = 0; i < list.size(); ++i) {
            if (Contains(static_cast<int>(i)))
                continue;
            if (kept != i)
                list[kept] = std::move(list[i]);
            ++kept;
        }
        list.erase(list.begin() + static_cast<std::ptrdiff_t>(kept), list.end());
    }

    /// Keeps a document's order list true when these items of one kind are removed: their entries go, and the others
    /// still name the same items. An entry has the members `kind` and `index`.
    template<typename Entry, typename Kind>
    void RemoveFromOrder(std::vector<Entry>& order, Kind kind) const
    {
        std::erase_if(order, [&](const Entry& entry) { return entry.kind == kind && Contains(entry.index); });
        for (Entry& entry : order)
            if (entry.kind == kind)
                entry.index = *AfterRemoval(entry.index);
    }

private:
    std::vector<int> m_positions;
};
