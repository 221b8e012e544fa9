/*
 * Turns the document's shapes into pixels by asking the platform how much of each pixel an outline
 * covers and then blending the shape's single colour in by that share. DrawRealTextItems blends
 * into a band of 8-bit samples for display, while PaintAllIntoChannels writes into the channels of
 * a flat image or a layer, in the document's own mode and depth. Both take outlines from points to
 * pixels by the document's resolution, and both go through the list from its first path to its
 * last, so a later shape lies over an earlier one.
 */
#include "document/shapes/draw_words.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>
#include <vector>

#include "codes/document/shapes.h"
#include "document/image/channel_values.h"
#include "document/image/image_document.h"
#include "document/image/image_size.h"
#include "document/image/new_layers.h"
#include "document/shapes/path_list.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"
#include "pixels/rows/blend_rows.h"
#include "pixels/rows/pixel_plane.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

// Rounds outwards so that partly covered pixels count: an extent from 2.3 to 5.1 becomes 2 to 6.
// Two opposite corners are enough as long as the matrix scales and shifts without turning or
// skewing.
LongRect PixelsAround(const TPath& path, const AffineMatrix& toPixels) {
  // Converting a double that int32_t can't hold is undefined, so the value is first held within
  // 16777216 either way. That also leaves room for widths and offsets calculated from the result.
  const auto pin = [](double value) {
    constexpr double kFarOutside = 1 << 24;
    return static_cast<int32_t>(std::clamp(value, -kFarOutside, kFarOutside));
  };
  const RealRect points = path.GetOutline().Bounds();
  const RealRect exact =
      RealRect::FromPoints(toPixels.Apply(points.TopLeft()), toPixels.Apply(points.BottomRight()));
  return {pin(std::floor(exact.top)), pin(std::floor(exact.left)), pin(std::ceil(exact.bottom)),
          pin(std::ceil(exact.right))};
}

platform::Outline OutlineInPixels(const TPath& path, const AffineMatrix& toPixels) {
  return path.GetOutline().Mapped([&](RealPoint point) { return toPixels.Apply(point); });
}

uint8_t ValueInChannel(const TImageDocument& document, RGB8 color, int slot) {
  return ColorChannelValue(document, ColorSpec::FromRGB8(color[0], color[1], color[2]),
                           CompositeMaskForMode(document.Mode()), slot);
}

// With fewer than three colour channels the colour goes through the very value that painting would
// store, so the screen agrees with the painted result.
RGB8 ColorAsShown(const TImageDocument& document, RGB8 color) {
  if (document.CountColorChannels() >= 3) return color;
  const uint8_t value = ValueInChannel(document, color, 0);
  const IndexedColorTable& table = document.Properties().colorTable;
  if (document.Mode() == ImageMode::kIndexed)
    return {table.red[value], table.green[value], table.blue[value]};
  // A bitmap's value counts the other way round from grey: 255 becomes 0, which is black.
  const uint8_t grey = document.Mode() == ImageMode::kBitmap ? 255 - value : value;
  return {grey, grey, grey};
}

// Adds the coverage to the transparency, and makes of it the share that the new colour has in each pixel.
void CoverTransparency(std::span<uint8_t> coverage, Plane transparency, LongPoint size) {
  uint8_t* share = coverage.data();
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h, ++share) {
      // Skipping zero keeps the division below sound: even a share of 1 over an opacity of 0 makes
      // the opacity 1.
      if (*share == 0) continue;
      uint8_t& opacity = transparency[at];
      // A share of 128 over an opacity of 100 adds 78, which makes 178, and the new colour's share
      // becomes 183. Over an empty pixel the share becomes 255, so nothing of the old hidden
      // colour shows through; over an opaque one it stays 128.
      opacity = static_cast<uint8_t>(opacity + (*share * (255 - opacity) + 127) / 255);
      *share = static_cast<uint8_t>((*share * 255 + opacity / 2) / opacity);
    }
  }
}

void PaintValue(uint8_t value, TPixelBuffer& channel, const LongRect& piece, ConstPlane coverage) {
  const TTileWriteLock lock(channel, piece.TopLeft());
  if (channel.Depth() == 1) {
    // One row of the value, with a byte for every 8 pixels and one more for a remainder: 20 pixels
    // take 3 bytes.
    const std::vector<uint8_t> bits(piece.Width() / 8 + 1, value);
    return rows::BlendBitRows(rows::BitBlend::kReplace, {bits.data()}, lock.Bits(), coverage, piece.Size());
  }
  // At 16 bits both bytes of a sample get the same value, so 255 becomes 65535, and the order of
  // the bytes doesn't matter.
  for (int byte = 0; byte < channel.Depth() / 8; ++byte)
    rows::BlendValueMasked(value, lock.Pixels().Shifted(byte), coverage, piece.Size());
}

void PaintIntoChannels(const TPath& path, const TImageDocument& document, const ChannelSet& channels) {
  const platform::Outline outline = OutlineInPixels(path, PointsToPixels(document.Resolution()));
  // Indexed values are positions in the colour table, and a mean of two positions would be some
  // unrelated colour. Coverage is therefore cut to all or nothing: 127 gives 0 and 128 gives 255.
  const bool canMix = document.Mode() != ImageMode::kIndexed;
  std::vector<uint8_t> values;
  // The values are used below by their position in this list, which relies on the mode's colour
  // slots counting up from 0 without a gap.
  for (const int slot : SlotsInMask(CompositeMaskForMode(document.Mode())))
    values.push_back(ValueInChannel(document, path.GetColor(), slot));

  const TTileIterator pieces(channels.PresentBuffers(), PixelBoundsOf(path, document));
  ForEachPieceInParallel(pieces, Progress::kShown, [&](const LongRect& piece) {
    // Each piece makes its own coverage, because CoverTransparency overwrites it while other
    // pieces are being painted in parallel.
    std::vector<uint8_t> coverage = platform::CoverageOf(outline, piece);
    if (!canMix)
      std::ranges::transform(coverage, coverage.begin(), [](uint8_t part) { return part < 128 ? 0 : 255; });
    // This has to come before the colours, which need the shares that it leaves in `coverage`.
    // Without a transparency channel the plain coverage already is the share.
    if (const PixelBufferRef& transparency = channels[kTransparencySlot])
      CoverTransparency(coverage, TTileWriteLock(*transparency, piece.TopLeft()).Pixels(), piece.Size());
    for (int slot = 0; slot < std::ssize(values); ++slot)
      PaintValue(values[slot], *channels[slot], piece, {coverage.data(), piece.Width()});
  });
}

// The set is passed by value, but it holds references to buffers, so the paint lands in the
// caller's pixels.
void PaintAllIntoChannels(std::span<const TPathRef> paths, const TImageDocument& document,
                          ChannelSet channels) {
  const TProgressTask task(kTextPaintingWords);
  for (int index = 0; index < std::ssize(paths); ++index) {
    const auto step = BeginProgressStep(index, std::ssize(paths));
    PaintIntoChannels(*paths[index], document, channels);
  }
}

}  // namespace

bool AreWordsShown(const TImageDocument& document) {
  return !document.Properties().hidesPaths;
}

void SetWordsShown(TImageDocument& document, bool shown) {
  // Setting the same state again sends no signal, so listeners don't redraw for nothing.
  if (AreWordsShown(document) == shown) return;
  document.Properties().hidesPaths = !shown;
  document.Signals().pathsChanged.Emit();
}

TPathListRef ShownPaths(const TImageDocument& document) {
  return AreWordsShown(document) ? document.Properties().paths : nullptr;
}

bool HasTextItems(const TImageDocument& document) {
  return !PathsOf(document).empty();
}

LongRect PixelBoundsOf(const TPath& path, const TImageDocument& document) {
  return PixelsAround(path, PointsToPixels(document.Resolution()));
}

void DrawRealTextItems(const TImageDocument& document, const TextBand& band) {
  const TPathListRef paths = ShownPaths(document);
  if (!paths) return;
  // Points become the photo's pixels first and the zoomed photo's pixels second, which are the
  // coordinates of `band.place`.
  const AffineMatrix toBand = PointsToPixels(document.Resolution()).Concat(AffineMatrix::Scaling(band.zoom));
  for (const TPathRef& path : *paths) {
    // Clipping before the coverage is made keeps the cost to what the band can show.
    const LongRect area = IntersectLongRects(PixelsAround(*path, toBand), band.place);
    if (area.IsEmpty()) continue;
    const std::vector<uint8_t> coverage = platform::CoverageOf(OutlineInPixels(*path, toBand), area);
    RGB8 color = ColorAsShown(document, path->GetColor());
    // A grey band gets the luminance in the first part, and the loop below ends at the first
    // missing pointer.
    if (!band.rgb[1]) color[0] = RGBLuminance(color[0], color[1], color[2]);
    for (size_t part = 0; part < color.size() && band.rgb[part]; ++part) {
      const Plane samples = {band.rgb[part], band.rowBytes, band.step};
      rows::BlendValueMasked(color[part], samples.From(area.TopLeft() - band.place.TopLeft()),
                             {coverage.data(), area.Width()}, area.Size());
    }
  }
}

void DrawRealTextItems(const TImageDocument& document, platform::Image& image, const LongRect& area,
                       LongPoint corner, RealPoint zoom) {
  // The pointer already stands at the left edge of `area`, so the band's first sample is the top
  // left pixel of `area`. If that is column 10 and `corner` is at 500, the band begins at column
  // 510 of the zoomed photo.
  const PixelPlane pixels = {image.Row(area.top) + area.left, image.DeviceSize().h};
  const Plane red = pixels.Samples(Lane::kRed);
  DrawRealTextItems(document,
                    {.rgb = {red.data, pixels.Samples(Lane::kGreen).data, pixels.Samples(Lane::kBlue).data},
                     .step = red.columnStep,
                     .rowBytes = red.rowStep,
                     .place = area + corner,
                     .zoom = zoom});
}

LayerRef NewLayerOfWords(const TImageDocument& document, const TPathList& words) {
  LayerRef layer = NewLayerForDocument(document, {.name = GetIndexedString(kTextWordsLayer)});
  PaintAllIntoChannels(words, document, layer->channels);
  return layer;
}

std::unique_ptr<TImageDocument> CopyWithWordsAsPixels(const TImageDocument& document) {
  // May be null, which is passed on if there are no words either; with words a copy is needed in
  // any case.
  auto copy = CopyWithoutPrompts(document);
  if (!HasTextItems(document)) return copy;
  if (!copy) copy = document.Duplicate(TImageDocument::Duplication::kKeepLayers);
  // Cleared even if the words are hidden, so those are dropped instead of painted. The paths to
  // paint come from the original, which still has them.
  copy->Properties().paths = nullptr;
  const TPathListRef paths = ShownPaths(document);
  if (!paths) return copy;

  TImageData& image = *copy->ImageData();
  if (image.HasNoLayers()) {
    PaintAllIntoChannels(*paths, document, image.GetChannels());
  } else {
    image.AddLayer(image.CountLayers(), NewLayerOfWords(document, *paths));
  }
  return copy;
}
