/*
 * Darkens the part of the view outside a crop frame that may be turned. SetCorners works out which
 * region a new frame changes and asks for just that to be redrawn. Draw then maps the corners to
 * the device and dims each row to the left and right of where it crosses the frame.
 */
#include "tools/crop/crop_shade.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <utility>

#include "commands/transform/quad.h"
#include "document/view/image_view.h"
#include "graphics/ports/port.h"

namespace {

// To three eighths of their brightness.
void DimPixels(std::span<platform::Pixel> pixels) {
  // The masks drop the bits that a shift brings in from the neighbouring channel. A channel of 200
  // becomes 50 + 25 = 75.
  for (platform::Pixel& pixel : pixels)
    pixel = platform::kBlackPixel | (((pixel >> 2) & 0x3F3F3F) + ((pixel >> 3) & 0x1F1F1F));
}

// Where a row enters a convex quadrilateral and leaves it; the wrong way round if it does not.
std::pair<double, double> CrossingsOfRow(const RealQuad& quad, double v) {
  double left = std::numeric_limits<double>::max(), right = -left;
  for (int corner = 0; corner < 4; ++corner) {
    const RealPoint from = quad[corner], to = quad[CornerAfter(corner)];
    // A corner that lies on the row counts with the edges above it, so it is not missed between
    // two edges. Level edges are skipped here too, which keeps the division below from being by
    // zero.
    if ((from.v <= v) == (to.v <= v)) continue;
    const double h = from.h + (to.h - from.h) * (v - from.v) / (to.v - from.v);
    left = std::min(left, h);
    right = std::max(right, h);
  }
  return {left, right};
}

// A rectangle that lies wholly in the frame.
LongRect CoreOfFrame(const Quad& corners) {
  // Counts on corners that run clockwise from the top left. A frame that is turned far may have no
  // such core, and the result is then empty.
  return {std::max(corners[0].v, corners[1].v), std::max(corners[0].h, corners[3].h),
          std::min(corners[2].v, corners[3].v), std::min(corners[1].h, corners[2].h)};
}

}  // namespace

TCropShade::TCropShade(TImageView& view, const Quad& corners) : TImageOverlay(view), corners_(corners) {
  Update();
}

void TCropShade::SetCorners(const Quad& corners) {
  const Quad before = std::exchange(corners_, corners);
  if (!View() || before == corners) return;
  const Zoom zoom = View()->GetZoom();
  Region changed = zoom.ImageToViewRect(QuadBounds(before).Union(QuadBounds(corners)));
  // Pixels inside both frames stay bright, so they need no redraw. The inset by one leaves a
  // margin for edges that were rounded to view pixels.
  if (const LongRect core = CoreOfFrame(before).Intersect(CoreOfFrame(corners)); !core.IsEmpty())
    changed -= zoom.ImageToViewRect(core).InsetByPoint({1, 1});
  Update(changed);
}

Region TCropShade::Area() const {
  return View()->GetExtent();
}

void TCropShade::Draw(GraphicsPort& port, const LongRect& area) {
  RealQuad onDevice;
  std::ranges::transform(corners_, onDevice.begin(), [&](LongPoint corner) {
    return View()->GetZoom().ImageToViewReal(ToRealPoint(corner)) * port.Grid().Ratio() +
           ToRealPoint(port.ToDevice(LongPoint{}));
  });
  port.PaintRows(port.ToDevice(Region(area)), [&](LongPoint start, std::span<platform::Pixel> pixels) {
    // A row is judged at its middle, hence the half.
    const auto [left, right] = CrossingsOfRow(onDevice, start.v + 0.5);
    if (left > right) return DimPixels(pixels);
    // Turns a crossing into an index in this run, which may start or end anywhere on the row. In a
    // run that starts at 10, a left crossing at 14.6 dims the first 5 pixels.
    const auto place = [&](double h) {
      return static_cast<size_t>(
          std::clamp(std::round(h) - start.h, 0.0, static_cast<double>(pixels.size())));
    };
    DimPixels(pixels.first(place(left)));
    DimPixels(pixels.subspan(place(right)));
  });
}
