#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "pixels/channel_set.h"

// What the view's target channels were when the photo was last saved or opened, with the rest of their layer:
// turned and flipped as the photo was since. The file is read once. Fails without one, when the photo has
// changed its shape or mode, and for a layer that is newer.
ChannelSet SavedChannels(const TImageView& view);

// Keeps what is selected of the merged image, or all of it, in place of the last snapshot. It has no Undo,
// and leaves that of the command before it.
std::unique_ptr<TImageCommand> NewTakeSnapshotCommand(TImageView& view);

// The merged image's part in `rect`, in buffers of its own: these channels and, if they include all of the
// layers' colours, the transparency.
ChannelSet CopyOfMergedChannels(const TImageDocument& document, ChannelMask channels, const LongRect& rect);
