#pragma once

#include <cstdint>
#include <span>
#include <string>

/// The SHA-256 digest of the data in lower-case hexadecimal.
std::string Sha256(std::span<const std::uint8_t> data);
