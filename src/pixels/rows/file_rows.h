#pragma once

#include <array>
#include <cstdint>

#include "pixels/rows/plane.h"

// Between channels and the ways in which files store their samples. `size` is {rows, columns}. Run-length
// coding is in packbits_rows.h.
namespace rows {

// Red, green and blue. Interleaved pixels are three planes with a column step.
using RGBPlanes = std::array<Plane, 3>;
using ConstRGBPlanes = std::array<ConstPlane, 3>;

// Samples of 1, 2 or 4 bits, the first in the top bits of a row's first byte.
struct SmallSamples {
  int bits = 4;
  int first = 0;  // of those that are wanted, counted in samples
  int step = 1;
};
enum class SampleRange { kAsStored, kStretchedTo255 };
void ExpandSmallSamples(ConstPlane from, SmallSamples samples, SampleRange range, Plane to, LongPoint size);
// The values must fit. A row's last byte is filled up with zeros.
void PackSmallSamples(ConstPlane from, int bits, Plane to, LongPoint size);
// to = 2 * to + from, for images that are stored a bit at a time.
void MergeBitPlane(ConstPlane from, Plane to, LongPoint size);

// Words with five bits for each colour. `high` and `low` are the planes of their two bytes.
void ExpandRGB555(ConstPlane high, ConstPlane low, const RGBPlanes& to, LongPoint size);
void PackRGB555(const ConstRGBPlanes& from, Plane high, Plane low, LongPoint size);

// Each sample less the one of the pixel before it, and back. The pixels of a row lie side by side.
void DifferenceRows(Plane pixels, LongPoint size, int samplesPerPixel);
void AccumulateRows(Plane pixels, LongPoint size, int samplesPerPixel);
// For 16-bit samples, given as the planes of their two bytes.
void AccumulateWordRows(Plane high, Plane low, LongPoint size, int samplesPerPixel);
// Between signed and unsigned samples.
void OffsetRowsBy128(Plane pixels, LongPoint size);

}  // namespace rows
