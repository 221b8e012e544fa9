#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "formats/artwork/drawing/recorded_artwork.h"

// Shapes made ready for one size, to be painted piece by piece from any thread.
class RasterPort {
public:
  // Red, green, blue and coverage, each in rows without gaps. The colours are not multiplied by the coverage,
  // and white where nothing was painted, so that resampling leaves no dark rim.
  using Planes = std::array<std::vector<uint8_t>, 4>;
  static constexpr int kCoveragePlane = 3;

  // `from` is in the shapes' points, and comes to lie on the pixels `to`.
  RasterPort(std::span<const ArtworkShape> shapes, const RealRect& from, const LongRect& to);

  Planes Paint(const LongRect& pixels) const;

private:
  struct Placed {
    ArtworkShape shape;
    LongRect reach;  // within its clip
  };

  std::vector<Placed> placed_;
};
