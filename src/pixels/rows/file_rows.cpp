/*
 * Converts between whole bytes per sample and the packed, split or differenced forms that files
 * use. Where samples are handled one by one, ForEachSample runs a small function over planes,
 * which may have column steps; the routines that work on packed bytes or on differences walk the
 * rows themselves. The differencing routines work in place, so the direction of their loops
 * matters.
 */
#include "pixels/rows/file_rows.h"

#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

constexpr uint8_t FromFiveBits(int word) {
  const int value = word & 31;
  // The top three bits are repeated below, so that 31 becomes 255 rather than 248, and 16 becomes
  // 132.
  return static_cast<uint8_t>(value << 3 | value >> 2);
}

}  // namespace

void ExpandSmallSamples(ConstPlane from, SmallSamples samples, SampleRange range, Plane to, LongPoint size) {
  const int largest = (1 << samples.bits) - 1;
  // The division is exact for 1, 2 and 4 bits: 255, 85 and 17.
  const int factor = range == SampleRange::kAsStored ? 1 : 255 / largest;
  for (int row = 0; row < size.v; ++row) {
    for (int i = 0; i < size.h; ++i) {
      // Counted from the row's first top bit. With 2 bits, sample 2 starts at bit 4, so 0x1B is
      // shifted by 8 - 2 - 4 = 2 and gives 2.
      const int bit = (samples.first + i * samples.step) * samples.bits;
      to[{row, i}] = (from.Row(row)[bit / 8] >> (8 - samples.bits - bit % 8) & largest) * factor;
    }
  }
}

void PackSmallSamples(ConstPlane from, int bits, Plane to, LongPoint size) {
  const int inByte = 8 / bits;
  for (int row = 0; row < size.v; ++row) {
    for (int first = 0; first < size.h; first += inByte) {
      int byte = 0;
      for (int i = first; i < first + inByte; ++i) byte = (byte << bits) + (i < size.h ? from[{row, i}] : 0);
      to.Row(row)[first / inByte] = static_cast<uint8_t>(byte);
    }
  }
}

void MergeBitPlane(ConstPlane from, Plane to, LongPoint size) {
  // The highest bit must come first, on samples that start at 0: the bits 1, 0, 1 give 1, 2, 5.
  ForEachSample(
      size, [](uint8_t bit, uint8_t& sample) { sample = 2 * sample + bit; }, from, to);
}

void ExpandRGB555(ConstPlane high, ConstPlane low, const RGBPlanes& to, LongPoint size) {
  const auto expand = [](uint8_t highByte, uint8_t lowByte, uint8_t& red, uint8_t& green, uint8_t& blue) {
    const int word = highByte << 8 | lowByte;
    red = FromFiveBits(word >> 10);
    green = FromFiveBits(word >> 5);
    blue = FromFiveBits(word);
  };
  ForEachSample(size, expand, high, low, to[0], to[1], to[2]);
}

void PackRGB555(const ConstRGBPlanes& from, Plane high, Plane low, LongPoint size) {
  const auto pack = [](uint8_t red, uint8_t green, uint8_t blue, uint8_t& highByte, uint8_t& lowByte) {
    // The low three bits are dropped, which undoes FromFiveBits exactly. The word's top bit is 0.
    const int word = red >> 3 << 10 | green >> 3 << 5 | blue >> 3;
    highByte = static_cast<uint8_t>(word >> 8);
    lowByte = static_cast<uint8_t>(word);
  };
  ForEachSample(size, pack, from[0], from[1], from[2], high, low);
}

void DifferenceRows(Plane pixels, LongPoint size, int samplesPerPixel) {
  for (int row = 0; row < size.v; ++row) {
    uint8_t* samples = pixels.Row(row);
    // Runs backwards, because each sample needs its neighbour's old value: 10, 12, 15 becomes 10,
    // 2, 3, but forwards the last would be 15 - 2 = 13.
    for (int i = size.h * samplesPerPixel - 1; i >= samplesPerPixel; --i)
      samples[i] -= samples[i - samplesPerPixel];
  }
}

void AccumulateRows(Plane pixels, LongPoint size, int samplesPerPixel) {
  for (int row = 0; row < size.v; ++row) {
    for (int component = 0; component < samplesPerPixel; ++component) {
      uint8_t* samples = pixels.Row(row) + component;
      // Wraps at 256, as the differences do, so the two cancel out.
      uint8_t sum = 0;
      for (int i = 0; i < size.h; ++i) samples[i * samplesPerPixel] = sum += samples[i * samplesPerPixel];
    }
  }
}

void AccumulateWordRows(Plane high, Plane low, LongPoint size, int samplesPerPixel) {
  for (int row = 0; row < size.v; ++row) {
    for (int i = samplesPerPixel; i < size.h * samplesPerPixel; ++i) {
      const LongPoint at{row, i}, before{row, i - samplesPerPixel};
      // The carry goes into the high byte: 0xF0 + 0x20 leaves 0x10 and carries 1.
      const int lowSum = low[at] + low[before];
      low[at] = static_cast<uint8_t>(lowSum);
      high[at] += high[before] + (lowSum >> 8);
    }
  }
}

void OffsetRowsBy128(Plane pixels, LongPoint size) {
  // Flipping the top bit maps -128 to 0 and 127 to 255, and a second call undoes it.
  ForEachSample(
      size, [](uint8_t& sample) { sample ^= 128; }, pixels);
}

}  // namespace rows
