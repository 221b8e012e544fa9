/*
 * Runs a kernel over a rectangle, cut into pieces that are worked on in parallel. Each piece is
 * read together with a margin as wide as the kernel's reach, and what lies outside the source is
 * filled with the edge value or repeats the nearest pixel. One entry works on tiled buffers and
 * reads from a snapshot; the other works on planes in memory and lets the kernel read them
 * directly where it can. Both cut with CutIntoPieces and differ in how a piece is loaded and
 * stored.
 */
#include "pixels/neighbourhood/engine.h"

#include <algorithm>
#include <vector>

#include "core/failure.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/scratch_plane.h"

namespace {

// The margins are worked on twice, so pieces grow with the reach: they then add a quarter on each side at
// most.
constexpr int kReachesPerPiece = 4;
constexpr int kShortestPiece = 128;
// Row routines have a ragged end in every row.
constexpr int kNarrowestPiece = 480;

// Pieces are whole cells of the grid that starts at `origin`, as far as the rectangle allows.
std::vector<LongRect> CutIntoPieces(const LongRect& rect, LongPoint reach, LongPoint origin, LongPoint cell) {
  const auto wholeCells = [](int length, int unit) { return (length + unit - 1) / unit * unit; };
  // With a reach of 200 and cells of 256, 800 pixels are rounded up to 1024; with a reach of 10,
  // the shortest sides give 256 by 512.
  const LongPoint size{wholeCells(std::max(kShortestPiece, kReachesPerPiece * reach.v), cell.v),
                       wholeCells(std::max(kNarrowestPiece, kReachesPerPiece * reach.h), cell.h)};
  // `rect` must not start above or left of `origin`: a negative remainder would make the first
  // piece begin inside the rectangle and leave a strip out.
  const LongPoint offset = rect.TopLeft() - origin;

  std::vector<LongRect> pieces;
  // Starts at the cell's own edge and is trimmed afterwards: for a top of 300 and cells of 256, at
  // 256. So all later cuts fall between cells too.
  for (int top = rect.top - offset.v % cell.v; top < rect.bottom; top += size.v) {
    for (int left = rect.left - offset.h % cell.h; left < rect.right; left += size.h) {
      pieces.push_back(LongRect::At({top, left}, size).Intersect(rect));
    }
  }
  return pieces;
}

// Looks at no pixel.
std::optional<uint8_t> UniformValueIn(const FilterSource& source, const LongRect& area) {
  const LongRect& bounds = source.buffer.Bounds();
  if (!bounds.Overlaps(area)) return source.edgeValue;
  const std::optional<uint8_t> value = source.buffer.GetFillValue(area);
  // An area that hangs over the source is uniform only if the edge value agrees with the pixels,
  // or if the pixels are repeated. Solid 255 with an edge value of 0 gives no value.
  return !source.edgeValue || source.edgeValue == value || bounds.ContainsRect(area) ? value : std::nullopt;
}

void MakePiece(const FilterSource& source, TPixelBuffer& destination, const LongRect& piece,
               const Kernel& kernel) {
  const LongRect needed = SourceRectFor(piece, kernel);
  // The margin has to be uniform as well, since it flows into the result. A kernel without
  // `ofUniform` is run in any case.
  if (const auto value = UniformValueIn(source, needed); value && kernel.ofUniform) {
    return destination.FillRect(piece, kernel.ofUniform(*value));
  }
  const ScratchPlane from(piece.Size(), kernel.reach);
  const ScratchPlane to(piece.Size());
  LoadPlaneFromPixelBuffer(
      source.buffer, needed, from.WithMargin(),
      source.edgeValue ? OutsideMode::Fill(*source.edgeValue) : OutsideMode{OutsideMode::kRepeatEdge});
  kernel.run({from.Samples(), to.Samples(), piece});
  StorePlaneInPixelBuffer(destination, piece, to.Samples());
}

void LoadBlockWithEdges(const FilterSourceBlock& source, const LongRect& area, Plane to) {
  const LongRect& bounds = source.bounds;
  // For columns 0 to 100, an area from -3 to 8 has 3 before, 8 inside and none behind. An area
  // wholly to one side is limited to its own width, so `inside` becomes 0 and not negative.
  const int before = std::clamp(bounds.left - area.left, 0, area.Width());
  const int behind = std::clamp(area.right - bounds.right, 0, area.Width());
  const int inside = area.Width() - before - behind;
  for (int v = area.top; v < area.bottom; ++v) {
    uint8_t* row = to.Row(v - area.top);
    const int nearest = std::clamp(v, bounds.top, bounds.bottom - 1);
    // With an edge value, rows above and below are solid. Without one, the nearest row is used in
    // full, so corners repeat the corner pixel.
    if (source.edgeValue && nearest != v) {
      std::fill_n(row, area.Width(), *source.edgeValue);
      continue;
    }
    const ConstPlane from = source.pixels.From({nearest - bounds.top, 0});
    std::fill_n(row, before, source.edgeValue.value_or(from[{0, 0}]));
    if (inside > 0)
      rows::CopyRows(from.From({0, area.left + before - bounds.left}), {row + before}, {1, inside});
    std::fill_n(row + before + inside, behind, source.edgeValue.value_or(from[{0, bounds.Width() - 1}]));
  }
}

void MakePiece(const FilterSourceBlock& source, Plane to, const LongRect& piece, const Kernel& kernel) {
  // Kernels write adjacent bytes. For interleaved samples the piece is made in a packed plane and
  // then copied, so this call repeats itself just once.
  if (to.columnStep != 1) {
    const ScratchPlane packed(piece.Size());
    MakePiece(source, packed.Samples(), piece, kernel);
    return rows::CopyRows(packed.Samples(), to, piece.Size());
  }
  const LongRect needed = SourceRectFor(piece, kernel);
  // Needs no copy if the margin, too, lies within the block. Other pieces may be writing to `to`
  // meanwhile, so with a reach it must not share memory with the source.
  if (source.pixels.columnStep == 1 && source.bounds.ContainsRect(needed)) {
    return kernel.run({source.pixels.From(piece.TopLeft() - source.bounds.TopLeft()), to, piece});
  }
  const ScratchPlane from(piece.Size(), kernel.reach);
  LoadBlockWithEdges(source, needed, from.WithMargin());
  kernel.run({from.Samples(), to, piece});
}

}  // namespace

void RunNeighbourhoodFilter(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect,
                            const Kernel& kernel, Progress progress) {
  if (source.buffer.Depth() != 8 || destination.Depth() != 8) FailProgramError();
  const LongRect area = IntersectLongRects(rect, destination.Bounds());
  if (area.IsEmpty()) return;

  // Pieces read beyond their own sides, and the destination may be the source. Without the
  // snapshot, a piece could read what its neighbour has already filtered.
  const PixelBufferRef before = source.buffer.Clone();
  const TileGrid& grid = destination.Grid();
  // Cut along the destination's tiles, so that no two threads store into the same one.
  ForEachPieceInParallel(CutIntoPieces(area, kernel.reach, grid.rect.TopLeft(), grid.tileSize), progress,
                         [&](const LongRect& piece) {
                           MakePiece({*before, source.edgeValue}, destination, piece, kernel);
                         });
}

void RunNeighbourhoodFilter(const FilterSourceBlock& source, Plane to, const LongRect& rect,
                            const Kernel& kernel) {
  if (rect.IsEmpty()) return;
  // Even with an edge value, the loading of margins looks for a nearest row, which an empty source
  // does not have.
  if (source.bounds.IsEmpty()) FailProgramError();
  // Large cells, so that the piece of a caller who has cut the work already is seldom cut again.
  constexpr LongPoint kCell{512, 1024};
  // The grid starts at the rectangle's own corner. A block of up to 512 by 1024 stays whole as
  // long as the reach is no more than 128 rows and 256 columns.
  ForEachPieceInParallel(CutIntoPieces(rect, kernel.reach, rect.TopLeft(), kCell), Progress::kSilent,
                         [&](const LongRect& piece) {
                           MakePiece(source, to.From(piece.TopLeft() - rect.TopLeft()), piece, kernel);
                         });
}
