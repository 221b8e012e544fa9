#pragma once

#include <cstdint>
#include <vector>

namespace platform {

// Maps the pixels of a slider's track to values and back, in straight pieces from (0, minimum) through the
// breakpoints to (length - 1, maximum). Both ways round to the nearest and stay within the ends.
struct SliderScale {
  struct Breakpoint {
    int32_t position = 0;
    int32_t value = 0;
  };

  int32_t ValueAt(int32_t position) const;
  int32_t PositionOf(int32_t value) const;
  int32_t Clamp(int32_t value) const;

  int32_t minimum = 0;
  int32_t maximum = 0;
  int32_t length = 1;
  // In rising order. One that does not lie between its predecessor and the far end is passed over.
  std::vector<Breakpoint> breakpoints = {};
};

}  // namespace platform
