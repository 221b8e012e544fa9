#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "commands/base/image_command.h"
#include "document/image/image_data.h"
#include "document/view/channel_state.h"

// The base of the commands that exchange the image's layers for others. Layers are shared between the two
// lists, so no pixel is copied. Whatever floats is deposited first.
//
// The new target is made visible, and a layer that is no longer linked with any other loses its link. A
// picked layer that stops being the target is let go.
class TLayerStackCommand : public TImageCommand {
protected:
  enum class Channels { kKeep, kEditColors };

  TLayerStackCommand(CommandNumber number, TImageView& view, Channels channels);

  // Changes a copy of the present stack, and no layer in it. Called when the command runs.
  virtual void Rearrange(LayerStack& stack) = 0;

private:
  // What the command changes in a layer that both lists may have.
  struct LayerSwitches {
    LayerRef layer;
    bool visible;
    int16_t linkGroup;
  };

  void Do() final;
  void Undo() final { Exchange(); }
  void Redo() final { Exchange(); }
  void Exchange();

  Channels channels_;
  LayerStack other_;
  std::vector<LayerSwitches> otherSwitches_;
  std::optional<ChannelState> otherChannels_;
};

// The colours of a flat stack become its background layer.
void MakeLayered(LayerStack& stack);
