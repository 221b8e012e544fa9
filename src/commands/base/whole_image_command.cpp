/*
 * Rebuilds the channels of an image into an empty clone with new bounds, then exchanges the clone
 * with the document's image data. Do() builds and swaps, while Undo and Redo only swap, so the
 * member always holds the image that is not in the document. Subclasses supply the bounds and the
 * pixels of one channel at a time.
 */
#include "commands/base/whole_image_command.h"

#include <utility>
#include <vector>

#include "document/image/image_document.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"

namespace {

PixelBufferRef ChannelAt(const TImageData& image, ChannelPlace place) {
  return place.layer == ChannelPlace::kNoLayer ? image.GetAlphaChannels()[place.slot]
                                               : image.GetLayerChannelRef(place.layer, place.slot);
}

std::vector<ChannelPlace> ChannelsOf(const TImageData& image) {
  std::vector<ChannelPlace> places;
  for (int layer = 0; !image.HasNoLayers() && layer < image.CountLayers(); ++layer) {
    // The mask's slot: 3 in an image of three channels, whose colours have 0 to 2.
    places.push_back({layer, image.Layout().channelCount});
    places.push_back({layer, kTransparencySlot});
    for (int slot = 0; slot < image.CountLayerColorChannels(); ++slot) places.push_back({layer, slot});
  }
  for (int slot = 0; slot < kChannelSlots; ++slot) places.push_back({.slot = slot});
  // Drops the places without a buffer, such as a layer with no mask, so that RebuildChannels can
  // dereference the rest.
  std::erase_if(places, [&](ChannelPlace place) { return !ChannelAt(image, place); });
  return places;
}

}  // namespace

TWholeImageCommand::TWholeImageCommand(CommandNumber number, TImageDocument& document, Rebuild rebuild)
    : TImageCommand(number, document), rebuild_(rebuild) {}

uint8_t TWholeImageCommand::FillValue(ChannelPlace place) const {
  return Document().ChannelFillValue(place.slot);
}

void TWholeImageCommand::Do() {
  // Must come before the early return: with null here, a later Undo or Redo does nothing.
  otherImage_ = nullptr;
  const LongRect newBounds = NewBounds(Document().GetBounds());
  if (rebuild_ == Rebuild::kIfBoundsChange && newBounds == Document().GetBounds()) return;
  otherImage_ = Document().ImageData()->CloneEmpty(newBounds);
  RebuildChannels();
  Swap();
}

void TWholeImageCommand::RebuildChannels() {
  const TProgressTask task(Number());
  const TImageData& image = *Document().ImageData();
  const std::vector<ChannelPlace> places = ChannelsOf(image);
  for (int i = 0; i < std::ssize(places); ++i) {
    // An abort leaves from here, before Swap(), so the document still has its old image.
    CheckForAbort();
    const auto step = BeginProgressStep(i, std::ssize(places));
    RebuildChannel(*ChannelAt(image, places[i]), *ChannelAt(*otherImage_, places[i]), places[i]);
  }
}

void TWholeImageCommand::Swap() {
  if (!otherImage_) return;
  // The flag travels with the image: the first swap sets it to true and keeps the old value, which
  // Undo puts back.
  std::swap(Document().Properties().geometryChanged, otherGeometryChanged_);
  Document().ExchangeImageData(otherImage_);
}
