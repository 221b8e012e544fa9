#pragma once

#include <cstdint>
#include <vector>

#include "document/image/image_data.h"

// The merged image as a reduced view needs it: each layer is reduced and kept, and the small layers are
// merged. So another opacity costs by the screen's pixels, and a dab by the tiles that it touched.
//
// It tells by the tiles' fingerprints what has changed, so nobody has to tell it, and it cannot be stale.
class ReducedLayers {
public:
  // The colours and, unless they are opaque, the transparency. `area` counts reduced pixels, as they do, and
  // only there are they valid.
  ChannelSet Merge(const TImageData& image, int reduction, const Region& area);

private:
  struct Copy {
    const TPixelBuffer* original = nullptr;  // only compared, to find the copy that needs the least work
    PixelBufferRef pixels = {};
    std::vector<uint64_t> fingerprints = {};  // for each cell, of what it was made from
  };
  struct Source {
    PixelBufferRef* place;  // in the plan
    PixelBufferRef channel;
    PixelBufferRef weights;  // may be null
  };

  static std::vector<Source> SourcesOf(MergePlan& plan);
  void MatchCopies(const std::vector<Source>& sources);
  void Refresh(const std::vector<Source>& sources, const Region& area);
  // In reduced pixels.
  LongPoint CellSize() const;
  LongPoint CellCounts() const;

  LongRect bounds_;  // at full size
  int reduction_ = 1;
  std::vector<Copy> copies_;
  TMergedImage merged_;
};
