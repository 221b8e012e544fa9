#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "pixels/rows/pixel_plane.h"

// Rows whose pixels come from a turned, scaled or shifted image.
namespace rows {

// Where the pixels of a row come from, in one direction: (first + i) * factor + offset, kept between `least`
// and `most`. Whole numbers are the middles of pixels.
struct PlacesAlongRow {
  double first;
  double factor;
  double offset;
  double least;
  double most;
};

// In 16ths of a pixel, from `start` on.
void FindPlaces(const PlacesAlongRow& places, int32_t start, std::vector<int32_t>& to);

struct PlacesOfRow {
  std::vector<int32_t> down;
  std::vector<int32_t> across;
};

// The mean of what lies at two places, each of them between four pixels. Treats all lanes alike.
void MeansOfTwoPlaces(PixelPlane from, const std::array<PlacesOfRow, 2>& places, uint32_t* to);

}  // namespace rows
