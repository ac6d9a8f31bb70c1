#pragma once

#include "formats/CobImage.h"

#include <cstdint>
#include <span>

/// Decodes a PNG picture. False when it is damaged, or so large that no game could have made it.
bool DecodePng(std::span<const std::uint8_t> data, CobImage& picture, std::uint64_t maxPixels = kMaxDecodedPixels);
