#pragma once

#include <functional>

#include "codes/product/types.h"
#include "core/signal.h"

class TImageDocument;

// What is about to happen to a photo that has changes.
enum class PhotoFate { kIsClosed, kIsMerged };

// Where the tray, the tips and the palettes of the tools join in with the sections and activities.
struct ProductHooks {
  ProductHooks();

  // Answers whether it was shown: the user may have switched it off.
  std::function<bool(TipNumber)> showTip = [](TipNumber) { return false; };
  // Asks whether to keep the photo as it is now, and answers whether a copy went into the tray. It stays
  // open. Fails, silently if the user cancels, unless the photo is safe or unwanted. Without a tray the user
  // is asked to save a copy.
  std::function<bool(TImageDocument&, PhotoFate)> keepChanges;
  // Another page is shown, or a button is about to run: the palette that a tool's button has opened goes.
  Signal<> toolPaletteUnwanted;
  // Its steps bring the ways to select that they need.
  Signal<> activityBegun;
};

ProductHooks& GetProductHooks();

// After what has been posted so far.
void PostTip(TipNumber tip);
