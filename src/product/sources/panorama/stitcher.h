#pragma once

// Joining photos with the programs of hugin-tools and enblend, which the user may have installed.

#include <memory>
#include <vector>

class TImageDocument;

bool IsStitcherInstalled();

// Each photo must overlap the next; null when they don't. They are not changed. The panorama has no window
// yet. Shows progress, and Escape cancels.
std::unique_ptr<TImageDocument> StitchPhotos(const std::vector<TImageDocument*>& photos);
