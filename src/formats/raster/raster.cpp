/*
 * Carries flat pictures between file formats and documents. A Raster is allocated by a reader or
 * taken from a document, merged with its transparency or flattened without it, and GiveTo hands
 * one over to a document. SetTransparency keeps the rule that a raster with transparency is grey
 * or RGB at 8 bits, on which writers and DivideByTransparency can build. The functions at the end
 * judge whether layers amount to one picture, turn channels upright and convert resolutions.
 */
#include "formats/raster/raster.h"

#include <algorithm>
#include <cmath>

#include "codes/formats/raster.h"
#include "document/image/image_document.h"
#include "formats/details/details.h"
#include "formats/raster/rows/transparency_rows.h"
#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/parallel.h"
#include "pixels/tile_iterator.h"

namespace {

constexpr uint8_t kOpaque = 255;
constexpr double kMetersInInch = 0.0254;

Raster ColorsOf(const TImageDocument& document, const ChannelSet& channels) {
  const ImageProperties& properties = document.Properties();
  Raster raster{.mode = document.Mode(),
                .channels = channels,
                .colorTable = properties.colorTable,
                .resolution = document.Resolution(),
                .description = properties.caption ? properties.caption->text : ""};
  // Keeps just the colours; Merged adds the transparency afterwards through SetTransparency.
  raster.channels.KeepMasked(ChannelMaskOfFirst(raster.CountColors()));
  return raster;
}

// Gives back the same buffer when it already fits, else a converted copy, so the original stays as
// it was.
PixelBufferRef InEightBits(const PixelBufferRef& channel) {
  if (channel->Depth() == 8) return channel;
  const PixelBufferRef converted = NewPixelBuffer(channel->Bounds());
  channel->CopyAllTo(*converted);
  return converted;
}

void LookUpColors(Raster& raster) {
  // Holds on to the indices, because the first round already replaces channel 0 with red.
  const PixelBufferRef indices = raster.channels[0];
  const IndexedColorTable& table = raster.colorTable;
  for (int slot = 0; const MapTable* values : {&table.red, &table.green, &table.blue}) {
    const PixelBufferRef color = raster.channels[slot++] = indices->Clone();
    // Filled before the mapping, so that these tiles go through the table as index 0 too.
    color->FillUndefinedTiles(0);
    color->MapThroughTable(*values);
  }
  raster.mode = ImageMode::kRGB;
}

}  // namespace

// Takes sides as wide as files state them. They are narrowed to 32 bits only after the checks, and
// multiplied only once each is known to be within the limit.
Raster Raster::Allocate(int64_t rows, int64_t columns, ImageMode mode, int depth, int64_t mostPixels) {
  if (rows < 1 || columns < 1) RaiseFailure(kErrDamagedData);
  if (std::max(rows, columns) > kMaxImageSide || rows * columns > mostPixels)
    RaiseFailure(kErrPictureTooLarge);
  const LongRect bounds = LongRect::OfSize({static_cast<int32_t>(rows), static_cast<int32_t>(columns)});
  return {
      .mode = mode,
      .channels = ChannelSet::Allocate(ChannelMaskOfFirst(ColorChannelCountForMode(mode)), bounds, depth)};
}

Raster Raster::Merged(const TImageDocument& document) {
  const ChannelSet merged = document.GetMergedChannels();
  Raster raster = ColorsOf(document, merged);
  raster.SetTransparency(merged[kTransparencySlot]);
  return raster;
}

Raster Raster::Flattened(const TImageDocument& document) {
  return ColorsOf(document, document.GetFlattenedChannels());
}

// Changes the raster to suit the transparency, so mode and depth may differ afterwards. An absent
// or fully opaque one is dropped and leaves the colours untouched.
void Raster::SetTransparency(PixelBufferRef transparency) {
  channels[kTransparencySlot] = {};
  if (!transparency || transparency->GetContentBounds(kOpaque).IsEmpty()) return;
  // The mode has to change before the loop below, as CountColors follows from it: an indexed
  // raster then has three colours to convert.
  if (mode == ImageMode::kIndexed) LookUpColors(*this);
  if (mode == ImageMode::kBitmap) mode = ImageMode::kGreyscale;
  for (int slot = 0; slot < CountColors(); ++slot) channels[slot] = InEightBits(channels[slot]);
  channels[kTransparencySlot] = std::move(transparency);
}

// Works in place on the colours and does nothing without transparency. The bands don't overlap, so
// they can be worked on side by side, each with its own memory.
void Raster::DivideByTransparency() {
  if (!Transparency()) return;
  const std::vector<LongRect> bands = BandsOf(*Transparency(), CountRowsThatFit(Bounds().Width()));
  ParallelFor(static_cast<int>(bands.size()), Progress::kShown, [&](int index) {
    TFlatPixelBuffer color(bands[index]), alpha(bands[index]);
    alpha.LoadFrom(*Transparency());
    for (int slot = 0; slot < CountColors(); ++slot) {
      color.LoadFrom(*channels[slot]);
      DivideByAlpha(color.Pixels(), alpha.Pixels(), bands[index].Size());
      color.StoreInto(*channels[slot]);
    }
  });
}

void Raster::GiveTo(TImageDocument& document) const {
  document.SetFormat(Bounds().Size(), {mode, Depth(), CountColors()}, kErrPictureTooLarge);
  // Transparent pixels need a layer; an opaque picture becomes the document's own channels.
  if (Transparency()) {
    const auto layer = MakeCounted<TLayer>();
    layer->channels = channels;
    document.ImageData()->AddLayer(0, layer);
  } else {
    document.ImageData()->SetChannels(channels);
  }
  if (mode == ImageMode::kIndexed) document.Properties().colorTable = colorTable;
  document.SetResolution(resolution);
  ImageProperties& properties = document.Properties();
  TakeDetails(details, properties);
  properties.foreign.pngTexts = texts;
  // The description only fills a gap: a caption that has text by now is kept.
  if (description.empty()) return;
  if (!properties.caption) properties.caption.emplace();
  if (properties.caption->text.empty()) properties.caption->text = description;
}

// True when the layers can be dropped without loss: there are none, or a single visible one that
// shows as it is, has no mask or other data of its own, and reaches nowhere beyond the picture.
bool IsOnePicture(const TImageData& image) {
  if (image.HasNoLayers()) return true;
  const TLayer& layer = *image.GetLayerRef(0);
  return image.CountLayers() == 1 && layer.visible && layer.ShowsAsItIs() && !layer.HasMask() &&
         !layer.projectData && !layer.HasPlacementRect() &&
         image.Bounds().ContainsRect(layer.GetFullPixels().channels.Bounds());
}

// One at a time, so that only one is there twice.
void TurnUpright(ChannelSet& channels, Flips flips) {
  for (int done = 0; const int slot : SlotsInMask(channels.PresenceMask())) {
    const auto step = BeginProgressStep(done++, channels.CountPresent());
    const TPixelBuffer& stored = *channels[slot];
    const PixelBufferRef upright =
        NewPixelBuffer(LongRect::OfSize(flips.SizeAfter(stored.Bounds().Size())), stored.Depth());
    CopyFlippedTransposed(stored, *upright, flips);
    channels[slot] = upright;
  }
}

uint32_t ToPixelsPerMeter(Fixed pixelsPerInch) {
  // 72 pixels per inch are 72 / 0.0254 = 2834.6, rounded to 2835.
  return static_cast<uint32_t>(std::lround(FixedToReal(pixelsPerInch) / kMetersInInch));
}

Fixed FromPixelsPerMeter(uint32_t pixelsPerMeter) {
  const double exact = pixelsPerMeter * kMetersInInch;
  // Some programs round the number and others cut it.
  const bool isWhole = std::abs(exact - std::round(exact)) < kMetersInInch;
  const Fixed resolution = RealToFixed(isWhole ? std::round(exact) : exact);
  // A value outside the accepted range gives the default instead of a failure.
  return IsResolutionAccepted(resolution) ? resolution : kDefaultResolution;
}
