#pragma once

#include "commands/transform/transform_box.h"
#include "core/signal.h"
#include "platform/input.h"

class TImageView;
class TTransformMode;

// One of the features' shared objects.
struct PlaceSignals {
  // The layer keeps a place for a photo, and has none yet.
  Signal<TImageView&, int> emptyPlaceClicked;
};

// Posts the tracker of a drag that began on a handle of the mode's box, or inside it.
void StartQuadTracker(TTransformMode& mode, BoxHit hit, const platform::MouseEvent& press);

CursorNumber CursorForHit(TTransformMode& mode, BoxHit hit);
