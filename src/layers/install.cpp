#include "layers/install.h"

#include "layers/channels/channel_options.h"
#include "layers/channels/duplicate_channel.h"
#include "layers/channels/split_channels.h"
#include "layers/dialogs/floating_options.h"
#include "layers/dialogs/layer_options.h"
#include "layers/dialogs/new_layer.h"
#include "layers/palettes/channels_panel.h"
#include "layers/palettes/layers_panel.h"

void InstallLayers(Features& features) {
  InstallNewLayer(features);
  InstallLayerOptions(features);
  InstallFloatingOptions(features);
  InstallChannelOptions(features);
  InstallDuplicateChannel(features);
  InstallSplitAndMerge(features);
  InstallLayersPalette(features);
  InstallChannelsPalette(features);
}
