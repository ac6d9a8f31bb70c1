#pragma once

#include <cstddef>
#include <optional>
#include <stop_token>
#include <string_view>
#include <vector>

/// One step from a left sequence to a right one.
enum class DiffStep : int
{
    Deleted = -1, ///< the next left element goes
    Common = 0,   ///< the next elements of both sides are equal
    Added = 1,    ///< the next right element comes in
};

/// The steps that turn one list into the other, as few as can be found in reasonable time. Positions follow from
/// counting. Once it is told to stop, steps are missing.
std::vector<DiffStep> CompareLists(const std::vector<std::string_view>& left,
                                   const std::vector<std::string_view>& right, const std::stop_token& stop = {});

/// The same for the bytes of two texts. Nothing when that takes more than `effort`, which is reduced by what was spent:
/// a unit for each pair of unequal bytes that the search meets.
std::optional<std::vector<DiffStep>> CompareBytes(std::string_view left, std::string_view right, std::size_t& effort);
