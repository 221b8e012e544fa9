#pragma once

#include <cstdint>
#include <span>

namespace jpeg {

// Whether anything but padding stands behind the end of the picture: a second picture, the film of a motion
// photo. False for a file that has no such end.
bool HasTrailer(std::span<const uint8_t> file);

}  // namespace jpeg
