#pragma once

#include <memory>

#include "pixels/flat_buffer.h"

// A rectangle of an image in memory: red, green and blue, and perhaps a fourth plane. Its samples start
// undefined.
class Block {
public:
  static constexpr int kColors = 3;

  explicit Block(const LongRect& area, int planeCount = kColors)
      : area_(area),
        planeCount_(planeCount),
        memory_(std::make_unique<TTempBuffer>(planeCount * PlaneBytes())) {}

  const LongRect& Area() const { return area_; }
  LongPoint Size() const { return area_.Size(); }
  int CountPlanes() const { return planeCount_; }

  // From the top left of the area, or from this pixel of the image.
  Plane operator[](int plane) const {
    return {memory_->Bytes().data() + plane * PlaneBytes(), area_.Width()};
  }
  Plane At(int plane, LongPoint pixel) const { return (*this)[plane].From(pixel - area_.TopLeft()); }

private:
  int64_t PlaneBytes() const { return int64_t{area_.Height()} * area_.Width(); }

  LongRect area_;
  int planeCount_;
  std::unique_ptr<TTempBuffer> memory_;
};
