/*
 * Holds the pixel loops of an image view: weighted reduction, Lab to RGB, the finding of edges and
 * drawing through a bit mask. They work on planes that the caller provides. The reduction and the
 * edge finder take wide rows in strips of at most kColumnsAtATime, so that their sums and flags
 * fit in arrays on the stack. MarkEdges puts the leftmost pixel in a byte's highest bit, and
 * ForEachSetBit, which carries both drawing routines, reads in that order.
 */
#include "document/view/rows/view_rows.h"

#include <algorithm>
#include <numeric>

#include "graphics/colors/lab.h"

namespace rows {
namespace {

constexpr int kColumnsAtATime = 512;

// Near black, where the curve is steepest, five of these make a level.
constexpr int kLightSteps = 16384;
using LevelsOfLight = std::array<uint8_t, kLightSteps + 1>;

LevelsOfLight MakeLevelsOfLight() {
  LevelsOfLight levels;
  // The table has one entry more than it has steps, so that full light has an index of its own.
  for (int step = 0; step <= kLightSteps; ++step) {
    levels[step] = static_cast<uint8_t>((ComponentOfLight(double(step) / kLightSteps) + 128) / 257);
  }
  return levels;
}

// Most bytes of an outline are empty, and are passed over whole.
template <typename Visit>
void ForEachSetBit(ConstBitPlane bits, LongPoint size, Visit visit) {
  for (int row = 0; row < size.v; ++row) {
    const uint8_t* line = bits.Row(row);
    for (int column = 0; column < size.h;) {
      const int bit = bits.bitOffset + column;
      // The shift brings the current bit to the top and drops those already passed, so `rest` is 0
      // once the byte holds no more set bits.
      const auto rest = static_cast<uint8_t>(line[bit >> 3] << (bit & 7));
      if (rest & 0x80) visit(LongPoint{row, column});
      // With nothing left at bit 3, the step is 5 and leads to the start of the next byte.
      column += rest != 0 ? 1 : 8 - (bit & 7);
    }
  }
}

// One row of blocks, at most kColumnsAtATime wide.
[[gnu::always_inline]] inline void ReduceWeightedStrip(ConstPlane from, ConstPlane weights, uint8_t* to,
                                                       LongPoint size, int reduction) {
  // The sums of a whole block must fit in 32 bits. At a reduction of 256 the largest is 65536 *
  // 65025 = 4261478400, which still does, with the rounding term added.
  uint32_t products[kColumnsAtATime] = {};
  uint32_t totals[kColumnsAtATime] = {};
  for (int row = 0; row < size.v; ++row) {
    const uint8_t* values = from.Row(row);
    const uint8_t* shares = weights.Row(row);
    for (int i = 0; i < size.h; ++i) {
      products[i] += static_cast<uint16_t>(values[i] * shares[i]);
      totals[i] += shares[i];
    }
  }
  for (int first = 0; first < size.h; first += reduction) {
    const int end = std::min(first + reduction, size.h);
    const uint32_t total = std::accumulate(totals + first, totals + end, 0u);
    // Starting at half the total rounds to nearest: values 10 and 20 with weights 1 and 3 give (2
    // + 70) / 4 = 18. A block whose weights are all 0 takes its first sample instead, as there is
    // nothing to divide by.
    const uint32_t product = std::accumulate(products + first, products + end, total / 2);
    *to++ = total == 0 ? from.Row(0)[first] : static_cast<uint8_t>(product / total);
  }
}

}  // namespace

ROW_ROUTINE void BoxReduceWeighted(ConstPlane from, ConstPlane weights, Plane to, LongPoint size,
                                   int reduction) {
  // The widest multiple of the reduction that fits, such as 510 for 3, so that no block straddles
  // two strips. The reduction must lie between 1 and kColumnsAtATime, or the strips would have no
  // width.
  const int stripWidth = kColumnsAtATime / reduction * reduction;
  for (int top = 0; top < size.v; top += reduction) {
    for (int left = 0; left < size.h; left += stripWidth) {
      ReduceWeightedStrip(
          from.From({top, left}), weights.From({top, left}), to.Row(top / reduction) + left / reduction,
          {std::min(reduction, size.v - top), std::min(stripWidth, size.h - left)}, reduction);
    }
  }
}

void LabPlanesToRGB(const ColorPlanes& colors, LongPoint size) {
  // Built on the first call. The language lets only one thread do it while others wait, which
  // matters as pieces are converted in parallel.
  static const LevelsOfLight levels = MakeLevelsOfLight();
  for (int row = 0; row < size.v; ++row) {
    const std::array<uint8_t*, 3> lines = {colors[0].Row(row), colors[1].Row(row), colors[2].Row(row)};
    for (int i = 0; i < size.h; ++i) {
      const auto light =
          ConvertLabToLight({lines[0][i] * (100.0 / 255), lines[1][i] - 128.0, lines[2][i] - 128.0});
      for (size_t c = 0; c < lines.size(); ++c) {
        // Lab reaches colours outside RGB, so the light is clamped before it becomes an index; 1.0
        // gives 16384, the last entry.
        lines[c][i] = levels[static_cast<int>(std::clamp(light[c], 0.0, 1.0) * kLightSteps + 0.5)];
      }
    }
  }
}

ROW_ROUTINE void MarkEdges(ConstPlane from, BitPlane to, LongPoint size, uint8_t least) {
  for (int row = 0; row < size.v; ++row) {
    for (int left = 0; left < size.h; left += kColumnsAtATime) {
      const uint8_t* above = from.Row(row - 1) + left;
      const uint8_t* here = from.Row(row) + left;
      const uint8_t* below = from.Row(row + 1) + left;
      const int count = std::min(kColumnsAtATime, size.h - left);
      // The flags past `count` stay 0, so the unused bits of a row's last byte are cleared. As 512
      // is a multiple of 8, each strip starts at a whole byte and the loop below stays within the
      // array.
      uint8_t isEdge[kColumnsAtATime] = {};
      for (int i = 0; i < count; ++i) {
        const uint8_t lowest = std::min(std::min(above[i], below[i]), std::min(here[i - 1], here[i + 1]));
        isEdge[i] = (here[i] >= least) & (lowest < least);
      }
      for (int first = 0; first < count; first += 8) {
        uint8_t byte = 0;
        for (int bit = 0; bit < 8; ++bit) byte |= isEdge[first + bit] << (7 - bit);
        to.Row(row)[(left + first) >> 3] = byte;
      }
    }
  }
}

void DrawEdgeMask(ConstBitPlane edges, PixelPlane to, LongPoint size, const Dashes& dashes) {
  ForEachSetBit(edges, size, [&](LongPoint at) {
    const LongPoint place = at + dashes.phase;
    // The shift binds tighter than the single ampersand. At scale 2, column 19 falls on bit 9,
    // which wraps to 1 and tests 0x40.
    const bool isBlack = dashes.pattern[place.v / dashes.scale & 7] & 0x80 >> (place.h / dashes.scale & 7);
    to.Row(at.v)[at.h] = isBlack ? OpaquePixel(0, 0, 0) : OpaquePixel(255, 255, 255);
  });
}

void DrawInContrast(ConstBitPlane marks, PixelPlane to, LongPoint size) {
  ForEachSetBit(marks, size, [&](LongPoint at) {
    uint32_t& pixel = to.Row(at.v)[at.h];
    // The factors add up to 100, so the threshold is scaled by 100 instead of dividing. Pure green
    // gives 15045, over 12800, and gets black; pure red gives 7650 and gets white.
    const int light =
        30 * LaneOf(pixel, Lane::kRed) + 59 * LaneOf(pixel, Lane::kGreen) + 11 * LaneOf(pixel, Lane::kBlue);
    pixel = light >= 128 * 100 ? OpaquePixel(0, 0, 0) : OpaquePixel(255, 255, 255);
  });
}

}  // namespace rows
