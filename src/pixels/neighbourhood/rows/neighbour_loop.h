#pragma once

#include <cstddef>
#include <cstdint>

#include "pixels/rows/sample_loop.h"

namespace rows {

// A source pixel and those around it.
struct Neighbours {
  const uint8_t* centre;
  ptrdiff_t rowStep;

  int At(int down, int across) const { return centre[down * rowStep + across]; }
  int Sides() const { return At(-1, 0) + At(0, -1) + At(0, 1) + At(1, 0); }
  int Corners() const { return At(-1, -1) + At(-1, 1) + At(1, -1) + At(1, 1); }
};

// Each sample of `to` becomes compute(its neighbours in `from`, itself).
template <typename Compute>
[[gnu::always_inline]] inline void ComputeFromNeighbours(ConstPlane from, Plane to, LongPoint size,
                                                         Compute compute) {
  for (int row = 0; row < size.v; ++row) {
    const uint8_t* in = from.Row(row);
    uint8_t* out = to.Row(row);
    INDEPENDENT_TURNS
    for (ptrdiff_t i = 0; i < size.h; ++i)
      out[i] = static_cast<uint8_t>(compute(Neighbours{in + i, from.rowStep}, out[i]));
  }
}

}  // namespace rows
