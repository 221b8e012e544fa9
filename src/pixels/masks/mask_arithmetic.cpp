/*
 * Combines 8-bit channels piece by piece and avoids reading pixels where a piece has one value.
 * MultiplyChannels answers uniform pieces with a fill or a copy and multiplies the others in
 * scratch memory. HasOneValueWhereCovered walks two buffers together and stops at the first
 * visible pixel that differs.
 */
#include "pixels/masks/mask_arithmetic.h"

#include "pixels/flat_buffer.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

void MultiplyChannels(const TPixelBuffer& first, const TPixelBuffer& second, TPixelBuffer& result,
                      const LongRect& rect, rows::Inversions inversions) {
  const LongRect area = IntersectLongRects(rect, IntersectLongRects(first.Bounds(), second.Bounds()));
  ForEachPieceInParallel(TTileIterator(result, area), Progress::kShown, [&](const LongRect& piece) {
    // Compares after inversion: a piece of 255 that is to be inverted counts as 0.
    const auto isAll = [&](const TPixelBuffer& operand, bool isInverted, uint8_t value) {
      return operand.GetFillValue(piece) == (isInverted ? 255 - value : value);
    };
    // The other factor is 255 here, so the product is this operand. Inverting both the operand and
    // the result cancels out, hence the comparison.
    const auto copy = [&](const TPixelBuffer& operand, bool isInverted) {
      if (&operand != &result) operand.CopyToRect(result, piece);
      if (isInverted != inversions.result) result.InvertRect(piece);
    };
    if (isAll(first, inversions.first, 0) || isAll(second, inversions.second, 0)) {
      return result.FillRect(piece, inversions.result ? 255 : 0);
    }
    if (isAll(first, inversions.first, 255)) return copy(second, inversions.second);
    if (isAll(second, inversions.second, 255)) return copy(first, inversions.first);

    const ScratchPlane a(piece.Size());
    const ScratchPlane b(piece.Size());
    // Both operands are read before anything is stored, which is why the result may be one of
    // them.
    LoadPlaneFromPixelBuffer(first, piece, a.Samples());
    LoadPlaneFromPixelBuffer(second, piece, b.Samples());
    rows::MultiplyMasks(a.Samples(), b.Samples(), a.Samples(), piece.Size(), inversions);
    StorePlaneInPixelBuffer(result, piece, a.Samples());
  });
}

bool HasOneValueWhereCovered(const TPixelBuffer& colors, const TPixelBuffer& coverage,
                             std::optional<uint8_t>& value) {
  // Walking both buffers at once gives pieces that one lock on each can cover.
  for (const LongRect& piece : TTileIterator({&colors, &coverage}, colors.Bounds())) {
    if (coverage.GetFillValue(piece) == 0) continue;
    if (value && colors.GetFillValue(piece) == value) continue;
    const TTileReadLock color(colors, piece.TopLeft());
    const TTileReadLock covered(coverage, piece.TopLeft());
    for (LongPoint at; at.v < piece.Height(); ++at.v) {
      for (at.h = 0; at.h < piece.Width(); ++at.h) {
        if (covered.Pixels()[at] == 0) continue;
        // The first visible pixel supplies a missing value. If nothing is visible, it stays empty
        // and the answer is true.
        if (value.value_or(color.Pixels()[at]) != color.Pixels()[at]) return false;
        value = color.Pixels()[at];
      }
    }
  }
  return true;
}
