#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "pixels/channel_set.h"

class TImageData;

// The photo as it is in its file, which is read once. Fails without a file, and when that has another size or
// mode.
const TImageData& LoadSavedVersion(TImageDocument& document);

// Keeps what is selected of the merged image, or all of it, in place of the last snapshot. It has no Undo,
// and leaves that of the command before it.
std::unique_ptr<TImageCommand> NewTakeSnapshotCommand(TImageView& view);

// The merged image's part in `rect`, in buffers of its own: these channels and, if they include all of the
// layers' colours, the transparency.
ChannelSet CopyOfMergedChannels(const TImageDocument& document, ChannelMask channels, const LongRect& rect);
