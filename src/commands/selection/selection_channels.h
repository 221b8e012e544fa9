#pragma once

#include <memory>

#include "commands/selection/selection_commands.h"
#include "document/image/channel_info.h"

// Between the selection and the channels.

// What the channel indicates as selected, or the rest. A colour channel is taken as the photo looks on white.
void PostLoadSelectionFromChannel(TImageView& view, int slot, SelectionMode mode,
                                  Invert invert = Invert::kNo);
std::unique_ptr<TImageCommand> NewSaveSelectionCommand(TImageView& view, int slot, SelectionMode mode);
std::unique_ptr<TImageCommand> NewSaveSelectionInNewChannelCommand(
    TImageView& view, const ChannelInfo& info = GetChannelDefaults().alpha);

// The selection becomes a channel that can be painted on, and a selection again. Each does nothing when the
// photo is in that state already.
void PostEnterQuickMask(TImageView& view);
void PostExitQuickMask(TImageView& view);
