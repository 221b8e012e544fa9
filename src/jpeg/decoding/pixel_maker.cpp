#include "jpeg/decoding/pixel_maker.h"

#include <algorithm>

namespace jpeg {
namespace {

constexpr int kColours = 3;

// Samples are repeated, not blended: a pixel takes the one that covers its centre, or the earlier of two.
int SampleUnder(int pixel, int factor, int maxFactor) {
  return ((2 * pixel + 1) * factor - 1) / (2 * maxFactor);
}

}  // namespace

PixelMaker::PixelMaker(const Frame& frame, int blockSide) : frame_(frame), blockSide_(blockSide) {
  const size_t columns = frame.McuColumns() * frame.maxH * blockSide;
  for (int index = 0; index < frame.ComponentCount(); ++index) {
    const int stride = frame.BlockColumns(index) * blockSide;
    const int rows = frame.components[index].v * blockSide;
    planes_.push_back({stride, std::vector<uint8_t>(stride * rows), std::vector<uint8_t>(columns)});
  }
  offsets_.resize(kColours * columns);
}

void PixelMaker::Transform(const CoefficientStore& store, std::span<const DequantisingTable> tables,
                           int mcuRow) {
  for (int index = 0; index < frame_.ComponentCount(); ++index) {
    Plane& plane = planes_[index];
    const DequantisingTable& table = tables[index];
    const int v = frame_.components[index].v;
    const int count = frame_.BlockColumns(index);
    for (int row = 0; row < v; ++row) {
      const int16_t* blocks = store.BlockRow(index, mcuRow * v + row);
      uint8_t* samples = plane.samples.data() + row * blockSide_ * plane.stride;
      if (blockSide_ == kBlockSide) {
        kernels_.inverseDct(blocks, count, table, samples, plane.stride);
      } else {
        std::transform(blocks, blocks + count, samples, [&](int16_t dc) { return AverageLevel(dc, table); });
      }
    }
  }
}

void PixelMaker::Put(int firstRow, int rows, std::span<const Tile> tiles, int tileRow) {
  int left = 0;
  for (const Tile& tile : tiles) {
    PutTile(firstRow, rows, left, tile, tileRow);
    left += tile.columns;
  }
}

void PixelMaker::PutTile(int firstRow, int rows, int left, const Tile& tile, int tileRow) {
  const int count = tile.columns;
  const int converted = frame_.transform == ColourTransform::kNone ? 0 : kColours;
  int16_t* const offsets = offsets_.data();
  for (int row = firstRow; row < firstRow + rows; ++row, ++tileRow) {
    const auto target = [&](int index) { return tile.planes[index] + tileRow * tile.rowBytes; };
    for (int index = converted; index < frame_.ComponentCount(); ++index) {
      std::copy_n(Upsample(index, row, left, count), count, target(index));
    }
    if (converted == 0) continue;

    const auto isNew = [&](int index) { return SampleRow(index, row) != SampleRow(index, row - 1); };
    if (row == firstRow || isNew(1) || isNew(2)) {
      kernels_.findOffsets(Upsample(1, row, left, count), Upsample(2, row, left, count), count,
                           {offsets, offsets + count, offsets + 2 * count});
    }
    const uint8_t* luminance = Upsample(0, row, left, count);
    for (int index = 0; index < kColours; ++index) {
      uint8_t* levels = target(index);
      kernels_.addOffsets(luminance, offsets + index * count, count, levels);
      if (frame_.transform == ColourTransform::kYcck) Invert(levels, count, levels);
    }
  }
}

int PixelMaker::SampleRow(int component, int row) const {
  return SampleUnder(row, frame_.components[component].v, frame_.maxV);
}

const uint8_t* PixelMaker::Upsample(int component, int row, int left, int count) {
  Plane& plane = planes_[component];
  const uint8_t* samples = plane.samples.data() + SampleRow(component, row) * plane.stride;
  const int h = frame_.components[component].h;
  if (h == frame_.maxH) return samples + left;

  uint8_t* widened = plane.widened.data();
  if (2 * h == frame_.maxH) {
    kernels_.doubleSamples(samples + left / 2, DivideRoundingUp(count, 2), widened);
    return widened;
  }
  // The pattern repeats every maxH pixels, h samples further on.
  const int period = frame_.maxH;
  for (int phase = 0; phase < period; ++phase) {
    int from = SampleUnder(left + phase, h, period);
    for (int i = phase; i < count; i += period, from += h) widened[i] = samples[from];
  }
  return widened;
}

}  // namespace jpeg
