#pragma once

#include <cstddef>
#include <vector>

#include "graphics/colors/color_spec.h"

class FieldExchange;

// The colours that the user keeps at hand, from run to run.
struct Swatches {
  static constexpr size_t kMost = 128;

  // A row of greys, and twelve hues in four tones each.
  static std::vector<RGB8> Standard();

  void Exchange(FieldExchange& fields);

  std::vector<RGB8> colors = Standard();
};
