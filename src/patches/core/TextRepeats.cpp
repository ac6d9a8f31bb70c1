#include "patches/core/TextRepeats.h"

#include <algorithm>
#include <numeric>

namespace {

using Places = std::vector<std::size_t>;

/// The places of a text in the alphabetical order of what stands there, down to its end.
class SuffixOrder
{
public:
    explicit SuffixOrder(const std::vector<std::size_t>& text) : m_places(text.size()), m_ranks(text)
    {
        std::iota(m_places.begin(), m_places.end(), 0);
        SortByRank(m_places, *std::ranges::max_element(text) + 1);
        // Each round compares twice as many characters, by the ranks that their halves have already.
        for (std::size_t length = 1; Number(length / 2) < text.size(); length *= 2) {
            Places bySecondHalf;
            bySecondHalf.reserve(text.size());
            for (std::size_t i = text.size() - std::min(length, text.size()); i < text.size(); ++i)
                bySecondHalf.push_back(i);
            for (std::size_t place : m_places) {
                if (place >= length)
                    bySecondHalf.push_back(place - length);
            }
            m_places = std::move(bySecondHalf);
            SortByRank(m_places, text.size());
        }
    }

    const Places& GetPlaces() const { return m_places; }
    const Places& GetRanks() const { return m_ranks; }

private:
    /// Keeps the order of places with the same rank.
    void SortByRank(Places& places, std::size_t ranks) const
    {
        Places ends(ranks);
        for (std::size_t rank : m_ranks)
            ++ends[rank];
        std::partial_sum(ends.begin(), ends.end(), ends.begin());
        Places sorted(places.size());
        for (auto place = places.rbegin(); place != places.rend(); ++place)
            sorted[--ends[m_ranks[*place]]] = *place;
        places = std::move(sorted);
    }

    /// Ranks the sorted places anew; equal ones share a rank. Returns how many ranks there are.
    std::size_t Number(std::size_t half)
    {
        const auto secondHalf = [&](std::size_t place) {
            return place + half < m_ranks.size() ? m_ranks[place + half] + 1 : 0;
        };
        Places ranks(m_ranks.size());
        std::size_t rank = 0;
        for (std::size_t i = 1; i < m_places.size(); ++i) {
            const std::size_t before = m_places[i - 1];
            const std::size_t place = m_places[i];
            if (m_ranks[before] != m_ranks[place] || secondHalf(before) != secondHalf(place))
                ++rank;
            ranks[place] = rank;
        }
        m_ranks = std::move(ranks);
        return rank + 1;
    }

    Places m_places;
    Places m_ranks;
};

/// How many characters each place, in alphabetical order, shares with the one before it.
std::vector<std::size_t> CountShared(const std::vector<std::size_t>& text, const SuffixOrder& order)
{
    std::vector<std::size_t> shared(text.size());
    std::size_t length = 0;
    for (std::size_t place = 0; place < text.size(); ++place) {
        const std::size_t rank = order.GetRanks()[place];
        if (rank == 0) {
            length = 0;
            continue;
        }
        const std::size_t before = order.GetPlaces()[rank - 1];
        while (std::max(place, before) + length < text.size() && text[place + length] == text[before + length])
            ++length;
        shared[rank] = length;
        length -= length > 0 ? 1 : 0;
    }
    return shared;
}

} // namespace

VersionRepeats FindRepeats(std::string_view oldText, std::string_view newText)
{
    // The texts end in signs of their own, so that nothing goes on from one into the other.
    std::vector<std::size_t> both;
    both.reserve(oldText.size() + newText.size() + 2);
    const auto add = [&](std::string_view text, std::size_t end) {
        for (char c : text)
            both.push_back(static_cast<unsigned char>(c) + std::size_t{2});
        both.push_back(end);
    };
    add(oldText, 0);
    add(newText, 1);

    const SuffixOrder order(both);
    const std::vector<std::size_t> shared = CountShared(both, order);
    TextRepeats found{std::vector<std::size_t>(both.size()), std::vector<std::size_t>(both.size())};
    // The most alike place of either text is the next one in alphabetical order, on one side or the other.
    std::size_t withOld = 0;
    std::size_t withNew = 0;
    const auto visit = [&](std::size_t rank) {
        const std::size_t place = order.GetPlaces()[rank];
        found.inOld[place] = std::max(found.inOld[place], withOld);
        found.inNew[place] = std::max(found.inNew[place], withNew);
        (place <= oldText.size() ? withOld : withNew) = both.size();
    };
    const auto pass = [&](std::size_t sharedLength) {
        withOld = std::min(withOld, sharedLength);
        withNew = std::min(withNew, sharedLength);
    };
    for (std::size_t rank = 0; rank < both.size(); ++rank) {
        pass(shared[rank]);
        visit(rank);
    }
    withOld = withNew = 0;
    for (std::size_t rank = both.size(); rank-- > 0;) {
        visit(rank);
        pass(shared[rank]);
    }

    const auto cut = [&](std::size_t begin, std::size_t size) {
        const auto part = [&](const std::vector<std::size_t>& lengths) {
            const auto first = lengths.begin() + static_cast<std::ptrdiff_t>(begin);
            return std::vector<std::size_t>(first, first + static_cast<std::ptrdiff_t>(size));
        };
        return TextRepeats{part(found.inOld), part(found.inNew)};
    };
    return {cut(0, oldText.size()), cut(oldText.size() + 1, newText.size())};
}
