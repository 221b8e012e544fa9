#pragma once

#include "commands/selection/selection_masks.h"
#include "pixels/channel_mask.h"

class TImageView;

// The lighter a pixel is, the more it is selected. A composite, and the indexes of an indexed image, count by
// their brightness as the photo looks on white.
void LoadChannelAsSelection(TImageView& view, ChannelCode code, SelectionMode mode);
