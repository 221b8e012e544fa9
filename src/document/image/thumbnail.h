#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "document/image/image_data.h"
#include "graphics/ports/pixel_map.h"

class TImageDocument;

struct ThumbnailSubject {
  int layer = kMergedLayer;
  ChannelCode channel = kRGBComposite;  // the document's composite, a slot, or its mask slot

  friend bool operator==(const ThumbnailSubject&, const ThumbnailSubject&) = default;
};

// As large as fits into `room` with the image's proportions, and at least one pixel.
LongPoint ThumbnailSizeFor(LongPoint imageSize, LongPoint room);

// A small picture of a layer, a channel or the whole photo, on white. It belongs to whoever shows it, and
// keeps nothing of the document alive.
class TThumbnail {
public:
  // Cheap: it looks at no pixel.
  bool IsUpToDate(const TImageDocument& document, ThumbnailSubject subject, LongPoint size) const;
  // Does nothing when it is up to date. After a failure it is as it was.
  void Build(const TImageDocument& document, ThumbnailSubject subject, LongPoint size);

  // Both are empty until it is built.
  LongPoint Size() const { return size_; }
  // 0xFFRRGGBB, row by row from the top.
  std::span<const uint32_t> Pixels() const { return pixels_; }
  // To copy it into a port.
  PixelMapRecord PixelMap() const;

private:
  ThumbnailSubject subject_;
  LongPoint size_;
  std::vector<uint64_t> stamp_;  // of all that it was made from
  std::vector<uint32_t> pixels_;
};
