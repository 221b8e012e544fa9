/*
 * Paints recorded shapes into planes of pixels. The constructor does the work that is the same for
 * every piece: it maps each outline to pixels and finds the rectangle that the shape can touch.
 * Paint then changes no member and fills planes of its own, which lets several threads share one
 * port.
 */
#include "formats/artwork/drawing/raster_port.h"

#include "formats/artwork/drawing/rows/paint_rows.h"

RasterPort::RasterPort(std::span<const ArtworkShape> shapes, const RealRect& from, const LongRect& to) {
  const AffineMatrix matrix = AffineMatrix::MapRectToRect(from, ToRealRect(to));
  const auto toPixels = [&](RealPoint point) { return matrix.Apply(point); };
  const auto rounded = [&](const RealRect& rect) {
    return LongRect::FromPoints(Round(rect.TopLeft()), Round(rect.BottomRight()));
  };
  for (const ArtworkShape& shape : shapes) {
    platform::Outline outline = shape.outline.Mapped(toPixels);
    // Grown by a pixel on each side before rounding, so that a soft edge is not cut off.
    LongRect reach = IntersectLongRects(rounded(outline.Bounds().InsetByPoint({-1, -1})), to);
    // On whole pixels: along a soft edge, each shape would let those beneath it show through.
    if (const auto& clip = shape.clip) {
      reach = IntersectLongRects(
          reach, rounded(RealRect::FromPoints(toPixels(clip->TopLeft()), toPixels(clip->BottomRight()))));
    }
    if (!reach.IsEmpty())
      placed_.push_back({{std::move(outline), shape.color, shape.fill, shape.action}, reach});
  }
}

RasterPort::Planes RasterPort::Paint(const LongRect& pixels) const {
  const size_t width = pixels.Width();
  Planes planes;
  for (int index = 0; auto& plane : planes)
    plane.assign(width * pixels.Height(), index++ == kCoveragePlane ? 0 : 255);

  // Kept in the order of the artwork, so that later shapes cover or erase earlier ones.
  for (const auto& [shape, reach] : placed_) {
    const LongRect area = IntersectLongRects(reach, pixels);
    if (area.IsEmpty()) continue;
    const std::vector<uint8_t> coverage = platform::CoverageOf(shape.outline, area, shape.fill);
    // Where the area's first pixel lies in the piece. In a piece 10 wide, an area 2 down and 3
    // across starts at 23.
    const size_t start = (area.top - pixels.top) * width + (area.left - pixels.left);
    // Rows are a whole piece apart in the planes, but the coverage is packed to the area's width.
    const PaintedRows rows = {{&planes[0][start], &planes[1][start], &planes[2][start]},
                              &planes[kCoveragePlane][start],
                              width,
                              area.Width(),
                              area.Height()};
    if (shape.action == PaintAction::kErase) {
      EraseCoveredRows(rows, coverage.data());
    } else {
      PaintCoveredRows(rows, coverage.data(), shape.color);
    }
  }
  return planes;
}
