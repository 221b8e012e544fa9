#pragma once

#include <functional>

#include "codes/product/types.h"
#include "core/signal.h"

class TImageDocument;

// Where the tray, the tips and the palettes of the tools join in with the sections and activities.
struct ProductHooks {
  ProductHooks();

  // Answers whether it was shown: the user may have switched it off.
  std::function<bool(TipNumber)> showTip = [](TipNumber) { return false; };
  // Keeps the photo as it is now, because it is about to be closed or merged. It stays open. Fails, silently
  // if the user cancels, unless the photo is safe. Without a tray the user is asked to save a copy.
  std::function<void(TImageDocument&)> holdDocument;
  // Another page is shown, or a button is about to run: the palette that a tool's button has opened goes.
  Signal<> toolPaletteUnwanted;
};

ProductHooks& GetProductHooks();

// After what has been posted so far.
void PostTip(TipNumber tip);
