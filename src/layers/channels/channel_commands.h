#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "document/image/channel_info.h"
#include "pixels/pixel_buffer.h"

struct NewChannel {
  ChannelInfo info;
  PixelBufferRef pixels = {};  // with the image's bounds; null: what an empty channel has
  CommandNumber number = 0;
};

// It comes last, but before the quick mask, and is all that the view shows and edits.
std::unique_ptr<TImageCommand> NewNewChannelCommand(TImageView& view, NewChannel channel);

// Both are alpha channels.
std::unique_ptr<TImageCommand> NewMoveChannelCommand(TImageView& view, int from, int to);

bool CanDeleteChannel(const TImageDocument& document, int slot);
// Asks first what becomes of a layer's mask, and of the layers when a colour goes: the photo then has
// separate channels.
void PostDeleteChannel(TImageView& view, int slot);
