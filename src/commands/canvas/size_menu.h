#pragma once

#include <functional>

class Features;

// One of the features' shared objects.
struct SizeHooks {
  // Whether Photo Size has the dialog with all choices, as some guided activities want it.
  std::function<bool()> offersFullDialog = [] { return false; };
  // Whether it opens in pixels, and not in the unit of the rulers.
  std::function<bool()> startsInPixels = [] { return false; };
  // What it proposes for the longer side of a photo that is larger, in pixels. 0 leaves the photo as it is.
  std::function<int()> proposedSide = [] { return 0; };
};

// Photo Size and Add a Margin.
void InstallResize(Features& features);
