#include "patches/core/TextRepeats.h"

#include "patches/core/SuffixOrder.h"

#include <algorithm>

namespace {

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
