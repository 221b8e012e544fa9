#pragma once

#include <functional>
#include <memory>

#include "document/image/layer.h"

class TImageDocument;

struct LayerChannelKinds {
  bool transparency = true;
  bool mask = false;
};

// Empty: transparent, with the colour that changes nothing in its blend mode, and a mask that hides nothing.
LayerRef NewLayerForDocument(const TImageDocument& document, const LayerInfo& info,
                             LayerChannelKinds kinds = {});

// Makes the colour channels of the target's mode, with the same bounds, from a layer's.
using ColorConversion = std::function<ChannelSet(const ChannelSet& colors)>;

struct LayerCopyOptions {
  LongPoint offset = {};
  bool addTransparency = true;
  ColorConversion convert = {};  // needed when the modes differ
};

// What falls outside the target's canvas is kept in the copy's alternate set.
LayerRef CopyForDocument(const TLayer& layer, const TImageDocument& target, const LayerCopyOptions& options);

enum class ColorFill { kNone, kCaptionColor, kOther };
// Whether all that shows of a layer with transparency has the colour of its caption: an empty place on a
// page.
ColorFill ClassifyColorFill(const TLayer& layer);

// A copy that doesn't show the words in its empty places, as everybody but the program itself shall see it.
// Null if it shows none.
std::unique_ptr<TImageDocument> CopyWithoutPrompts(const TImageDocument& document);
