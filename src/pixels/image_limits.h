#pragma once

#include <cstdint>

// In pixels, in either direction.
inline constexpr int32_t kMaxImageSide = 30000;
