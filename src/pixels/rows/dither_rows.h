#pragma once

#include <cstdint>
#include <vector>

#include "pixels/rows/convert_rows.h"
#include "pixels/rows/noise.h"
#include "pixels/rows/palette_rows.h"
#include "pixels/rows/plane.h"

// Many shades out of few. `size` is {rows, columns}; `phase` is where the block's corner lies in the pattern.
namespace rows {

// Each gray is the mean of `factor` by `factor` bits. `size` is the destination's.
void BitmapToGray(ConstBitPlane from, Plane to, LongPoint size, int factor);

void GrayToBitmapPattern(ConstPlane from, BitPlane to, LongPoint size, LongPoint phase);

// Repeats in all directions. A pixel is white where its gray and its threshold add up to more than 255.
struct HalftoneCell {
  ConstPlane thresholds;
  LongPoint size;
};
void GrayToBitmapScreen(ConstPlane from, BitPlane to, LongPoint size, const HalftoneCell& cell,
                        LongPoint phase);

// To the standard palette, whose entries from 10 on are a cube of six reds, greens and blues, blue running
// fastest.
void PlanesToDisplayIndex(const ConstColorPlanes& from, Plane to, LongPoint size, LongPoint phase);

// What the pixels of one channel pass on to their neighbours, in this row and the next.
class CarriedErrors {
public:
  explicit CarriedErrors(int columns) : current_(columns + 2), next_(columns + 2) {}

  int At(int column) const { return current_[column + 1]; }
  // The next pixel and the one below each get `share`. `direction` is 1 or -1.
  void PassOn(int column, int direction, int share, int shareBelowBehind);
  void EndRow();

private:
  std::vector<int> current_;
  std::vector<int> next_;
};

// Error diffusion takes an image in bands of whole rows, from top to bottom.

class BitmapDiffusion {
public:
  BitmapDiffusion(int columns, const NoiseBuffer& noise)
      : columns_(columns), errors_(columns), noise_(noise) {}

  void GrayToBitmapDiffusion(ConstPlane from, BitPlane to, int rows);

private:
  int columns_;
  int rowsDone_ = 0;
  CarriedErrors errors_;
  const NoiseBuffer& noise_;
  size_t noisePosition_ = 0;
};

class PaletteDiffusion {
public:
  PaletteDiffusion(int columns, const ColorTables& palette);

  void DiffuseToPalette(const ConstColorPlanes& from, Plane to, int rows);

private:
  int columns_;
  int rowsDone_ = 0;
  std::vector<CarriedErrors> errors_;
  ColorTables palette_;
  InverseColorTable inverse_;
};

}  // namespace rows
