#include "core/ProductInfo.h"

namespace ProductInfo {

const char* const kVersion = VELK_VERSION;
const char* const kSupportAddress = VELK_SUPPORT_ADDRESS;

} // namespace ProductInfo
