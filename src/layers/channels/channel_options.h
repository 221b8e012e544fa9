#pragma once

#include "layers/dialogs/new_layer.h"

class Features;
class TImageView;

// These ask, and post their command. Cancel fails silently.

void PostNewChannelCommand(TImageView& view, Asking asking);
// Keeps the selection in a new channel.
void PostSaveSelectionWithOptions(TImageView& view);
// Of an alpha channel, the quick mask or the target layer's mask. When the veil is to cover the other part,
// the channel is inverted, so that it stands for the same as before.
void PostChannelOptionsCommand(TImageView& view, int slot);

// New Channel, Delete Channel, Channel Options and Matte, and the options of the quick-mask buttons.
void InstallChannelOptions(Features& features);
