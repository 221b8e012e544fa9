#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "jpeg/testing/picture.h"

namespace jpeg {

// The command-line tools of libjpeg, as a second opinion. Each throws when its tool fails or warns.

std::vector<uint8_t> Cjpeg(const Picture& picture, const std::string& options);
std::vector<uint8_t> Jpegtran(std::span<const uint8_t> file, const std::string& options);
// Without smoothing. Four components come back as RGB.
Picture Djpeg(std::span<const uint8_t> file, const std::string& options = "");

}  // namespace jpeg
