/*
 * Turns the pixels of one row of MCUs into quantised blocks. Make converts the tiles from left to
 * right into one plane of samples for each component, pads the planes to whole blocks and then
 * runs the forward transform over them. The planes hold a single row of MCUs and are overwritten
 * by the next call, so nothing carries over between rows. Chroma is either kept whole or halved in
 * both directions, depending on `maxV`.
 */
#include "jpeg/encoding/block_maker.h"

#include <algorithm>

namespace jpeg {
namespace {

constexpr int kColours = 3;

// Where the samples of a block come from when only its first 1 to 7 lie in the image. Mirroring them adds
// little that would have to be coded.
constexpr uint8_t kEdgeSources[kBlockSide - 1][kBlockSide] = {
    {0, 0, 0, 0, 0, 0, 0, 0}, {0, 1, 1, 0, 0, 1, 1, 0}, {0, 1, 2, 0, 0, 2, 1, 0}, {0, 1, 2, 3, 3, 2, 1, 0},
    {0, 1, 2, 3, 4, 2, 1, 0}, {0, 1, 2, 3, 4, 5, 1, 0}, {0, 1, 2, 3, 4, 5, 6, 0}};

// Calls copy(from, to) for each place between `count` real ones and the end of their last block.
template <typename Copy>
void FillLastBlock(int count, Copy copy) {
  // With 333 columns, 5 are real in the last block, which starts at 328. Columns 333, 334 and 335
  // then copy 330, 329 and 328. A count that is a multiple of 8 needs nothing.
  const int real = count % kBlockSide;
  if (real == 0) return;
  const int start = count - real;
  for (int i = real; i < kBlockSide; ++i) copy(start + kEdgeSources[real - 1][i], start + i);
}

// Samples carry eight more bits than levels, which are zero here: 40 becomes 10240.
void CopyLevels(const uint8_t* levels, int count, Sample* samples) {
  std::transform(levels, levels + count, samples,
                 [](uint8_t level) { return static_cast<Sample>(level << 8); });
}

}  // namespace

// Keeps a reference to the plan's frame, so the plan must outlive the maker. `colours_` can be
// chosen from `kernels_` because that member is declared, and so initialised, before it.
BlockMaker::BlockMaker(const EncoderPlan& plan)
    : frame_(plan.frame), colours_(plan.keepsFractions ? kernels_.fractions : kernels_.wholeLevels) {
  for (const Quantisers& quantisers : plan.quantisers) tables_.emplace_back(quantisers);
  for (int index = 0; index < frame_.ComponentCount(); ++index) {
    const int stride = frame_.BlockColumns(index) * kBlockSide;
    const int rows = frame_.components[index].v * kBlockSide;
    planes_.push_back({stride, rows, std::vector<Sample>(stride * rows)});
  }
  if (frame_.transform == ColourTransform::kYcck) inverted_.resize(2 * kColours * frame_.columns);
}

void BlockMaker::Make(std::span<const ConstTile> tiles, int tileRow, int mcuRow,
                      BlockStore<QuantisedBlock>& store) {
  // The last row of MCUs may be cut short: with 40 rows and MCUs 16 high, the third has only 8.
  const int rows = std::min(frame_.McuHeight(), frame_.rows - mcuRow * frame_.McuHeight());
  int left = 0;
  for (const ConstTile& tile : tiles) {
    ConvertTile(tile, tileRow, rows, left);
    left += tile.columns;
  }
  for (int index = 0; index < frame_.ComponentCount(); ++index) {
    const Component& component = frame_.components[index];
    Plane& plane = planes_[index];
    // Rounding up counts the partner that ConvertTile makes for an odd last row. With 11 rows and
    // `maxV` 2, luminance has 12 rows filled and chroma 6.
    Pad(plane, frame_.SampleColumns(index), DivideRoundingUp(rows, frame_.maxV) * component.v);
    for (int row = 0; row < component.v; ++row) {
      kernels_.forwardDct(plane.Row(row * kBlockSide), plane.stride, frame_.BlockColumns(index),
                          tables_[component.table], store.BlockRow(index, mcuRow * component.v + row));
    }
  }
}

void BlockMaker::ConvertTile(const ConstTile& tile, int tileRow, int rows, int left) {
  for (int row = 0; row < rows; row += frame_.maxV) {
    // Fills one row for each step of the loop, so it relies on `maxV` being 1 when there is no
    // transform.
    if (frame_.transform == ColourTransform::kNone) {
      for (size_t index = 0; index < planes_.size(); ++index) {
        CopyLevels(tile.planes[index] + (tileRow + row) * tile.rowBytes, tile.columns,
                   planes_[index].Row(row) + left);
      }
      continue;
    }
    const RgbRow upper = ConvertRow(tile, tileRow + row, row, left);
    if (frame_.maxV == 1) {
      colours_.chroma(upper, tile.columns, planes_[1].Row(row) + left, planes_[2].Row(row) + left);
      continue;
    }
    // A last row without a partner counts twice.
    const RgbRow lower = ConvertRow(tile, tileRow + std::min(row + 1, rows - 1), row + 1, left);
    // Halving `left` is exact only if the tiles before this one have even widths. After a tile of
    // 7 columns, which fills 4 chroma samples, the next would start at 3 and overwrite one.
    HalveChroma(upper, lower, tile.columns, planes_[1].Row(row / 2) + left / 2,
                planes_[2].Row(row / 2) + left / 2);
  }
}

// Fills a row of the components that are never subsampled, and answers the colours for the others.
RgbRow BlockMaker::ConvertRow(const ConstTile& tile, int tileRow, int row, int left) {
  const auto source = [&](int index) { return tile.planes[index] + tileRow * tile.rowBytes; };
  RgbRow pixels{source(0), source(1), source(2)};
  if (frame_.transform == ColourTransform::kYcck) {
    const auto invert = [&](int index) {
      // Even and odd rows use separate halves of the buffer, so the upper row is still intact when
      // HalveChroma reads it together with the lower one.
      uint8_t* levels = inverted_.data() + (row % 2 * kColours + index) * frame_.columns;
      Invert(source(index), tile.columns, levels);
      return levels;
    };
    pixels = {invert(0), invert(1), invert(2)};
    CopyLevels(source(3), tile.columns, planes_[3].Row(row) + left);
  }
  colours_.luminance(pixels, tile.columns, planes_[0].Row(row) + left);
  return pixels;
}

void BlockMaker::HalveChroma(RgbRow upper, RgbRow lower, int columns, Sample* cb, Sample* cr) const {
  // 333 columns make 166 pairs, and the column left over gives chroma sample 166. Its pixel is
  // doubled in a small array so that the same kernel can read it as a pair.
  const int pairs = columns / 2;
  colours_.halvedChroma(upper, lower, pairs, cb, cr);
  if (columns % 2 == 0) return;

  // A last column without a partner counts twice.
  const auto doubled = [last = columns - 1](RgbRow row) {
    return std::array{row.red[last],   row.red[last],  row.green[last],
                      row.green[last], row.blue[last], row.blue[last]};
  };
  const auto above = doubled(upper), below = doubled(lower);
  colours_.halvedChroma({&above[0], &above[2], &above[4]}, {&below[0], &below[2], &below[4]}, 1, cb + pairs,
                        cr + pairs);
}

// Blocks that lie wholly outside the image are zero; at the right they are never written.
void BlockMaker::Pad(Plane& plane, int columns, int rows) {
  // Columns come before rows, so that the rows copied downwards already have their right edge
  // filled.
  for (int row = 0; row < rows; ++row) {
    FillLastBlock(columns, [samples = plane.Row(row)](int from, int to) { samples[to] = samples[from]; });
  }
  FillLastBlock(rows, [&](int from, int to) { std::copy_n(plane.Row(from), plane.stride, plane.Row(to)); });
  // The plane may still hold samples of an earlier row of MCUs. With 6 real rows in a plane of 16,
  // rows 6 and 7 are mirrored and 8 to 15 cleared.
  std::fill(plane.Row(DivideRoundingUp(rows, kBlockSide) * kBlockSide), plane.Row(plane.rows), 0);
}

}  // namespace jpeg
