/*
 * Works out the whole-pixel bounds of shapes at a zoom and renders their masks as 8-bit coverage.
 * The rectangle is a plain fill. Ellipses and edge shapes are rendered in pieces on several
 * threads: a uniform piece is filled directly, another is computed in a scratch plane and then
 * stored. Edge shapes count covered samples first and turn the counts into shares of 255 through a
 * table that must be built for the same number of samples.
 */
#include "pixels/masks/shape.h"

#include <algorithm>

#include "foundation/geometry/subpixel.h"
#include "pixels/flat_buffer.h"
#include "pixels/masks/rows/selection_rows.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"

namespace {

// Rows and columns per pixel: 55 samples, so that a full count fits into a byte and can index a
// MapTable.
constexpr LongPoint kSmoothSamples{5, 11};
constexpr std::array<uint8_t, 8> kDots{0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA};

// From a number of covered samples to its share of 255.
MapTable SharesOf(int samples) {
  MapTable table;
  // Rounded to the nearest: with 55 samples a count of 1 gives (27 + 255) / 55 = 5, and 55 gives
  // 255. Entries beyond the number of samples would not fit into a byte, hence the limit.
  for (int i = 0; i < 256; ++i)
    table[i] = static_cast<uint8_t>(std::min(255, (samples / 2 + i * 255) / samples));
  return table;
}

void RenderEdges(const EdgeBuffer& edges, const MapTable& shares, TPixelBuffer& mask, const LongRect& piece) {
  if (const auto isInside = edges.IsAllInside(piece)) return mask.FillRect(piece, *isInside ? 255 : 0);
  const ScratchPlane scratch(piece.Size());
  const Plane coverage = scratch.Samples();
  // Counts are added to what the plane holds, so it has to start at 0.
  rows::FillRows(coverage, piece.Size(), 0);
  edges.AccumulateEdgeCoverage(coverage.data, coverage.rowStep, piece);
  rows::MapRows(coverage, coverage, piece.Size(), shares);
  StorePlaneInPixelBuffer(mask, piece, coverage);
}

}  // namespace

// Zoomed before it is rounded: the other way round, the rounding would be magnified too.
LongRect TShape::GetZoomedBounds(int zoom) const {
  return FromSubpixelOutward(ZoomPair(GetSubpixelBounds(), {zoom, zoom}));
}

LongRect TShape::GetZoomedOutlineBounds(int zoom, const LongRect& part) const {
  return FromSubpixelOutward(ZoomPair(part, {zoom, zoom})).InsetByPoint({-OutlineMargin(), -OutlineMargin()});
}

// The edit comes first, so that whoever listens finds the new geometry.
void TShape::ApplyShapeChange(const LongRect& part, const std::function<void()>& edit) {
  edit();
  changed.Emit(part);
}

void TRectShape::DrawOutline(MaskPort& port, const LongRect& clip) const {
  const LongPoint corners[] = {rect_.TopLeft(),
                               {rect_.top, rect_.right},
                               rect_.BottomRight(),
                               {rect_.bottom, rect_.left},
                               rect_.TopLeft()};
  FramePolyline(port, clip, corners);
  // The pattern takes pixels out of the line just drawn, so it must come second. The rectangle is
  // one pixel larger on each side, like the default OutlineMargin().
  port.AndRectWithPattern(
      IntersectLongRects(clip, FromSubpixelOutward(ZoomPair(rect_, port.Zoom())).InsetByPoint({-1, -1})),
      kDots);
}

void TRectShape::RenderMask(TPixelBuffer& mask, AntiAlias) const {
  mask.FillRect(GetBounds(), 255);
}

LongRect TEllipseShape::GetSubpixelBounds() const {
  return ToSubpixel(rect_);
}

void TEllipseShape::RenderMask(TPixelBuffer& mask, AntiAlias antiAlias) const {
  // Without anti-aliasing a pixel counts as covered from 128 on.
  MapTable halves{};
  std::fill(halves.begin() + 128, halves.end(), 255);
  ForEachPieceInParallel(TTileIterator(mask, rect_), Progress::kShown, [&](const LongRect& piece) {
    const LongRect part = piece - rect_.TopLeft();
    if (const auto value = rows::UniformEllipseCoverage(part, rect_.Size()))
      return mask.FillRect(piece, *value);
    const ScratchPlane coverage(piece.Size());
    rows::RenderEllipseCoverage(coverage.Samples(), part, rect_.Size());
    if (antiAlias == AntiAlias::kNo)
      rows::MapRows(coverage.Samples(), coverage.Samples(), piece.Size(), halves);
    StorePlaneInPixelBuffer(mask, piece, coverage.Samples());
  });
}

void TEdgeShape::RenderMask(TPixelBuffer& mask, AntiAlias antiAlias) const {
  const LongRect area = IntersectLongRects(GetBounds(), mask.Bounds());
  if (area.IsEmpty()) return;
  const LongPoint samples = antiAlias == AntiAlias::kNo ? LongPoint{1, 1} : kSmoothSamples;
  const MapTable shares = SharesOf(samples.v * samples.h);

  // The edges are built and resolved once for a band, then shared by all its tiles. Crossings must
  // be resolved before a piece is rendered.
  ForEachPieceInParallel(TBandIterator(mask, area), Progress::kShown, [&](const LongRect& band) {
    EdgeBuffer edges(band, samples);
    AddEdges(edges);
    edges.ResolveEdgeCrossings(fillRule);
    for (const LongRect& piece : TTileIterator(mask, band)) RenderEdges(edges, shares, mask, piece);
  });
}
