#pragma once

#include <memory>
#include <optional>

#include "commands/selection/selection_commands.h"

// Between the selection and the channels.

// What the channel indicates as selected, or the rest. A colour channel is taken as the photo looks on white.
void PostLoadSelectionFromChannel(TImageView& view, int slot, SelectionMode mode,
                                  Invert invert = Invert::kNo);
// Without a slot, into a new alpha channel.
std::unique_ptr<TImageCommand> NewSaveSelectionCommand(TImageView& view, std::optional<int> slot,
                                                       SelectionMode mode = SelectionMode::kNew);

// The selection becomes a channel that can be painted on, and a selection again. Each does nothing when the
// photo is in that state already.
void PostEnterQuickMask(TImageView& view);
void PostExitQuickMask(TImageView& view);
