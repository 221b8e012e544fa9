/*
 * Builds the closed polygon of a line with its arrowheads. NeckOf finds where each head meets the
 * shaft, and OutlineOfLine turns these distances into the line's direction.
 */
#include "paint/tools/line_outline.h"

#include "core/fixed_point.h"

namespace {

// How far from its tip an arrowhead meets the line.
int32_t NeckOf(const LineEnd& end, const LineStyle& style) {
  // A head 3200 long and 1600 wide on a line of 320, hollowed by 25 percent, has a hollow of 800
  // and its neck at 2400 + 800 * 320 / 1600 = 2560.
  const int32_t hollow = (style.concavity * end.length + 50) / 100;
  return end.length - hollow + MultiplyFixed(hollow, DivideFixed(style.width, end.width));
}

}  // namespace

std::array<LongPoint, 10> OutlineOfLine(LongPoint start, LongPoint end, const LineStyle& style) {
  // Two equal points give no direction to turn to.
  if (start == end) return {start, start, start, start, start, start, start, start, start, start};

  const Fixed angle = AngleFromDeltas(end.h - start.h, end.v - start.v);
  const auto turned = [sine = SineFraction(angle), cosine = CosineFraction(angle)](int32_t across,
                                                                                   int32_t along) {
    return LongPoint{MultiplyFraction(along, sine) + MultiplyFraction(across, cosine),
                     MultiplyFraction(along, cosine) - MultiplyFraction(across, sine)};
  };
  const int32_t half = style.width / 2;
  const int32_t startNeck = NeckOf(style.start, style);
  const int32_t endNeck = NeckOf(style.end, style);
  // At the end the offsets are subtracted, so the sign of the across part is reversed there to
  // stay on the same side.
  return {start,
          start + turned(style.start.width / 2, style.start.length),
          start + turned(half, startNeck),
          end - turned(-half, endNeck),
          end - turned(-style.end.width / 2, style.end.length),
          end,
          end - turned(style.end.width / 2, style.end.length),
          end - turned(half, endNeck),
          start + turned(-half, startNeck),
          start + turned(-style.start.width / 2, style.start.length)};
}
