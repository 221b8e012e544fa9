#pragma once

#include "formats/artwork/drawing/recorded_artwork.h"
#include "pixels/channel_set.h"
#include "pixels/image_mode.h"

class TImageDocument;

// New colour channels and a transparency of `bounds`, in which the page would cover `destination`.
ChannelSet RasterizeArtwork(const TRecordedArtwork& artwork, const LongRect& bounds,
                            const LongRect& destination, ImageMode mode, Progress progress);

// Gives a new document a white RGB image of the page's size, at so many pixels per inch.
void SetFormatForArtwork(TImageDocument& document, const TRecordedArtwork& artwork, int resolution);
