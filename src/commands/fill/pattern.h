#pragma once

#include <memory>
#include <optional>

#include "commands/fill/pixel_edit.h"
#include "document/image/image_properties.h"
#include "platform/image.h"

// A picture that is repeated to fill an area. Its channels have 8 bits, start at 0, 0 and never change.
struct TPatternRecord {
  LongPoint Period() const { return channels.Bounds().Size(); }

  // Repeated from the document's top left corner on, and fitted to those channels of it. Fails when the two
  // modes do not go together.
  EditSource FillChannels(const TImageDocument& document, ChannelMask targets, const LongRect& rect) const;

  ImageMode mode = ImageMode::kRGB;
  ChannelSet channels;
  PixelBufferRef gray;  // for a target of one channel
  IndexedColorTable colorTable;
};

// One for all photos, and not kept between runs: what was filled with last, or was made since.
std::optional<TPatternRecord>& CurrentPattern();
// The last one that the user has made of a photo. It stays when another is filled with.
const std::optional<TPatternRecord>& OwnPattern();

// Of all its device pixels, which are opaque.
TPatternRecord NewPatternFromPicture(const platform::Image& picture);
// Takes the selected rectangle of the merged image; of one that repeats itself, a single motif.
std::unique_ptr<TImageCommand> NewDefinePatternCommand(TImageView& view);

// The size of the motif that 8-bit channels with the same bounds repeat at least twice; else their own.
LongPoint FindPatternPeriod(const ChannelSet& channels);
// A new buffer over `rect`. Fills the progress step that is open, and Escape cancels.
PixelBufferRef TilePattern(const TPixelBuffer& pattern, const LongRect& rect);
