#pragma once

#include "commands/preview/block.h"

// Dust and scratches differ from what is around them by more than is usual there: grass and hair differ
// everywhere.

// By how much the colours of the photo differ at most from the smooth one, over all of that.
Block LargestDifferences(const Block& photo, const Block& smooth);

// `usual` is the median of the differences around the pixel. The more times that is allowed, the more fine
// detail is spared.
inline bool IsDamage(int difference, int usual, int threshold, int timesTheUsual) {
  return difference > threshold + timesTheUsual * usual;
}
