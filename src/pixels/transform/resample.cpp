/*
 * Scales a rectangle of pixels by copying, by picking nearest pixels, or by filtering one axis
 * after the other. ResampleChannel chooses the way from depths, sizes and interpolation. Filtering
 * runs on 8-bit samples only, so 16-bit sources first pass through a narrowed copy, with which
 * ResampleChannel is called again. Picking goes tile by tile, while filtering goes through
 * RunLinePass in bands of lines.
 */
#include "pixels/transform/resample.h"

#include <algorithm>

#include "core/failure.h"
#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"
#include "pixels/transform/line_pass.h"
#include "pixels/transform/resample_map.h"

namespace {

// Which source row each destination row shows, and the same for the columns. Each list counts from the
// corner of its rectangle, and never falls.
struct Picks {
  Picks(LongPoint fromSize, LongPoint toSize)
      : rows(NewResampleMap(fromSize.v, toSize.v, Interpolation::kNearest).positions),
        columns(NewResampleMap(fromSize.h, toSize.h, Interpolation::kNearest).positions) {}

  // As the lists never fall, the first and last entries bound all the picks between them. `to`
  // must not be empty, since its last row and column are looked up.
  LongRect SourceSpan(const LongRect& to) const {
    return {rows[to.top], columns[to.left], rows[to.bottom - 1] + 1, columns[to.right - 1] + 1};
  }
  // The first entry at or past an edge is where the next piece begins, so neighbouring pieces get
  // spans without gap or overlap. With rows 0, 0, 1, 1, source row 1 alone gives destination rows
  // 2 up to 4.
  LongRect DestinationSpan(const LongRect& from) const {
    const auto find = [](const std::vector<int32_t>& positions, int32_t position) {
      return static_cast<int32_t>(std::ranges::lower_bound(positions, position) - positions.begin());
    };
    return {find(rows, from.top), find(columns, from.left), find(rows, from.bottom),
            find(columns, from.right)};
  }

  std::vector<int32_t> rows;
  std::vector<int32_t> columns;
};

void PickPixels(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                const LongRect& to) {
  const Picks picks(from.Size(), to.Size());
  ForEachPieceInParallel(TTileIterator(destination, to), Progress::kShown, [&](const LongRect& tile) {
    // The lists are indexed from the corner of `to`, so the tile is moved there, and moved back
    // only for the lock.
    const LongRect wanted = tile - to.TopLeft();
    for (const LongRect& piece : TTileIterator(source, picks.SourceSpan(wanted) + from.TopLeft())) {
      const LongRect part = picks.DestinationSpan(piece - from.TopLeft()).Intersect(wanted);
      // In a reduction, a thin piece of a source tile may hold no picked row or column.
      if (part.IsEmpty()) continue;

      const rows::NearestTables tables{piece.TopLeft() - from.TopLeft(),
                                       std::span(picks.rows).subspan(part.top, part.Height()),
                                       std::span(picks.columns).subspan(part.left, part.Width())};
      const TTileReadLock in(source, piece.TopLeft());
      const TTileWriteLock out(destination, part.TopLeft() + to.TopLeft());
      if (source.Depth() == 1) {
        rows::ResampleBitRowsNearest(in.Bits(), out.Bits(), tables);
      } else {
        // Both bytes of a 16-bit sample are moved, each as a plane of its own, so picking keeps
        // the full value.
        for (int byte = 0; byte < source.Depth() / 8; ++byte) {
          rows::ResampleRowsNearest(in.Pixels().Shifted(byte), out.Pixels().Shifted(byte), tables);
        }
      }
    }
  });
}

// Scales the columns of a block. All of them share their weights, so that many are worked on at a time.
void ResampleColumns(ConstPlane from, Plane to, int columns, const ResampleMap& map) {
  if (!map.kernel) return rows::BoxReduceVertical(from, to, columns, map.boxWidths);
  const rows::FilterPositions positions{map.positions, map.phases};
  // The filter reads beyond both ends of the lines; the margin that RunLinePass loads around each
  // band provides those samples.
  if (map.boxWidths.empty()) return rows::FilterResampleVertical(from, to, columns, positions, *map.kernel);

  const int length = static_cast<int>(map.boxWidths.size());
  // The averages need a margin of their own, as the filter reads around their ends too. Each call
  // has its own buffer, so bands can run side by side.
  const TFlatPixelBuffer averages({-kLineMargin, 0, length + kLineMargin, columns});
  const auto repeatRow = [&](int row, int first) {
    // A row step of 0 makes the copy read the same row kLineMargin times.
    rows::CopyRows({averages.PixelsAt({row, 0}).data, 0}, averages.PixelsAt({first, 0}),
                   {kLineMargin, columns});
  };
  rows::BoxReduceVertical(from, averages.PixelsAt({0, 0}), columns, map.boxWidths);
  // Only after the averaging do the first and last rows hold what is to be repeated.
  repeatRow(0, -kLineMargin);
  repeatRow(length - 1, length);
  rows::FilterResampleVertical(averages.PixelsAt({0, 0}), to, columns, positions, *map.kernel);
}

// The rectangles differ along one axis.
void ResampleOneAxis(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                     const LongRect& to, Interpolation interpolation) {
  const Orientation along = from.Height() == to.Height() ? Orientation::kHorizontal : Orientation::kVertical;
  const ResampleMap map = NewResampleMap(from.Extent(along), to.Extent(along), interpolation);
  // A source of one pixel is picked even when a filter was asked for.
  if (map.PicksPixels()) return PickPixels(source, destination, from, to);

  // Without a fill, the outermost pixels of the source buffer repeat, but pixels that lie between
  // `from` and those bounds do enter the filter. The layout puts neighbouring lines side by side
  // in memory, as the vertical routines want them.
  const LinePass pass{.from = {from, along}, .to = {to, along}, .layout = BandLayout::kAcrossLines};
  RunLinePass(source, destination, pass, [&](const Band& band) {
    ResampleColumns(band.from.Transposed(), band.to.Transposed(), band.lineCount, map);
  });
}

// The axis goes first that leaves less for the other.
LongPoint SizeBetweenPasses(LongPoint from, LongPoint to) {
  // Compares the areas of the two possible halfway images. From 300 by 400 to 40 by 330, height
  // first leaves 40 * 400 = 16000 pixels, width first 300 * 330 = 99000. The products are 64 bits
  // wide, as two lengths can exceed 32.
  return int64_t{from.h} * to.v < int64_t{to.h} * from.v ? LongPoint{to.v, from.h} : LongPoint{from.v, to.h};
}

// The filters work on bytes.
void ResampleHighBytes(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                       const LongRect& to, Interpolation interpolation) {
  // All of the source is narrowed, not just `from`, because the filter also reads the pixels
  // around it.
  const PixelBufferRef narrow = NewPixelBuffer(source.Bounds());
  {
    const auto narrowing = BeginProgressPart(0.2);
    source.CopyAllTo(*narrow, {.progress = Progress::kShown});
  }
  if (destination.Depth() == 8) return ResampleChannel(*narrow, destination, from, to, interpolation);

  const PixelBufferRef scaled = NewPixelBuffer(to);
  {
    const auto scaling = BeginProgressPart(0.8);
    ResampleChannel(*narrow, *scaled, from, to, interpolation);
  }
  scaled->CopyAllTo(destination, {.progress = Progress::kShown});
}

}  // namespace

void ResampleChannel(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                     const LongRect& to, Interpolation interpolation) {
  const bool narrows = source.Depth() == 16 && destination.Depth() == 8;
  // 16 to 8 bits is the only change of depth allowed. This is checked before the sizes, so a wrong
  // pair fails even with an empty rectangle.
  if (source.Depth() != destination.Depth() && !narrows) FailProgramError();
  if (from.IsEmpty() || to.IsEmpty()) return;

  // Equal sizes come first: a 16-bit channel is then copied without the detour through its high
  // bytes.
  if (from.Size() == to.Size()) {
    source.CopyOffsetTo(to.TopLeft() - from.TopLeft(), destination, to, {.progress = Progress::kShown});
  } else if (narrows || (source.Depth() == 16 && interpolation != Interpolation::kNearest)) {
    // Narrowing comes before picking even for the nearest neighbour, since PickPixels writes as
    // many bytes per sample as the source has.
    ResampleHighBytes(source, destination, from, to, interpolation);
  } else if (interpolation == Interpolation::kNearest || source.Depth() == 1) {
    PickPixels(source, destination, from, to);
  } else if (from.Height() == to.Height() || from.Width() == to.Width()) {
    ResampleOneAxis(source, destination, from, to, interpolation);
  } else {
    // The halfway image holds nothing from outside `from`, so the second pass repeats its edges
    // where the first one could read real neighbours.
    const LongRect between = LongRect::OfSize(SizeBetweenPasses(from.Size(), to.Size()));
    const PixelBufferRef halfway = NewPixelBuffer(between);
    {
      const auto firstHalf = BeginProgressPart(0.5);
      ResampleOneAxis(source, *halfway, from, between, interpolation);
    }
    ResampleOneAxis(*halfway, destination, between, to, interpolation);
  }
}
