#pragma once

#include <cstdint>
#include <span>

namespace jpeg {

// Whether a second picture or the film of a motion photo stands behind the end of the picture. Smaller
// copies, and the maps of light or depth that phones add, are made from the photo and don't count.
bool HasFurtherPicture(std::span<const uint8_t> file);

}  // namespace jpeg
