/*
 * Turns scaled integers into text and back, and builds the texts for lengths and resolutions on
 * top of that. Parsing first brings the digits into plain form, then splits the entry at the
 * decimal sign, and rounds and checks the range on integers, so no floating point touches what the
 * user typed. Lengths go from pixels to inches and from there through the UnitScale of the unit to
 * a scaled integer, which FormatFixedNumber writes out.
 */
#include "framework/controls/number_text.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "codes/framework/units.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "framework/features/features.h"
#include "platform/locale.h"

namespace {

constexpr int kPointsPerPica = 12;

bool TakePrefix(std::string_view& text, char prefix) {
  if (!text.starts_with(prefix)) return false;
  text.remove_prefix(1);
  return true;
}

// True for an empty text too, so the caller has to count the digits itself.
bool AreDigits(std::string_view text) {
  return std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

// Number pads type a point or a comma, whatever the locale wants. But "1,200" may well be meant as 1200.
size_t FindDecimalSign(std::string_view digits) {
  constexpr size_t kGroup = 3;
  const platform::NumberSeparators separators = platform::GetNumberSeparators();
  const size_t place = digits.find_first_of(".,");
  if (place == digits.npos || digits[place] == separators.decimal) return place;
  // One to three digits, not starting with 0, before the thousands separator and exactly three
  // after it. "12,5" and "0,125" fail this and count as decimals.
  const bool mayBeGroup = digits[place] == separators.thousands && place > 0 && place <= kGroup &&
                          digits.front() != '0' && digits.size() - place - 1 == kGroup;
  // With npos the separator stays among the whole digits, where the parser refuses it: "1,200" is
  // neither 1.2 nor 1200.
  return mayBeGroup ? digits.npos : place;
}

// How a length in inches shows in a unit.
struct Measure {
  int decimals;
  double limit;  // with the decimals
};

// The limits include the decimals: 100'000 with 2 of them is 1000.00 cm. Columns depend on their
// width: at 2.5 inches each, 400 inches are 160 columns, so the limit is 160'000.
Measure MeasureOf(LengthUnit unit, double inchesPerUnit) {
  switch (unit) {
    case LengthUnit::kCentimeters: return {2, 100'000};
    case LengthUnit::kPoints: return {1, 300'000};
    case LengthUnit::kPicas: return {2, 250'000};
    case LengthUnit::kColumns: return {3, std::round(400 / inchesPerUnit) * 1000};
    default: return {3, 400'000};
  }
}

// The list has the name for exactly one and the name for any other amount, for each unit from 0 on.
std::string WithUnitName(const std::string& number, ListNumber list, int unit) {
  // Entries count from 1: unit 0 has 1 and 2, unit 3 has 7 and 8. The comparison is with the
  // finished text, so it needs trailing zeros dropped.
  return number + GetIndexedString({list, static_cast<int16_t>(2 * unit + (number == "1" ? 1 : 2))});
}

}  // namespace

std::string FormatFixedNumber(int32_t value, const NumberFormat& format) {
  const auto decimals = static_cast<size_t>(format.decimals);
  // In 64 bits, because the smallest int32_t has no positive counterpart in 32.
  std::string text = std::to_string(std::abs(int64_t{value}));
  // Leaves at least one digit before the separator: 5 with 2 decimals becomes "005", then "0" and
  // "05".
  if (text.size() <= decimals) text.insert(0, decimals + 1 - text.size(), '0');

  std::string fraction = text.substr(text.size() - decimals);
  text.resize(text.size() - decimals);
  // For zeros only, the search gives npos, and npos + 1 is 0, so the whole fraction goes and the
  // separator with it.
  if (format.dropTrailingZeros) fraction.erase(fraction.find_last_not_of('0') + 1);
  if (!fraction.empty()) text += platform::GetNumberSeparators().decimal + fraction;

  if (value < 0) return '-' + text;
  return format.showPlusSign && value > 0 ? '+' + text : text;
}

ParsedNumber ParseFixedNumber(std::string_view text, int decimals, NumberRange range) {
  using Kind = ParsedNumber::Kind;
  const std::string trimmed = TrimSpaces(platform::WithPlainDigits(text));
  if (trimmed.empty()) return {Kind::kBlank};

  std::string_view rest = trimmed;
  const bool isNegative = TakePrefix(rest, '-');
  // Only after the minus, so "-+5" is -5 but "+-5" is not a number.
  TakePrefix(rest, '+');
  const std::string_view whole = rest.substr(0, FindDecimalSign(rest));
  std::string_view fraction = rest.substr(whole.size());
  // Without decimals the separator stays in the fraction, and the digit check then refuses "1.5".
  if (decimals > 0 && !fraction.empty()) fraction.remove_prefix(1);
  if (!AreDigits(whole) || !AreDigits(fraction) || whole.size() + fraction.size() == 0)
    return {Kind::kNotANumber};

  const auto kept = static_cast<size_t>(decimals);
  std::string digits = std::string(whole).append(fraction);
  // Cuts or fills to the decimals kept. With 2 of them "3" becomes "300", and "1.005" becomes
  // "100" with a 5 cut off, which rounds it up to 101.
  digits.resize(whole.size() + kept, '0');
  constexpr int64_t kLargest = std::numeric_limits<int32_t>::max();
  const bool roundsUp = fraction.size() > kept && fraction[kept] >= '5';
  // Capped just above the largest value, so adding the rounding cannot overflow. Rounding the size
  // and not the signed value takes halves away from zero.
  const int64_t size = std::min(ParseLong(digits), kLargest + 1) + (roundsUp ? 1 : 0);
  const int64_t value = isNegative ? -size : size;

  if (size > kLargest) return {Kind::kOutOfRange, isNegative ? range.minimum : range.maximum};
  if (value < range.minimum) return {Kind::kOutOfRange, range.minimum};
  if (value > range.maximum) return {Kind::kOutOfRange, range.maximum};
  return {Kind::kNumber, static_cast<int32_t>(value)};
}

PrintersUnits& CurrentPrintersUnits() {
  return GetFeatures().Shared<PrintersUnits>();
}

UnitScale ScaleToInches(LengthUnit unit, const PrintersUnits& units) {
  switch (unit) {
    case LengthUnit::kCentimeters: return {1 / kCentimetersPerInch};
    case LengthUnit::kPoints: return {1 / units.pointsPerInch};
    case LengthUnit::kPicas: return {kPointsPerPica / units.pointsPerInch};
    case LengthUnit::kColumns:  // the last one has no gutter
      // n columns span n widths and n - 1 gutters, so the inches are n * (width + gutter) -
      // gutter. The lower bound keeps the scale above 0, since FormatMeasure divides by it.
      return {std::max(FixedToReal(units.columnWidth) + FixedToReal(units.gutter), FixedToReal(1)),
              -FixedToReal(units.gutter)};
    default: return {};
  }
}

std::string FormatMeasure(int32_t pixels, LengthUnit unit, Fixed resolution, const PrintersUnits& units) {
  if (unit == LengthUnit::kPixels) return WithUnitName(std::to_string(pixels), kListLengthUnits, 0);
  const auto [scale, offset] = ScaleToInches(unit, units);
  const Measure measure = MeasureOf(unit, scale);
  // A resolution of 0 would divide by zero; the smallest one gives a huge length that the limit
  // below cuts.
  const double inches = pixels / FixedToReal(std::max(resolution, 1));
  const double amount = (inches - offset) / scale * std::pow(10, measure.decimals);
  // The lower bound of 1 is the last decimal place, so 0 pixels show as 0.1 points.
  const int32_t shown = RealToLong(std::round(std::min(std::max(amount, 1.0), measure.limit)));
  return WithUnitName(FormatFixedNumber(shown, {measure.decimals}), kListLengthUnits, static_cast<int>(unit));
}

std::string FormatResolution(Fixed resolution, ResolutionUnit unit, int width) {
  constexpr int kDecimals = 3;
  constexpr int32_t kOne = 1000;
  const double perInch = FixedToReal(resolution) * kOne;
  const double amount = unit == ResolutionUnit::kPerInch
                            ? std::min(perInch, 9'999'999.0)
                            : std::min(perInch / kCentimetersPerInch, 4'000'000.0);
  // The caps above also keep this within 32 bits: at most 9999.999 per inch or 4000 per cm.
  const int32_t shown = RealToLong(std::round(amount));
  const int padding = std::max(width - static_cast<int>(std::to_string(shown / kOne).size()), 0);
  // ResolutionUnit starts at 1, the names in the list at unit 0.
  return std::string(static_cast<size_t>(padding), ' ') + WithUnitName(FormatFixedNumber(shown, {kDecimals}),
                                                                       kListResolutionUnits,
                                                                       static_cast<int>(unit) - 1);
}
