#pragma once

#include <memory>

#include "core/fixed_point.h"
#include "pixels/channel_set.h"

class TImageDocument;

// A grey or RGB photo of the top left part of one channel or three, without a window.
std::unique_ptr<TImageDocument> NewAcquiredPhoto(const ChannelSet& channels, LongPoint size,
                                                 Fixed resolution);

// It opens untitled and in need of saving, unless the activity takes it. If that fails, it opens all the
// same, and the failure is passed on.
void DeliverAcquiredPhoto(std::unique_ptr<TImageDocument> photo);
