#pragma once

// A picture goes into a place that a page keeps for a photo, whether it was chosen, dropped or pasted.

#include <memory>
#include <optional>

#include "commands/base/image_command.h"
#include "commands/clipboard/clipboard_image.h"

// The topmost one that keeps a place for a photo at that pixel of the ShownSide.
std::optional<int> FindLayerByPlacement(const TImageDocument& document, LongPoint pixel);

// Pixels per inch for a page, so that a photo of that size keeps more of its detail in a place of this size.
// Never less than the page has.
double ChooseUpsampleResolution(const TImageDocument& page, LongPoint photo, LongPoint place);

// Whether a photo shall go into the place that this layer keeps. Where the place is taken, the user is asked;
// Cancel fails silently.
bool ConfirmPlace(const TImageDocument& document, int layer);
// Replaces what the place of that layer holds, after making the page finer if that is of use.
std::unique_ptr<TImageCommand> NewFillPlaceCommand(CommandNumber number, TImageView& view,
                                                   ClipboardImageRef image, int layer);
