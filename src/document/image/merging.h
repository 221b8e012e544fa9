#pragma once

#include "pixels/channel_set.h"

class TImageData;

// Lays the visible layers over each other, into new colour channels and a new transparency.
ChannelSet MergeLayers(const TImageData& image);
