/*
 * Interpolates in whole numbers between track positions and values. Map does both directions; its
 * member pointers say which coordinate goes in and which comes out.
 */
#include "platform/controls/slider_scale.h"

#include <algorithm>

namespace platform {
namespace {

using Breakpoint = SliderScale::Breakpoint;
using Axis = int32_t Breakpoint::*;

int32_t Map(const SliderScale& scale, int32_t amount, Axis from, Axis to) {
  Breakpoint start{0, scale.minimum};
  Breakpoint end{std::max(scale.length - 1, 0), std::max(scale.maximum, scale.minimum)};
  amount = std::clamp(amount, start.*from, end.*from);
  for (const Breakpoint& point : scale.breakpoints) {
    const bool liesBetween = start.position < point.position && point.position < end.position &&
                             start.value < point.value && point.value < end.value;
    // Narrows the piece around amount. With ends (0, 1) and (199, 500) and breakpoints (99, 100)
    // and (149, 200), position 124 falls between the breakpoints and gives 100 + (25 * 100 + 25) /
    // 50 = 150.
    if (liesBetween) (point.*from <= amount ? start : end) = point;
  }
  const int64_t run = int64_t{end.*from} - start.*from;
  const int64_t rise = int64_t{end.*to} - start.*to;
  // A single position or a single value leaves nothing to divide by.
  if (run == 0) return start.*to;
  return static_cast<int32_t>(start.*to + ((int64_t{amount} - start.*from) * rise + run / 2) / run);
}

}  // namespace

int32_t SliderScale::ValueAt(int32_t position) const {
  return Map(*this, position, &Breakpoint::position, &Breakpoint::value);
}

int32_t SliderScale::PositionOf(int32_t value) const {
  return Map(*this, value, &Breakpoint::value, &Breakpoint::position);
}

int32_t SliderScale::Clamp(int32_t value) const {
  // std::clamp needs minimum <= maximum; this answers minimum when they are crossed.
  return std::max(minimum, std::min(value, maximum));
}

}  // namespace platform
