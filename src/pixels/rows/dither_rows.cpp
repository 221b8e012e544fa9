/*
 * Reduces grays to black and white and colours to palette indexes, and averages bits back to gray.
 * The pattern routines compare each sample with a repeating threshold and keep nothing between
 * calls. The diffusion classes instead pass each pixel's error on through CarriedErrors, walking
 * the rows in turning directions. They keep the errors and the count of rows done between calls,
 * so the bands of one image must come in order, and another image needs a new object.
 */
#include "pixels/rows/dither_rows.h"

#include <algorithm>

#include "pixels/rows/arithmetic.h"

namespace rows {
namespace {

// The thresholds run from 3 to 252, so in a bitmap gray 0 is black everywhere (0 + 252 <= 255) and
// gray 255 is white everywhere (255 + 3 > 255).
constexpr uint8_t kDitherMatrix[8 * 8] = {
    3,   129, 35,  161, 11,  137, 43,  169,  //
    192, 66,  224, 98,  200, 74,  232, 106,  //
    51,  177, 19,  145, 59,  183, 27,  153,  //
    240, 114, 208, 82,  248, 122, 216, 90,   //
    15,  141, 47,  173, 7,   133, 39,  165,  //
    204, 78,  236, 110, 196, 80,  228, 102,  //
    63,  189, 31,  157, 55,  181, 23,  149,  //
    252, 126, 220, 94,  244, 118, 212, 86,
};
constexpr HalftoneCell kDitherCell{{kDitherMatrix, 8}, {8, 8}};

uint8_t ThresholdAt(const HalftoneCell& cell, LongPoint at) {
  // The remainder of a negative value is negative, so a period is added: -3 with period 8 gives
  // -3, then 5.
  const auto wrap = [](int value, int period) { return (value % period + period) % period; };
  return cell.thresholds[{wrap(at.v, cell.size.v), wrap(at.h, cell.size.h)}];
}

// Calls visit(column, direction). The direction turns after every second row.
void WalkRow(int row, int columns, auto visit) {
  const int direction = row & 2 ? -1 : 1;
  for (int i = 0; i < columns; ++i) visit(direction > 0 ? i : columns - 1 - i, direction);
}

int ThreeEighths(int error) {
  // Three quarters, then half of that: 100 gives 75, then 37. The shifts round down, so -100 gives
  // -38.
  return (error - (error >> 2)) >> 1;
}

}  // namespace

void BitmapToGray(ConstBitPlane from, Plane to, LongPoint size, int factor) {
  const int bits = factor * factor;
  for (int v = 0; v < size.v; ++v) {
    for (int h = 0; h < size.h; ++h) {
      const ConstBitPlane square = from.From({v * factor, h * factor});
      int white = 0;
      for (int bit = 0; bit < bits; ++bit) white += !square.IsSet({bit / factor, bit % factor});
      // A set bit is black. Half the divisor is added to round: three white bits of four give (765
      // + 2) / 4 = 191.
      to[{v, h}] = static_cast<uint8_t>((255 * white + bits / 2) / bits);
    }
  }
}

void GrayToBitmapPattern(ConstPlane from, BitPlane to, LongPoint size, LongPoint phase) {
  GrayToBitmapScreen(from, to, size, kDitherCell, phase);
}

void GrayToBitmapScreen(ConstPlane from, BitPlane to, LongPoint size, const HalftoneCell& cell,
                        LongPoint phase) {
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) to.Put(at, from[at] + ThresholdAt(cell, phase + at) <= 255);
  }
}

void PlanesToDisplayIndex(const ConstColorPlanes& from, Plane to, LongPoint size, LongPoint phase) {
  constexpr int kFirstOfCube = 10;
  constexpr int kLevelStep = 255 / 5;
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      const int threshold = ThresholdAt(kDitherCell, phase + at) / 5;
      int index = 0;
      // Each channel becomes a level from 0 to 5. The threshold is at most 252 / 5 = 50, so even
      // 255 stays at 305 / 51 = 5. A sample of 100 becomes level 1 with threshold 0 and level 2
      // with 25. The channels share the threshold, so equal samples get equal levels and grays
      // stay gray.
      for (const ConstPlane& plane : from) index = index * 6 + (plane[at] + threshold) / kLevelStep;
      to[at] = static_cast<uint8_t>(kFirstOfCube + index);
    }
  }
}

void CarriedErrors::PassOn(int column, int direction, int share, int shareBelowBehind) {
  // The extra cell at each end takes what falls off the row, so the edges need no test. At()
  // doesn't read those cells for a column of the image.
  current_[column + 1 + direction] += share;
  next_[column + 1] += share;
  next_[column + 1 - direction] += shareBelowBehind;
}

void CarriedErrors::EndRow() {
  current_.swap(next_);
  std::ranges::fill(next_, 0);
}

void BitmapDiffusion::GrayToBitmapDiffusion(ConstPlane from, BitPlane to, int rows) {
  const std::span<const uint8_t> noise = noise_.Square();
  for (int row = 0; row < rows; ++row) {
    WalkRow(rowsDone_++, columns_, [&](int column, int direction) {
      // A quarter of the signed noise moves the threshold between 96 and 159.
      const int threshold = 128 + (static_cast<int8_t>(noise[noisePosition_++ % noise.size()]) >> 2);
      const int gray = from[{row, column}];
      // Pure black and white stay pure.
      const int wanted = gray == 0 || gray == 255 ? gray : ClampToByte(gray + errors_.At(column));
      const bool isBlack = wanted < threshold;
      to.Put({row, column}, isBlack);
      // The error is what the pixel lacks against the 0 or 255 shown. Pure pixels have none and
      // drop what was carried to them.
      const int share = ThreeEighths(isBlack ? wanted : wanted - 255);
      errors_.PassOn(column, direction, share, share);
    });
    errors_.EndRow();
  }
}

PaletteDiffusion::PaletteDiffusion(int columns, const ColorTables& palette)
    : columns_(columns),
      errors_(3, CarriedErrors(columns)),
      palette_(palette),
      inverse_(BuildInverseColorTable(palette)) {}

void PaletteDiffusion::DiffuseToPalette(const ConstColorPlanes& from, Plane to, int rows) {
  for (int row = 0; row < rows; ++row) {
    WalkRow(rowsDone_++, columns_, [&](int column, int direction) {
      uint8_t wanted[3];
      for (int i = 0; i < 3; ++i) {
        const int carried = errors_[i].At(column);
        // Only three quarters of the carried error is used: 40 adds 30.
        wanted[i] = ClampToByte(from[i][{row, column}] + carried - (carried >> 2));
      }
      const uint8_t index = inverse_[ColorCell(wanted[0], wanted[1], wanted[2])];
      to[{row, column}] = index;
      for (int i = 0; i < 3; ++i) {
        const int error = wanted[i] - palette_[i][index];
        // An error of 40 is passed on whole, as 15 ahead, 15 below and 10 below behind.
        errors_[i].PassOn(column, direction, ThreeEighths(error), error >> 2);
      }
    });
    for (CarriedErrors& errors : errors_) errors.EndRow();
  }
}

}  // namespace rows
