#pragma once

#include <memory>
#include <optional>

#include "commands/base/image_command.h"
#include "document/image/layer.h"

// A layer, or a flat image, becomes a new layer of the same or of another photo, in that one's mode.

bool CanConvertLayer(const TImageDocument& source, const TImageDocument& target);
bool CanCopyLayerTo(const TImageView& source, const TImageView& target);

struct LayerCopy {
  std::optional<int> index = {};  // nothing: on top
  // Where the layer's middle lands if the photos differ in size. Nothing: it is moved by `offset`, as
  // otherwise.
  std::optional<LongPoint> dropPoint = {};
  LongPoint offset = {};
  std::optional<LayerInfo> info = {};  // nothing: its own, and a background gets a default name
};

std::unique_ptr<TImageCommand> NewCopyLayerCommand(CommandNumber number, TImageView& source, int layer,
                                                   TImageView& target, const LayerCopy& copy);
// For a drag; with Alt held the layer keeps its place. Answers whether it could be posted.
bool PostCopyLayerTo(TImageView& source, int layer, TImageView& target, LongPoint dropPoint);
// As Duplicate Layer, with the middle of the target as the drop point.
void PostCopyLayerToCentre(TImageView& source, int layer, TImageView& target, LayerCopy copy);

// For a flat image, a layer that shares its colours. Null for a bad index.
LayerRef LayerOrFlatImage(const TImageDocument& document, int index);
