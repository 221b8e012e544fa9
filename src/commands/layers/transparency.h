#pragma once

#include "pixels/channel_set.h"

// Colours for the pixels that do not show, so that resampling does not mix nonsense into an edge. All of it
// is for 8-bit channels, fills the progress step that is open, and can be cancelled half-way: work on clones.

// Each pixel where `mask` is 0 takes the colour of a near one where it is 255, in all channels but the
// transparency. The mask has no other values. False, and nothing done, when there is nothing to spread from.
bool SpreadColors(const TPixelBuffer& mask, const ChannelSet& channels);

// Into the wholly transparent pixels, in place. False when all are; true also without a transparency.
bool BleedColorsUnderTransparency(const ChannelSet& channels);

// Repeats the outermost pixels of `content` up to the channel's bounds.
void ExtendChannelEdges(TPixelBuffer& channel, const LongRect& content);
