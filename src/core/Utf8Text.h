#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

/// The byte-order mark that some programs put in front of UTF-8.
inline constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";

/// Whether the bytes are UTF-8 that comes back the same after decoding.
bool IsUtf8(std::string_view bytes);

/// The text, as UTF-8, of a file that this program writes in UTF-8 and others may have changed: each line is read on
/// its own, so one in another encoding spoils no other. A byte-order mark is not part of the text. Never fails.
std::string DecodeUtf8Text(std::string_view bytes);

/// Reads such a file. Nothing when there is no regular file that can be read.
std::optional<std::string> ReadUtf8Text(const std::filesystem::path& path);
