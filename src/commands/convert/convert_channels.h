#pragma once

#include "document/image/image_properties.h"
#include "document/image/new_layers.h"
#include "pixels/channel_set.h"

class TImageDocument;

// What the values of colour channels mean.
struct ColorModel {
  // Of an image that has no colours of its own, the first channel counts as grey.
  static ColorModel Of(const TImageDocument& document);

  int CountChannels() const;

  ImageMode mode = ImageMode::kRGB;
  IndexedColorTable table = {};  // of an indexed or duotone image
  DotRange dots = {};            // of a CMYK image

  friend bool operator==(const ColorModel&, const ColorModel&) = default;
};

// New colour channels with the same bounds; other slots are left out. An indexed target gets near colours
// without dithering; a bitmap or duotone gets greys. Where nothing has to be computed the depth stays, else
// it is 8.
ChannelSet ConvertChannelSetMode(const ChannelSet& colors, const ColorModel& from, const ColorModel& to,
                                 Progress progress);

// For CopyForDocument.
ColorConversion ConversionBetween(const TImageDocument& source, const TImageDocument& target);

// A copy at that depth. It shares the tiles if it can.
PixelBufferRef ChannelAtDepth(const TPixelBuffer& channel, int depth);

// Some channels that have the slots of this document, and a rectangle within them.
struct DocumentChannels {
  const TImageDocument& document;
  ChannelSet channels;
  LongRect rect;
};

// Fills the rectangle of all channels of `to`, which has the size of the other one. On either side a channel
// that stands alone is a grey image. Missing colours are blank, alpha channels pair up in their order, and
// one without a partner is left empty.
void ConvertChannelsForDocument(const DocumentChannels& from, const DocumentChannels& to,
                                Progress progress = Progress::kSilent);
