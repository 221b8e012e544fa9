/*
 * Makes the wand's mask from a colour range in three steps that all work on the same buffer:
 * select, grow a border if the edge is to be soft, and map the values to coverage. The order
 * matters, since each step reads the values that the one before has left. The mask source owns its
 * range, seeds and options, so it can render later and more than once. The steps run tile by tile
 * on several threads.
 */
#include "pixels/masks/wand.h"

#include <algorithm>
#include <atomic>
#include <numeric>

#include "core/failure.h"
#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/masks/rows/flood_rows.h"
#include "pixels/masks/tile_flood.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

// The mask first holds similarities, with rows::kFilled for what is selected. For a soft edge the pixels
// around that then get rows::kBorder added, and a last table turns it all into coverage.
namespace {

void SelectAllSimilar(const TColorRange& range, TPixelBuffer& mask) {
  // All other similarities pass unchanged, as the border is weighed by them later.
  MapTable selecting;
  std::iota(selecting.begin(), selecting.end(), 0);
  selecting[rows::kFullySimilar] = rows::kFilled;
  ForEachPieceInParallel(TTileIterator(mask, mask.Bounds()), Progress::kShown, [&](const LongRect& tile) {
    const ScratchPlane pixels(tile.Size());
    range.ApplyTile(tile, pixels.Samples());
    rows::MapRows(pixels.Samples(), pixels.Samples(), tile.Size(), selecting);
    StorePlaneInPixelBuffer(mask, tile, pixels.Samples());
  });
}

// Reads only `before` and writes only its own tile of `mask`, so that no tile sees the border that
// another has just grown.
rows::BorderTally GrowBorderInTile(const TPixelBuffer& before, TPixelBuffer& mask, const LongRect& tile) {
  const LongRect around = tile.InsetByPoint({-1, -1});
  // A tile that is wholly selected has no pixel to gain. If the tile and the pixels around it have
  // one value, no selected pixel lies beside an unselected one.
  if (before.GetTileFillValue(tile.TopLeft()) == rows::kFilled || before.GetFillValue(around)) return {};

  // The first pass needs margins on all sides; its result needs them only left and right, for the
  // second.
  const ScratchPlane from(tile.Size(), {1, 1});
  const ScratchPlane taller(tile.Size(), {0, 1});
  LoadPlaneFromPixelBuffer(before, around, from.WithMargin(), OutsideMode::Fill(0));
  // The columns beside the tile are counted by their own tiles.
  for (const int column : {-1, tile.Width()}) {
    // The second pass reads these columns, so they must have gone through the first as well.
    rows::GrowSelected(from.Samples().From({0, column}), taller.Samples().From({0, column}),
                       {tile.Height(), 1}, Orientation::kVertical);
  }
  const rows::BorderTally down =
      rows::GrowSelected(from.Samples(), taller.Samples(), tile.Size(), Orientation::kVertical);
  const rows::BorderTally across =
      rows::GrowSelected(taller.Samples(), from.Samples(), tile.Size(), Orientation::kHorizontal);
  // Without a new border pixel the mask holds the right values already.
  if (down.count + across.count > 0) StorePlaneInPixelBuffer(mask, tile, from.Samples());
  return {down.sum + across.sum, down.count + across.count};
}

// Answers the mean similarity of the border.
int GrowBorder(TPixelBuffer& mask) {
  // A snapshot, because the tiles read across their sides while others are being written.
  const PixelBufferRef before = mask.Clone();
  std::atomic<int64_t> sum = 0;
  std::atomic<int64_t> count = 0;
  ForEachPieceInParallel(TTileIterator(mask, mask.Bounds()), Progress::kShown, [&](const LongRect& tile) {
    const rows::BorderTally tally = GrowBorderInTile(*before, mask, tile);
    sum += tally.sum;
    count += tally.count;
  });
  // Rounded to the nearest: a sum of 250 over 4 pixels gives 63. Without a border the mean is 0.
  return count == 0 ? 0 : static_cast<int>((sum + count / 2) / count);
}

// Values up to `floor` are not selected; from there the coverage rises evenly.
void TurnIntoCoverage(TPixelBuffer& mask, int floor) {
  // `floor` must be below 255, or the division fails. With 191, the value 223 becomes (32 * 255 +
  // 32) / 64 = 128, and 255 stays 255.
  MapTable table{};
  for (int i = floor + 1; i < 256; ++i)
    table[i] = static_cast<uint8_t>(((i - floor) * 255 + (255 - floor) / 2) / (255 - floor));
  ForEachPieceInParallel(TTileIterator(mask, mask.Bounds()), Progress::kShown, [&](const LongRect& tile) {
    if (const auto value = mask.GetTileFillValue(tile.TopLeft())) return mask.FillRect(tile, table[*value]);
    // Stored anew, so that a tile of which nothing is selected becomes uniform.
    const ScratchPlane coverage(tile.Size());
    // The read lock ends with this statement, before the same tile is stored.
    rows::MapRows(TTileReadLock(mask, tile.TopLeft()).Pixels(), coverage.Samples(), tile.Size(), table);
    StorePlaneInPixelBuffer(mask, tile, coverage.Samples());
  });
}

class TWandMaskSource : public TMaskSource {
public:
  TWandMaskSource(const SampledImage& image, const SampleArea& seeds, const WandOptions& options)
      : range_(image, seeds, {options.tolerance, options.trimPercent, options.antiAlias == AntiAlias::kYes}),
        bounds_(image.bounds),
        seeds_(seeds),
        options_(options) {}

  LongRect GetSourceBounds() const override { return bounds_; }

  void RenderInto(TPixelBuffer& mask) const override {
    // Without the need for a connection, pixels are selected one by one, and any part can be
    // rendered directly.
    if (!options_.isContiguous || mask.Bounds().ContainsRect(bounds_)) return RenderWithin(mask);
    // The seeds, and the way from them, may lie outside the part that is asked for.
    const PixelBufferRef whole = NewPixelBuffer(bounds_);
    RenderWithin(*whole);
    // The copy reaches no further than the image, and the mask may extend beyond it.
    mask.Fill(0);
    whole->CopyAllTo(mask);
  }

private:
  void RenderWithin(TPixelBuffer& mask) const {
    {
      const auto selecting = BeginProgressPart(0.8);
      if (options_.isContiguous) {
        FloodSimilarPixels(range_, seeds_, mask);
      } else {
        SelectAllSimilar(range_, mask);
      }
    }
    // With this floor only rows::kFilled itself is selected, which gives a hard edge.
    int floor = rows::kFilled - 1;
    if (options_.antiAlias == AntiAlias::kYes) {
      const auto growing = BeginProgressPart(0.5);
      // A border pixel holds rows::kBorder plus its similarity, so the more similar the border is
      // on the whole, the higher the floor. The upper limit keeps filled pixels above it, and the
      // lower one applies when there is no border.
      floor = std::clamp<int>(2 * GrowBorder(mask), rows::kBorder, floor);
    }
    TurnIntoCoverage(mask, floor);
  }

  TColorRange range_;
  LongRect bounds_;
  SampleArea seeds_;
  WandOptions options_;
};

}  // namespace

MaskSourceRef NewWandMask(const SampledImage& image, const LongRect& seed, const WandOptions& options) {
  return NewSimilarMaskFromSelection(image, seed, nullptr, options);
}

MaskSourceRef NewSimilarMaskFromSelection(const SampledImage& image, const LongRect& rect,
                                          const TPixelBuffer* mask, const WandOptions& options) {
  SampleArea seeds{IntersectLongRects(rect, image.bounds)};
  if (seeds.rect.IsEmpty()) RaiseFailure(kErrSilent);
  // A mask that is solid over the whole sample says no more than the rectangle, and is dropped.
  // Any other is cloned, so that later changes to the selection do not reach the mask source.
  if (mask && !(mask->Bounds().ContainsRect(seeds.rect) && mask->GetFillValue(seeds.rect) == 255)) {
    seeds.mask = mask->Clone();
    // A selection that is faint all over still counts.
    seeds.threshold = mask->IsRectBelowHalf(seeds.rect) ? 0 : 127;
  }
  return MakeCounted<TWandMaskSource>(image, seeds, options);
}
