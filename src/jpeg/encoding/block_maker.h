#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "jpeg/band.h"
#include "jpeg/common/block_store.h"
#include "jpeg/encoding/plan.h"
#include "jpeg/kernels/kernels.h"

namespace jpeg {

// Turns pixels into quantised blocks: colour conversion, downsampling, padding and transform. One for each
// thread.
class BlockMaker {
public:
  explicit BlockMaker(const EncoderPlan& plan);

  // Makes the blocks of a row of MCUs, whose pixels begin in row `tileRow` of the tiles.
  void Make(std::span<const ConstTile> tiles, int tileRow, int mcuRow, BlockStore<QuantisedBlock>& store);

private:
  struct Plane {
    int stride;
    int rows;
    std::vector<Sample> samples;

    Sample* Row(int row) { return samples.data() + row * stride; }
  };

  void ConvertTile(const ConstTile& tile, int tileRow, int rows, int left);
  RgbRow ConvertRow(const ConstTile& tile, int tileRow, int row, int left);
  void HalveChroma(RgbRow upper, RgbRow lower, int columns, Sample* cb, Sample* cr) const;
  static void Pad(Plane& plane, int columns, int rows);

  const Frame& frame_;
  const Kernels& kernels_ = FastestKernels();
  const ColourKernels& colours_;
  std::vector<QuantisingTable> tables_;
  std::vector<Plane> planes_;
  std::vector<uint8_t> inverted_;  // two rows of CMY as RGB
};

}  // namespace jpeg
