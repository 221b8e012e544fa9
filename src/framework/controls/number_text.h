#pragma once

// Numbers as the user reads and types them, with the decimal separator of the locale.

#include <cstdint>
#include <string>
#include <string_view>

#include "core/fixed_point.h"

// A value stands for itself divided by 10 to the power of `decimals`: 12345 with 2 decimals is 123.45.
struct NumberFormat {
  int decimals = 0;
  bool dropTrailingZeros = true;
  bool showPlusSign = false;  // never before 0
};

std::string FormatFixedNumber(int32_t value, const NumberFormat& format);

struct NumberRange {
  int32_t minimum = 0;
  int32_t maximum = 1;
};

struct ParsedNumber {
  enum class Kind { kNumber, kBlank, kOutOfRange, kNotANumber };

  Kind kind = Kind::kNotANumber;
  int32_t value = 0;  // out of range: the nearer end

  friend bool operator==(const ParsedNumber&, const ParsedNumber&) = default;
};

// A sign, digits of any script and, if there are decimals, one point or comma; blanks around them. Further
// decimals are rounded, halves away from zero.
ParsedNumber ParseFixedNumber(std::string_view text, int decimals, NumberRange range);

// Preferences store these numbers.
enum class LengthUnit { kPixels = 0, kInches, kCentimeters, kPoints, kPicas, kColumns };
enum class ResolutionUnit { kPerInch = 1, kPerCentimeter };

// The units that the user can define.
struct PrintersUnits {
  double pointsPerInch = 72;
  Fixed columnWidth = 0x28000;  // inches
  Fixed gutter = kFixedOne / 6;
};

// The preferences keep it up to date.
PrintersUnits& CurrentPrintersUnits();

inline constexpr double kCentimetersPerInch = 2.54;

// value in the base unit = number in this unit * scale + offset
struct UnitScale {
  double scale = 1;
  double offset = 0;
};

// Pixels stay as they are.
UnitScale ScaleToInches(LengthUnit unit, const PrintersUnits& units = CurrentPrintersUnits());

// With the name of the unit. Resolutions are pixels per inch. A length never shows as 0, and huge ones
// stop at about 400 inches.
std::string FormatMeasure(int32_t pixels, LengthUnit unit, Fixed resolution,
                          const PrintersUnits& units = CurrentPrintersUnits());
// Blanks before it make the digits before the separator at least `width` characters.
std::string FormatResolution(Fixed resolution, ResolutionUnit unit, int width = 0);
