#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "pixels/pixel_buffer.h"

// What the transforms of this folder are made of: a pass in which every line of the destination comes from
// one line of the source. Bands of lines run on all cores, and are as thin as the memory budget demands.

// So many samples can be read before and behind each source line.
inline constexpr int kLineMargin = 8;

// The rows or the columns of a rectangle.
struct Lines {
  LongRect rect;
  Orientation along = Orientation::kHorizontal;

  int Length() const { return rect.Extent(along); }
  int Count() const { return along == Orientation::kHorizontal ? rect.Height() : rect.Width(); }
};

// Which samples of a band are neighbours in memory.
enum class BandLayout { kAlongLines, kAcrossLines };

struct LinePass {
  Lines from;
  Lines to;  // as many as `from`
  // What lies beyond the source's bounds. Without it, the outermost pixels repeat.
  std::optional<uint8_t> fill;
  BandLayout layout = BandLayout::kAlongLines;
};

// Each row of the planes is one line, of 8-bit samples.
struct Band {
  ConstPlane from;
  Plane to;
  int firstLine = 0;
  int lineCount = 0;
};

// `work` fills the band's destination, on any thread; it may take a TTempBuffer as large as the band. The
// buffers have 1 or 8 bits. Fills the progress step that is open, and Escape cancels.
void RunLinePass(const TPixelBuffer& source, TPixelBuffer& destination, const LinePass& pass,
                 const std::function<void(const Band& band)>& work);
