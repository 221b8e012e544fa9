/*
 * Turns separate channels, grays or palette indexes into rows of 32-bit pixels, and composites
 * such pixels in place; the alpha is the top byte, above red, green and blue. The conversions from
 * planes give MakePixels a function for one pixel, which it runs over the block. Compositing goes
 * through Over, which mixes a pixel with its background by the alpha and then sets the top byte to
 * 255, so a pixel's alpha is used up by the first pass.
 */
#include "pixels/rows/display_rows.h"

#include <algorithm>

#include "pixels/rows/block_rows.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

// Neighbouring samples get a loop of their own, which the compiler can widen.
template <typename Make, typename... Planes>
[[gnu::always_inline]] inline void MakePixels(PixelPlane to, LongPoint size, Make make, Planes... from) {
  for (int row = 0; row < size.v; ++row) {
    uint32_t* __restrict out = to.Row(row);
    // Tested once a row, so that neither of the loops over the columns has a branch in it.
    if (AreNeighbours(from...)) {
      for (int i = 0; i < size.h; ++i) out[i] = make(from.Row(row)[i]...);
    } else {
      for (int i = 0; i < size.h; ++i) out[i] = make(from[{row, i}]...);
    }
  }
}

// Approach for red and blue side by side, then for green.
constexpr uint32_t Over(uint32_t pixel, uint32_t alpha, uint32_t background) {
  const auto mix = [alpha](uint32_t front, uint32_t back) {
    // Two colours share the word, 16 bits each. A sum is at most 255 * 255 + 128 = 65153, so
    // nothing carries into the other colour. Adding the sum's own upper byte turns the later shift
    // by 8 into a rounded division by 255: 200 over 100 with alpha 128 gives 38428, then 38428 +
    // 150 = 38578, and 150 after the shift.
    const uint32_t sums = front * alpha + back * (255 - alpha) + 0x00800080;
    return sums + (sums >> 8 & 0x00FF00FF);
  };
  const uint32_t redAndBlue = mix(pixel & 0x00FF00FF, background & 0x00FF00FF) >> 8 & 0x00FF00FF;
  const uint32_t green = mix(pixel >> 8 & 0xFF, background >> 8 & 0xFF) & 0xFF00;
  return 0xFF000000 | redAndBlue | green;
}

template <typename Change>
[[gnu::always_inline]] inline void ChangeOnBoard(PixelPlane pixels, LongPoint size, Checkerboard board,
                                                 Change change) {
  for (int row = 0; row < size.v; ++row) {
    uint32_t* line = pixels.Row(row);
    const int v = board.phase.v + row;
    for (int i = 0; i < size.h; ++i) {
      // The bit of squareSize flips every squareSize steps, which is why that must be a power of
      // two. With squares of 8, row 3 and column 9 give 3 ^ 9 = 10, and 10 & 8 picks the second
      // colour. The pattern goes on below zero, as -1 has the bit set.
      line[i] = change(line[i], (v ^ (board.phase.h + i)) & board.squareSize ? board.second : board.first);
    }
  }
}

[[gnu::always_inline]] inline void RepeatPixels(const uint32_t* __restrict in, uint32_t* __restrict out,
                                                int count, int factor) {
  for (int i = 0; i < count; ++i) {
    for (int copy = 0; copy < factor; ++copy) out[i * factor + copy] = in[i];
  }
}

}  // namespace

ROW_ROUTINE void PlanesToXRGB(ConstPlane red, ConstPlane green, ConstPlane blue, PixelPlane to,
                              LongPoint size) {
  MakePixels(to, size, OpaquePixel, red, green, blue);
}

void GrayToXRGB(ConstPlane from, PixelPlane to, LongPoint size, const MapTable& displayGray) {
  // The 256 possible pixels are made first, so that a sample costs one lookup.
  PixelTable grays;
  std::ranges::transform(displayGray, grays.begin(),
                         [](uint8_t gray) { return OpaquePixel(gray, gray, gray); });
  IndexedToXRGB(from, to, size, grays);
}

void IndexedToXRGB(ConstPlane from, PixelPlane to, LongPoint size, const PixelTable& palette) {
  MakePixels(
      to, size, [&palette](uint8_t index) { return palette[index] | 0xFF000000; }, from);
}

ROW_ROUTINE void FourPlanesToPixels(const std::array<ConstPlane, 4>& from, PixelPlane to, LongPoint size) {
  MakePixels(to, size, PackPixel, from[0], from[1], from[2], from[3]);
}

ROW_ROUTINE void FillPixels(PixelPlane to, LongPoint size, uint32_t pixel) {
  for (int row = 0; row < size.v; ++row) std::fill_n(to.Row(row), size.h, pixel);
}

ROW_ROUTINE void FillChecker(PixelPlane to, LongPoint size, const Checkerboard& board) {
  ChangeOnBoard(to, size, board, [](uint32_t, uint32_t square) { return square | 0xFF000000; });
}

ROW_ROUTINE void CompositeOverColor(PixelPlane pixels, LongPoint size, uint32_t color) {
  for (int row = 0; row < size.v; ++row) {
    uint32_t* line = pixels.Row(row);
    // Alpha 0 leaves only the background, 255 only the pixel. The top byte of `color` has no
    // effect.
    for (int i = 0; i < size.h; ++i) line[i] = Over(line[i], line[i] >> 24, color);
  }
}

ROW_ROUTINE void CompositeOverChecker(PixelPlane pixels, LongPoint size, const Checkerboard& board) {
  ChangeOnBoard(pixels, size, board,
                [](uint32_t pixel, uint32_t square) { return Over(pixel, pixel >> 24, square); });
}

void BlendOverlayColor(PixelPlane pixels, LongPoint size, const MapTable& ramp, uint32_t color) {
  const Plane values = pixels.Samples(Lane::kScratch);
  // Must come first: CompositeOverColor takes its alpha from this lane and overwrites it with 255.
  MapRows(values, values, size, ramp);
  CompositeOverColor(pixels, size, color);
}

ROW_ROUTINE void ZoomXRGB(PixelPlane from, PixelPlane to, LongPoint size, int factor) {
  for (int row = 0; row < size.v; ++row) {
    uint32_t* out = to.Row(row * factor);
    // Runs this short are fast only when the compiler knows their length.
    switch (factor) {
      case 2: RepeatPixels(from.Row(row), out, size.h, 2); break;
      case 3: RepeatPixels(from.Row(row), out, size.h, 3); break;
      case 4: RepeatPixels(from.Row(row), out, size.h, 4); break;
      default: RepeatPixels(from.Row(row), out, size.h, factor);
    }
    // Only the first row is made pixel by pixel. rowStep counts pixels here, and what lies behind
    // the copied pixels stays as it is.
    for (int copy = 1; copy < factor; ++copy) std::copy_n(out, size.h * factor, out + copy * to.rowStep);
  }
}

void ZoomByteRows(ConstPlane from, Plane to, LongPoint size, int factor) {
  ReplicateBlocks(from, to, size, {factor, factor});
}

}  // namespace rows
