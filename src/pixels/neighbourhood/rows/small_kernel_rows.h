#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "pixels/rows/plane.h"

// All but the last read one pixel around their block.
namespace rows {

void BlurCross(ConstPlane from, Plane to, LongPoint size);
void Blur3x3Weighted(ConstPlane from, Plane to, LongPoint size);
void Mean3x3(ConstPlane from, Plane to, LongPoint size);
void SharpenCross(ConstPlane from, Plane to, LongPoint size);
void Sharpen3x3(ConstPlane from, Plane to, LongPoint size);

// The length of Sobel's gradient, at most 255, through the table.
void EdgeMagnitude(ConstPlane from, Plane to, LongPoint size, const MapTable& table);
// About twice the standard deviation of the nine pixels.
void LocalDeviation(ConstPlane from, Plane to, LongPoint size);

struct Contours {
  // Marks the pixels at or above this level that have one below it at a side.
  std::optional<uint8_t> upperLevel;
  // Marks those at or below it that have one above it at a side.
  std::optional<uint8_t> lowerLevel;
  uint8_t background = 0;
  uint8_t mark = 255;
};

void ContourLines(ConstPlane from, Plane to, LongPoint size, const Contours& contours);

// The weighted sum is divided by the scale, which is not 0; then the offset is added.
struct CustomWeights {
  struct Tap {
    LongPoint at;
    int weight = 0;
  };

  std::vector<Tap> taps;
  int scale = 1;
  int offset = 0;
};

void WeighNeighbours(ConstPlane from, Plane to, LongPoint size, const CustomWeights& weights);

}  // namespace rows
