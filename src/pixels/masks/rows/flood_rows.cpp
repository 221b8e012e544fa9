/*
 * Fills connected pixels in a plane of similarities, and makes borders around what is selected. A
 * fill works through a list of spans still to search, starting at the seed: each run found is
 * overwritten with kFilled, and its columns are noted for the rows above and below. GrowSelected
 * is a single pass that reads one plane and writes another.
 */
#include "pixels/masks/rows/flood_rows.h"

#include <cstring>
#include <vector>

#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

// Columns of a row in which the flood may go on.
struct FloodSpan {
  int row;
  int begin;
  int end;
};

int EndOfSimilarRun(const uint8_t* row, int from, int width) {
  // Byte order does not matter, as all eight bytes are the same.
  constexpr uint64_t kEightSimilar = 0x0101010101010101 * kFullySimilar;
  for (uint64_t eight; from + 8 <= width; from += 8) {
    std::memcpy(&eight, row + from, sizeof eight);
    if (eight != kEightSimilar) break;
  }
  while (from < width && row[from] == kFullySimilar) ++from;
  return from;
}

// Fills every run that touches the span, and notes the spans above and below it.
void FillRunsIn(const FloodSpan& span, Plane pixels, LongPoint size, std::vector<FloodSpan>& waiting) {
  uint8_t* row = pixels.Row(span.row);
  for (int from = span.begin; from < span.end;) {
    const auto* found = static_cast<const uint8_t*>(std::memchr(row + from, kFullySimilar, span.end - from));
    if (!found) return;
    // The run may reach beyond the span on both sides, so it is followed as far as the row goes.
    int begin = static_cast<int>(found - row);
    from = EndOfSimilarRun(row, begin, size.h);
    while (begin > 0 && row[begin - 1] == kFullySimilar) --begin;
    // Overwriting is what ends the fill: a span that leads back here finds nothing similar.
    std::memset(row + begin, kFilled, from - begin);
    if (span.row > 0) waiting.push_back({span.row - 1, begin, from});
    if (span.row + 1 < size.v) waiting.push_back({span.row + 1, begin, from});
  }
}

}  // namespace

void FloodFillFrom(Plane pixels, LongPoint size, LongPoint seed) {
  if (pixels[seed] != kFullySimilar) return;
  std::vector<FloodSpan> waiting{{seed.v, seed.h, seed.h + 1}};
  while (!waiting.empty()) {
    const FloodSpan span = waiting.back();
    waiting.pop_back();
    FillRunsIn(span, pixels, size, waiting);
  }
}

void FloodFillFromSeeds(Plane pixels, LongPoint size, const LongRect& area, CountedPixels seeds) {
  static constexpr LongPoint kCandidates[] = {{0, 0}, {0, 1}, {0, -1}, {1, 0}, {-1, 0}};
  const auto candidates = std::span(kCandidates).first(seeds.mask.data ? std::size(kCandidates) : 1);
  seeds.ForEach(area.Size(), [&](LongPoint at) {
    for (const LongPoint step : candidates) {
      const LongPoint pixel = area.TopLeft() + at + step;
      // A pixel filled from an earlier seed passes too, and the fill then returns at once without
      // trying the neighbours.
      if (area.ContainsPoint(pixel) && pixels[pixel] >= kFullySimilar)
        return FloodFillFrom(pixels, size, pixel);
    }
  });
}

ROW_ROUTINE BorderTally GrowSelected(ConstPlane from, Plane to, LongPoint size, Orientation along) {
  const ptrdiff_t step = along == Orientation::kHorizontal ? 1 : from.rowStep;
  BorderTally tally;
  for (int row = 0; row < size.v; ++row) {
    const uint8_t* in = from.Row(row);
    uint8_t* out = to.Row(row);
    int sum = 0;
    int count = 0;
    INDEPENDENT_TURNS
    for (ptrdiff_t i = 0; i < size.h; ++i) {
      // Selected samples are 128 or more and divide to 1, so `around` is 0 to 2. A similarity of
      // 100 between two selected pixels adds 200 to the sum and 2 to the count, and becomes 228.
      const uint8_t around = in[i - step] / kBorder + in[i + step] / kBorder;
      const uint8_t touches = in[i] < kBorder ? around : 0;
      // At most 127 * 2 = 254, so the cast loses nothing.
      sum += static_cast<uint8_t>(in[i] * touches);
      count += touches;
      out[i] = touches ? in[i] | kBorder : in[i];
    }
    tally.sum += sum;
    tally.count += count;
  }
  return tally;
}

}  // namespace rows
