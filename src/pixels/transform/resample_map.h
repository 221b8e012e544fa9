#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "pixels/rows/resample_rows.h"
#include "pixels/transform/interpolation.h"

// How the pixels along one axis become more or fewer. A strong reduction first averages boxes of pixels,
// so that a kernel never spans more than 16. With neither boxes nor a kernel, pixels are only picked.
struct ResampleMap {
  // How many source pixels go into each averaged one; empty without that stage.
  std::vector<int32_t> boxWidths;
  std::optional<rows::Filter> kernel;
  // For each new pixel: the one that is picked, or the one that the kernel starts from, which can be -1.
  std::vector<int32_t> positions;
  std::vector<uint8_t> phases;

  bool PicksPixels() const { return boxWidths.empty() && !kernel; }
};

// Both lengths are positive.
ResampleMap NewResampleMap(int sourceLength, int destinationLength, Interpolation interpolation);
