#pragma once

#include "document/image/channel_info.h"
#include "pixels/masks/mask_source.h"

class TImageDocument;

// Working out the masks that selections are made of. The long ones fill the progress step that is open, and
// Escape cancels.

enum class SelectionMode { kNew = 0, kAdd = 1, kSubtract = 2, kIntersect = 3 };

// What is selected or floats, cut to the image. Null when that is nothing. Only to be read.
PixelBufferRef ClippedSelectionMask(const TImageDocument& document);
// The same over the whole image, in a buffer of its own.
PixelBufferRef SelectionOverImage(const TImageDocument& document);

// `rect` is not empty.
PixelBufferRef RenderMaskSource(const TMaskSource& source, const LongRect& rect);

// Leaves the result in `incoming`, in which 255 is selected. That must cover `existing` to be added to it,
// and lie inside it otherwise. The result indicates what `existing`, which may be null, does.
void CombineSelectionMasks(const TPixelBuffer* existing, TPixelBuffer& incoming, SelectionMode mode,
                           ChannelIndicates indicates = ChannelIndicates::kMaskedAreas);

// Cut to what is not 0, and without stored tiles if that is a solid rectangle. Null when nothing is left.
PixelBufferRef NormalizeMaskChannel(const PixelBufferRef& mask);

// Lets a row routine change `mask` by `other`, wherever both have pixels.
void ChangeMaskBy(TPixelBuffer& mask, const TPixelBuffer& other,
                  void (*routine)(Plane mask, ConstPlane other, LongPoint size));
