#pragma once

#include <array>
#include <cstdint>

#include "core/fixed_point.h"
#include "document/print_records/halftone_screen.h"
#include "graphics/colors/color_spec.h"

// Only what the user is shown: the widths are always inches. Files store these numbers.
enum class WidthUnit : int16_t { kInches = 1, kMillimeters = 2, kPoints = 3 };

inline constexpr Fixed kDefaultResolution = IntToFixed(72);

constexpr bool IsResolutionAccepted(Fixed pixelsPerInch) {
  return pixelsPerInch > kFixedOne && pixelsPerInch <= IntToFixed(9999);
}

// Copied with the document. No dialog sets it, no file keeps it and no output applies it.
template <size_t kInks>
struct BasicTransferRecord {
  bool overridesPrinter = false;
  std::array<std::array<int16_t, 13>, kInks> curves{};

  friend bool operator==(const BasicTransferRecord&, const BasicTransferRecord&) = default;
};
using TransferRecord = BasicTransferRecord<4>;

// How a document is to be printed. It starts as a new document's.
struct PrintSettings {
  bool printCaption = true;
  bool printLabel = false;
  bool cornerCropMarks = false;
  bool calibrationBars = false;
  bool registrationMarks = false;
  bool negative = false;
  bool emulsionDown = false;
  bool interpolate = false;
  bool centerCropMarks = false;

  ColorSpec backgroundColor = DefaultBackgroundColor();
  Fixed borderWidth = 0;
  WidthUnit borderUnit = WidthUnit::kPoints;
  Fixed bleedWidth = 0;
  WidthUnit bleedUnit = WidthUnit::kMillimeters;

  Fixed resolution = kDefaultResolution;  // pixels per inch of the image
  DensityUnit resolutionUnit = DensityUnit::kPerInch;

  SingleScreenSet grayScreen = GetScreenPreferences().grayScreen;
  HalftoneScreenSet colorScreens = GetScreenPreferences().colorScreens;
  HalftoneScreenSet duotoneScreens = GetScreenPreferences().duotoneScreens;

  BasicTransferRecord<1> grayTransfer;
  TransferRecord colorTransfer;
  TransferRecord duotoneTransfer;

  static ColorSpec DefaultBackgroundColor() { return ColorSpec::FromRGB8(255, 255, 255); }

  friend bool operator==(const PrintSettings&, const PrintSettings&) = default;
};
