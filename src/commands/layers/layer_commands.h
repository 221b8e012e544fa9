#pragma once

#include <memory>
#include <optional>

#include "codes/commands/layers.h"
#include "commands/base/image_command.h"
#include "document/image/layer.h"

// The commands that change the list of layers; PostEvent queues one. Each first deposits what floats, and
// leaves the target layer visible. Layers count from 0 at the bottom. None of these shows a dialog.

enum class NewLayerContent {
  kEmpty,
  kNeutral,     // opaque, in the colour that changes nothing in its blend mode, if there is one
  kBackground,  // white and without transparency, at the bottom; the rest of the request does not count
};

struct AddLayerRequest {
  std::optional<LayerInfo> info = {};  // nothing: a normal layer with the default name
  Grouping grouping = Grouping::kAlone;
  std::optional<int> index = {};  // nothing: on top
  NewLayerContent content = NewLayerContent::kEmpty;
};

struct LayerInsertion {
  Grouping grouping = Grouping::kAlone;
  std::optional<int> index = {};  // nothing: on top
  CommandNumber number = kCmdNewLayer;
};

// Right above the target layer, inside its group, with the default name.
AddLayerRequest ProposeLayerAboveTarget(const TImageDocument& document);
// A flat image first becomes the background. The new layer becomes the target.
std::unique_ptr<TImageCommand> NewAddLayerCommand(TImageView& view, const AddLayerRequest& request = {});
std::unique_ptr<TImageCommand> NewAddLayerCommandWithLayer(TImageView& view, LayerRef layer,
                                                           const LayerInsertion& insertion = {});

// "Layer 0", for the dialog to start from.
LayerInfo ProposeLayerFromBackground(const TImageDocument& document);
// Gives the bottom layer, or a flat image, a transparency and this record.
std::unique_ptr<TImageCommand> NewLayerFromBackgroundCommand(TImageView& view, const LayerInfo& info);

// Not the only layer. When just a background is left, the image becomes flat.
std::unique_ptr<TImageCommand> NewDeleteLayerCommand(TImageView& view, int index);

// The base of a clipping group takes the group along, unless it stays inside it.
std::unique_ptr<TImageCommand> NewMoveLayerCommand(TImageView& view, int from, int to);
std::unique_ptr<TImageCommand> NewLayerOrderCommand(CommandNumber number, TImageView& view, TLayerList layers,
                                                    int target);

enum class MergeInto { kLowestVisible, kNewLayer };
// Fails silently for a flat image.
std::unique_ptr<TImageCommand> NewMergeVisibleCommand(TImageView& view, MergeInto into);

enum class SelectionFate { kKeep, kDrop };
// Hidden layers are lost: ask ConfirmDiscardLayers first. For a flat image it only deposits or drops.
std::unique_ptr<TImageCommand> NewFlattenCommand(CommandNumber number, TImageView& view,
                                                 SelectionFate selection = SelectionFate::kKeep);
// Asks, and posts.
void PostFlattenCommand(TImageView& view);
