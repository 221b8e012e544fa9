#include "pixels/transform/weighed_colors.h"

#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/masks/mask_arithmetic.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"

// The light that shows and the darkness that shows are transformed apart. Their sum is the new coverage, also
// where that is more than a channel of its own could hold: kernels overshoot at edges.
void TransformWeighed(const TPixelBuffer& from, const PixelBufferRef& coverage, TPixelBuffer& to,
                      const ChannelTransform& transform) {
  if (!coverage || coverage->IsFilledWith(255)) return transform(from, to);
  // One colour stays exactly that, however little of it shows.
  std::optional<uint8_t> value;
  if (HasOneValueWhereCovered(from, *coverage, value)) return to.Fill(value.value_or(255));

  const PixelBufferRef dark = NewPixelBuffer(to.Bounds());
  for (const bool isDark : {true, false}) {
    const auto part = BeginProgressPart(isDark ? 0.45 : 0.8);
    const PixelBufferRef shown = NewPixelBuffer(from.Bounds());
    {
      const auto weighing = BeginProgressPart(0.2);
      MultiplyChannels(from, *coverage, *shown, from.Bounds(), {.first = isDark});
    }
    transform(*shown, isDark ? *dark : to);
  }
  ForEachPieceInParallel(TTileIterator(to, to.Bounds()), Progress::kShown, [&](const LongRect& piece) {
    const ScratchPlane lights(piece.Size());
    const ScratchPlane darks(piece.Size());
    LoadPlaneFromPixelBuffer(to, piece, lights.Samples());
    LoadPlaneFromPixelBuffer(*dark, piece, darks.Samples());
    rows::ShareOfLight(darks.Samples(), lights.Samples(), piece.Size());
    StorePlaneInPixelBuffer(to, piece, lights.Samples());
  });
}
