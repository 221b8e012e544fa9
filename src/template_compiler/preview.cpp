/*
 * Renders a composed page as a JPEG held in a string. DrawPreview paints two layers at the same
 * pixel size: a ground of white paper with a landscape where each photo goes, and the artwork read
 * back from the drawing and its overlays. LayOver blends the artwork onto the ground by its
 * coverage, so the landscapes show only where the artwork lets them through, and EncodeJpeg packs
 * the three colour planes.
 */
#include "template_compiler/preview.h"

#include <algorithm>

#include "formats/artwork/drawing/raster_port.h"
#include "jpeg/encoder.h"
#include "jpeg/quality.h"
#include "template_compiler/drawing_writer.h"

namespace template_compiler {
namespace {

constexpr int kPreviewSide = 256;
constexpr int kProofSide = 1600;

// From the left edge of the unit square to its right edge, and down to its bottom.
platform::Outline Hill(double left, double firstBend, double secondBend, double right) {
  // Points are v first, then h: left and right are the heights of the ridge at the two edges, and
  // the bends steer the curve between them.
  platform::Outline hill;
  hill.MoveTo({left, 0});
  hill.CurveTo({firstBend, 0.35}, {secondBend, 0.6}, {right, 1});
  hill.LineTo({1, 1});
  hill.LineTo({1, 0});
  return hill;
}

void AddLandscape(const Placement& photo, std::vector<ArtworkShape>& shapes) {
  const auto add = [&](const platform::Outline& outline, RGB8 color) {
    shapes.push_back({Mapped(outline, photo.FromUnitSquare()), color});
  };
  constexpr int kSkyBands = 24;
  for (int band = 0; band < kSkyBands; ++band) {
    const auto between = [&](int top, int horizon) {
      return uint8_t(top + (horizon - top) * band / kSkyBands);
    };
    // Bands overlap: each reaches down to 0.75 and the next paints over it from a little lower, so
    // no seam shows. Red goes from 96 in band 0 to 226 in band 23.
    add(OutlineOf({0.6 * band / kSkyBands, 0, 0.75, 1}),
        {between(96, 232), between(160, 238), between(218, 232)});
  }
  platform::Outline dot;
  // Only the middle goes through the unit square. The width is in page units, so the sun keeps its
  // shape in an oblong window: 16 wide in one of 200 by 100.
  const RealPoint sun = photo.FromUnitSquare().Apply({0.3, 0.66});
  dot.MoveTo(sun);
  dot.LineTo(sun + RealPoint{0, 0.01});
  shapes.push_back(
      {platform::StrokeOf(dot, 0.16 * std::min(photo.rect.Width(), photo.rect.Height())), {255, 247, 214}});
  add(Hill(0.56, 0.28, 0.72, 0.5), {146, 176, 196});
  add(Hill(0.62, 0.76, 0.46, 0.64), {140, 182, 140});
  add(Hill(0.74, 0.58, 0.86, 0.78), {172, 196, 96});
  add(Hill(0.92, 0.96, 0.78, 0.86), {92, 146, 74});
}

void LayOver(RasterPort::Planes& ground, const RasterPort::Planes& top) {
  const uint8_t* alpha = top[RasterPort::kCoveragePlane].data();
  for (int plane = 0; plane < RasterPort::kCoveragePlane; ++plane) {
    uint8_t* under = ground[plane].data();
    const uint8_t* over = top[plane].data();
    // Adding 127 rounds to the nearest: black at alpha 128 over white gives 32512 / 255 = 127.
    // Both layers must have planes of one size.
    for (size_t at = 0, size = top[plane].size(); at < size; ++at)
      under[at] = static_cast<uint8_t>((over[at] * alpha[at] + under[at] * (255 - alpha[at]) + 127) / 255);
  }
}

std::string EncodeJpeg(const RasterPort::Planes& planes, LongPoint size) {
  std::string file;
  jpeg::Encoder encoder({.quality = jpeg::kHighestQuality, .columns = size.h, .rows = size.v},
                        [&](std::span<const uint8_t> bytes) { file.append(bytes.begin(), bytes.end()); });
  const jpeg::ConstTile tile = {{planes[0].data(), planes[1].data(), planes[2].data()}, size.h, size.h};
  encoder.WriteBand({&tile, 1}, size.v);
  encoder.Finish();
  return file;
}

}  // namespace

std::string DrawPreview(const Page& page, const Sheet& sheet, Picture picture,
                        std::span<const std::string_view> overlays) {
  std::vector<std::string_view> files = {page.drawing};
  files.insert(files.end(), overlays.begin(), overlays.end());
  std::vector<ArtworkShape> artwork = RecordArtworkPages(files).shapes;
  artwork.insert(artwork.end(), page.words.begin(), page.words.end());

  const bool isProof = picture == Picture::kProof;
  const RealRect shown = isProof ? RealRect::OfSize(sheet.size) : sheet.panels.front().rect;
  // The longer side gets the full count of pixels: a proof of an upright A4 sheet is 1600 high and
  // 1131 wide.
  const double scale = (isProof ? kProofSide : kPreviewSide) / std::max(shown.Width(), shown.Height());
  const LongRect pixels = LongRect::OfSize(Round(shown.Size() * scale));

  // The paper reaches a point beyond what is shown, so that its own edge can't soften the border
  // pixels.
  std::vector<ArtworkShape> ground = {{OutlineOf(shown.InsetByPoint({-1, -1})), {255, 255, 255}}};
  for (const Placement& photo : page.photos) AddLandscape(photo, ground);
  RasterPort::Planes planes = RasterPort(ground, shown, pixels).Paint(pixels);
  LayOver(planes, RasterPort(artwork, shown, pixels).Paint(pixels));
  return EncodeJpeg(planes, pixels.Size());
}

}  // namespace template_compiler
