#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The UTF-8 text of a data file's bytes: a byte-order mark decides where there is one, otherwise UTF-8 is taken as it
/// is and anything else as game text. The mark is not part of the text. Never fails.
std::string DecodeDataText(std::string_view bytes);

/// Reads one of the data files about a game: a table, a list of names, a catalogue. Nothing when there is no regular
/// file that can be read; pipes and devices are never waited for.
std::optional<std::string> ReadDataText(const std::filesystem::path& path);

/// The lines of a data text that say something: neither empty nor comments, which begin with "#". Without line ends.
std::vector<std::string_view> DataLines(std::string_view text);

/// The decimal number with which a field begins, blanks before it allowed and anything after it. Nothing when there is
/// none or it has more than 32 bits.
std::optional<int> LeadingInt(std::string_view field);
