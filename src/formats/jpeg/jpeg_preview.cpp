#include "formats/jpeg/jpeg_preview.h"

#include <algorithm>
#include <cmath>

#include "formats/jpeg/jpeg_streams.h"
#include "formats/jpeg/photo_segments.h"
#include "foundation/core/failure.h"
#include "graphics/resample.h"

namespace {

constexpr int kQuickReduction = 8;

// Never enlarges.
double ScaleToFit(LongPoint size, LongPoint largest) {
  return std::min({1.0, static_cast<double>(largest.v) / size.v, static_cast<double>(largest.h) / size.h});
}

LongPoint Scaled(LongPoint size, double scale) {
  const auto side = [&](int32_t length) {
    return std::max(1, static_cast<int32_t>(std::lround(length * scale)));
  };
  return {side(size.v), side(size.h)};
}

platform::Image DecodeUpright(jpeg::Decoder& decoder, Uprighting uprighting) {
  const LongPoint storedSize{decoder.Rows(), decoder.Columns()};
  const int components = decoder.GetHeader().info.components;
  const TJPEGBand stored(storedSize, components);
  const auto tile = stored.As<jpeg::Tile>();
  decoder.ReadBand({&tile, 1}, storedSize.v);

  const LongPoint size = uprighting.SizeOf(storedSize);
  const auto plane = [&](int color) { return uprighting.View(stored.PlaneOf(color % components), size); };
  const ConstPlane red = plane(0), green = plane(1), blue = plane(2);
  platform::Image image(size);
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      image.Row(at.v)[at.h] = platform::kBlackPixel | red[at] << 16 | green[at] << 8 | blue[at];
    }
  }
  return image;
}

}  // namespace

FilePreview MakeJPEGPreview(std::span<const uint8_t> file, LongPoint largestSize) {
  jpeg::Header header = jpeg::ReadHeader(file);
  if (header.info.colourKind == jpeg::ColourKind::kCmyk) RaiseFailure(kErrSilent);
  const Uprighting uprighting = TakeOrientationMark(header.segments);
  const LongPoint imageSize = uprighting.SizeOf({header.info.rows, header.info.columns});
  const double scale = ScaleToFit(imageSize, largestSize);

  jpeg::Decoder decoder(file, scale * kQuickReduction <= 1 ? jpeg::Scale::kEighth : jpeg::Scale::kFull);
  const platform::Image image = DecodeUpright(decoder, uprighting);
  const LongRect wanted = LongRect::OfSize(Scaled(imageSize, scale));
  const Stretching stretching{image.Bounds(), image.Bounds(), wanted, Stretch::kHalftone};
  return {Resample(PixelMapReader(ToPixelMap(image)), stretching, wanted), imageSize};
}
