#pragma once

#include "foundation/core/geometry.h"
#include "pixels/rows/plane.h"

// What makes a stored image upright: first rows and columns change places, then the result is flipped.
struct Uprighting {
  bool transposed = false;
  bool upsideDown = false;
  bool mirrored = false;

  LongPoint SizeOf(LongPoint stored) const { return transposed ? LongPoint{stored.h, stored.v} : stored; }

  // Walks a block of stored pixels as the upright block of `size` that it becomes.
  ConstPlane View(ConstPlane stored, LongPoint size) const {
    if (transposed) stored = stored.Transposed();
    if (upsideDown) stored = stored.UpsideDown(size.v);
    return mirrored ? stored.Mirrored(size.h) : stored;
  }

  friend bool operator==(Uprighting, Uprighting) = default;
};
