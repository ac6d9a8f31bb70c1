#pragma once

#include <cstddef>
#include <optional>
#include <vector>

/// The item at a position in a list of a document, or null when the list has none there.
template<typename List>
auto ItemAt(List& list, int position) -> decltype(list.data())
{
    const bool isThere = position >= 0 && static_cast<std::size_t>(position) < list.size();
    return isThere ? &list[static_cast<std::size_t>(position)] : nullptr;
}

/// Removes the item at a position that the list has.
template<typename List>
void RemoveAt(List& list, int position)
{
    list.erase(list.begin() + position);
}

/// Where the item at `position` stands after another one of its list was removed; nothing when it is that one.
inline std::optional<int> AfterRemoval(int position, int removed)
{
    if (position == removed)
        return std::nullopt;
    return position > removed ? position - 1 : position;
}

/// Keeps a document's order list true when an item of one kind is removed: its entry goes, and the others still name
/// the same items. An entry has the members `kind` and `index`.
template<typename Entry, typename Kind>
void RemoveFromOrder(std::vector<Entry>& order, Kind kind, int removed)
{
    std::erase_if(order, [&](const Entry& entry) { return entry.kind == kind && entry.index == removed; });
    for (Entry& entry : order)
        if (entry.kind == kind && entry.index > removed)
            --entry.index;
}
