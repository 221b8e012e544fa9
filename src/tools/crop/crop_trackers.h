#pragma once

#include "platform/input.h"
#include "tools/crop/crop_mode.h"

// Posts the tracker that drags out a new frame.
void StartNewCropFrame(TImageView& view, const platform::MouseEvent& press, const CropOptions& options);

// Posts the tracker of a press on a handle of the mode's frame, or inside it.
void StartCropTracker(TCropMode& mode, BoxHit hit, const platform::MouseEvent& press);
