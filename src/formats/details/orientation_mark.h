#pragma once

#include <cstdint>
#include <iterator>

#include "pixels/transform/flip.h"

// What turns a picture upright that has this mark in its TIFF or Exif tags. An unknown one asks for nothing.
constexpr Flips FlipsOfOrientationMark(uint32_t mark) {
  constexpr Flips kFlipsOfMarks[] = {
      {},
      {.horizontal = true},
      {.horizontal = true, .vertical = true},
      {.vertical = true},
      {.transpose = true},
      {.vertical = true, .transpose = true},
      {.horizontal = true, .vertical = true, .transpose = true},
      {.horizontal = true, .transpose = true},
  };
  return mark >= 1 && mark <= std::size(kFlipsOfMarks) ? kFlipsOfMarks[mark - 1] : Flips();
}
