#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "core/geometry.h"
#include "core/signal.h"

class TLayer;

// The layer's placement rectangle in the photo's pixels; empty when it has none.
LongRect GetPlacementRect(const TLayer& layer, const TImageDocument& document);

// What becomes of a photo that is too large for a place without a mask. One with a mask is always covered.
enum class Oversize { kCoversPlace, kFitsPlace };

// Replaces the pixels of a layer that has a placement rectangle, and makes it the target. The source lands in
// the middle of that place, turned against it, and is never enlarged for it if it fits. The source is read at
// once and may then go; CanConvertLayer must hold.
std::unique_ptr<TImageCommand> NewCopyLayerIntoLayerCommand(const TImageDocument& source, int sourceLayer,
                                                            TImageView& target, int targetLayer,
                                                            Oversize oversize = Oversize::kCoversPlace);

bool HoldsPhoto(const TLayer& place, const TImageDocument& document);

// One of the features' shared objects.
struct PlaceSignals {
  // The layer keeps a place for a photo, and has none yet.
  Signal<TImageView&, int> emptyPlaceClicked;
};

// The photo in the target layer's place goes to that of `other`, in the size and tilt of that. A photo that
// was there takes the place that it has left.
std::unique_ptr<TImageCommand> NewExchangePlacesCommand(CommandNumber number, TImageView& view, int other);
