#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "jpeg/band.h"
#include "jpeg/common/frame.h"
#include "jpeg/decoding/scan_decoder.h"
#include "jpeg/kernels/kernels.h"

namespace jpeg {

// Turns coefficients into pixels: transform, upsampling and colour conversion. One for each thread.
class PixelMaker {
public:
  // `blockSide` is 8, or 1 where the store holds only DC values.
  PixelMaker(const Frame& frame, int blockSide);

  void Transform(const CoefficientStore& store, std::span<const DequantisingTable> tables, int mcuRow);
  // Puts rows of the transformed MCUs, from their row `firstRow` on, into the tiles from `tileRow` on.
  void Put(int firstRow, int rows, std::span<const Tile> tiles, int tileRow);

private:
  struct Plane {
    int stride;
    std::vector<uint8_t> samples;
    std::vector<uint8_t> widened;  // one row with a sample for each pixel
  };

  void PutTile(int firstRow, int rows, int left, const Tile& tile, int tileRow);
  int SampleRow(int component, int row) const;
  const uint8_t* Upsample(int component, int row, int left, int count);

  const Frame& frame_;
  const Kernels& kernels_ = FastestKernels();
  int blockSide_;
  std::vector<Plane> planes_;
  std::vector<int16_t> offsets_;
};

}  // namespace jpeg
