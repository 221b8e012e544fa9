#pragma once

#include <cstddef>

#include "pixels/rows/plane.h"

// Promises that no turn of the loop reads what another one writes, so the planes may be the very same.
#if defined(__clang__)
#define INDEPENDENT_TURNS _Pragma("clang loop vectorize(assume_safety)")
#else
#define INDEPENDENT_TURNS _Pragma("GCC ivdep")
#endif

namespace rows {

// Whether the samples of each row lie side by side.
bool AreNeighbours(auto... planes) {
  return ((planes.columnStep == 1) && ...);
}

// Calls visit(sample of each plane...) at every position of the block. Inlined into a ROW_ROUTINE, it becomes
// that routine's loop: capture by value, and the compiler widens it.
template <typename Visit, typename... Planes>
[[gnu::always_inline]] inline void ForEachSample(LongPoint size, Visit visit, Planes... planes) {
  if (!AreNeighbours(planes...)) {
    for (int row = 0; row < size.v; ++row) {
      for (int i = 0; i < size.h; ++i) visit(planes[{row, i}]...);
    }
    return;
  }

  // Rows without gaps between them are one long row, with only one ragged end.
  const bool isOneRun = size.v > 0 && ((planes.rowStep == size.h) && ...);
  const ptrdiff_t count = isOneRun ? ptrdiff_t{size.v} * size.h : size.h;
  for (int row = 0; row < (isOneRun ? 1 : size.v); ++row) {
    INDEPENDENT_TURNS
    for (ptrdiff_t i = 0; i < count; ++i) visit(planes.Row(row)[i]...);
  }
}

// Keeps the loop around it scalar. One that is mostly look-ups takes up to twice as long when it is widened.
[[gnu::always_inline]] inline void KeepLoopScalar() {
  asm volatile("");
}

template <typename Visit, typename... Planes>
[[gnu::always_inline]] inline void LookUpEachSample(LongPoint size, Visit visit, Planes... planes) {
  const auto scalarVisit = [visit](auto&... samples) {
    visit(samples...);
    KeepLoopScalar();
  };
  ForEachSample(size, scalarVisit, planes...);
}

// A mask without data is 255 everywhere.
inline ConstPlane MaskOrFull(ConstPlane mask) {
  static constexpr uint8_t kFull = 255;
  return mask.data ? mask : ConstPlane{&kFull, 0, 0};
}

}  // namespace rows
