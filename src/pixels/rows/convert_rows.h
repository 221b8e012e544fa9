#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "pixels/rows/coverage_rows.h"
#include "pixels/rows/pixel_plane.h"
#include "pixels/rows/plane.h"

// From one way of stating a colour to another. `size` is {rows, columns}.
namespace rows {

// Red, green and blue, in this order.
using ColorPlanes = std::array<Plane, 3>;
using ConstColorPlanes = std::array<ConstPlane, 3>;
using ColorTables = std::array<MapTable, 3>;

struct CMYKDisplayTable {
  // For red, green and blue: what the inks look like without black, at [cyan / 17][magenta / 17][yellow /
  // 17].
  uint8_t cubes[3][16][16][16];
  // How much of that each value of black leaves.
  MapTable black;
};

// These work in place and leave opaque pixels. The lanes hold cyan, magenta, yellow and black; or, from the
// red lane on, the hue (256 to a turn), the saturation, and the brightness or lightness.
void CMYKToXRGB(PixelPlane pixels, LongPoint size, const CMYKDisplayTable& table);
void HSBToXRGB(PixelPlane pixels, LongPoint size);
void HSLToXRGB(PixelPlane pixels, LongPoint size);

// All four lanes.
void MapPixelBytes(PixelPlane pixels, LongPoint size, const MapTable& table);
// Keeps the scratch lane.
void MapXRGBThroughTables(PixelPlane pixels, LongPoint size, const ColorTables& tables);

// The luminosity.
void PlanesToGray(const ConstColorPlanes& from, Plane to, LongPoint size);

struct GrayMix {
  std::array<uint16_t, 3> weights;  // together 16384
  LinearBlendTables light;
  const MapTable& output;
};

// Mixes amounts of light.
void MixPlanesToGray(const ConstColorPlanes& from, Plane to, LongPoint size, const GrayMix& mix);

// Each pixel takes the colour that the tables have for its lightness.
void ColorizeByLightness(const ConstColorPlanes& from, const ColorPlanes& to, LongPoint size,
                         const ColorTables& tables);

// By the pixel's hue, which has 256 steps in each sixth of the turn from red through yellow.
inline constexpr int kHueSteps = 6 * 256;
struct HueSaturationTables {
  MapTable input;  // all three colours go through it first
  std::array<uint16_t, kHueSteps> hue;
  std::array<uint16_t, kHueSteps> saturation;  // 256 changes nothing
  std::array<int16_t, kHueSteps> lightness;    // 8192 turns all of the chroma into light
};

// A mask without data is 255 everywhere.
void HueSaturationPlanes(const ColorPlanes& pixels, ConstPlane mask, LongPoint size,
                         const HueSaturationTables& tables);

// A bit for every eighth value of red, green and blue, blue running fastest: set where the colour can be
// printed.
using GamutCube = std::array<uint8_t, (33 * 33 * 33 + 7) / 8>;
// 255 where it cannot.
void GamutWarningMask(const ConstColorPlanes& from, Plane mask, LongPoint size, const GamutCube& gamut);

// A colour is split into shares of a primary, a secondary, gray, white and black. These are one ink's values
// for each of them, looked up by the ink's own plane of the source.
struct InkTables {
  ColorTables primaries;    // red, green, blue
  ColorTables secondaries;  // cyan, magenta, yellow
  MapTable gray;
  MapTable white;
  MapTable black;
};

// Three planes to cyan, magenta and yellow, or four to those and black: the fourth darkens the other three.
void RGBToCMYK(std::span<const ConstPlane> from, std::span<const Plane> to, LongPoint size,
               std::span<const InkTables> inks);

}  // namespace rows
