#include "color/adjustments/damage.h"

#include <algorithm>
#include <cstdlib>

Block LargestDifferences(const Block& photo, const Block& smooth) {
  Block differences(smooth.Area(), 1);
  for (LongPoint at = smooth.Area().TopLeft(); at.v < smooth.Area().bottom; ++at.v) {
    for (at.h = smooth.Area().left; at.h < smooth.Area().right; ++at.h) {
      int most = 0;
      for (int plane = 0; plane < Block::kColors; ++plane)
        most = std::max(most, std::abs(*smooth.At(plane, at).data - *photo.At(plane, at).data));
      *differences.At(0, at).data = uint8_t(most);
    }
  }
  return differences;
}
