#pragma once

#include <cstddef>
#include <vector>

/// The places of a text in the alphabetical order of what stands there, down to its end. Finding it takes nearly linear
/// time, however often the text repeats itself.
class SuffixOrder
{
public:
    using Places = std::vector<std::size_t>;

    /// The text isn't empty, and its characters are small numbers.
    explicit SuffixOrder(Places text);

    const Places& GetPlaces() const { return m_places; }
    /// Where each place stands in the order.
    const Places& GetRanks() const { return m_ranks; }

private:
    Places m_places;
    Places m_ranks;
};
