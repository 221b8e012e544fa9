#pragma once

#include <functional>

class Features;

// One of the features' shared objects.
struct SizeHooks {
  // Whether Photo Size has the dialog with all choices, as some guided activities want it.
  std::function<bool()> offersFullDialog = [] { return false; };
  // Whether it opens in pixels, and not in the unit of the rulers.
  std::function<bool()> startsInPixels = [] { return false; };
};

// Photo Size and Add a Margin.
void InstallResize(Features& features);
