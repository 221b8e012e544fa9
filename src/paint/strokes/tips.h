#pragma once

#include <cstdint>
#include <map>
#include <tuple>
#include <vector>

#include "foundation/geometry/real_geometry.h"
#include "pixels/rows/plane.h"

inline constexpr int kLargestTip = 700;

enum class TipShape {
  kSoft,    // a bell that ends at the diameter
  kHard,    // a disc with a smooth edge
  kJagged,  // a disc of whole pixels
  kBlock,   // a square of whole pixels
};

constexpr bool IsAllOrNothing(TipShape shape) {
  return shape == TipShape::kJagged || shape == TipShape::kBlock;
}

struct PlacedTip {
  LongRect rect;
  ConstPlane coverage;  // from the top left of `rect`
};

// The pixels that a tip of this size may touch, around the pixel {0, 0} that holds its middle.
LongRect TipReach(int diameter);

// Random bytes for the block of any tip's reach; other ones for each number.
ConstPlane NoiseForTip(uint32_t number);

// Tips of one shape, made when they are first asked for. Small ones lie on quarter pixels.
class TipCache {
public:
  explicit TipCache(TipShape shape) : shape_(shape) {}

  // Valid as long as the cache.
  PlacedTip Place(int diameter, RealPoint centre);

private:
  struct Tip {
    explicit Tip(int side) : side(side), samples(size_t(side) * side) {}
    Plane Samples() { return {samples.data(), side}; }

    int side;
    std::vector<uint8_t> samples;
  };

  // Moved up and left by so many quarter pixels.
  Tip& Find(int diameter, LongPoint phase);
  Tip Compute(int diameter) const;

  TipShape shape_;
  std::map<std::tuple<int, int, int>, Tip> tips_;
};
