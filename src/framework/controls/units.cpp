/*
 * Gives the unit fields their scales and ranges. SetUnit of the base class asks for both, so
 * whatever changes a limit or the meaning of a unit number must call SetUnit again, even for the
 * same unit. Ranges are whole steps of the last decimal. The image resolution also remembers an
 * entry that a limit has pushed aside, and restores it once it fits.
 */
#include "framework/controls/units.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/controls/number_field.h"

namespace {

bool IsPerInch(int unit) {
  return unit == static_cast<int>(ResolutionUnit::kPerInch);
}

}  // namespace

UnitScale TPerLengthUnit::GetUnitScale(int unit) const {
  // One per centimetre is 2.54 per inch. A unit other than kPerInch counts as per centimetre.
  return {IsPerInch(unit) ? 1 : kCentimetersPerInch};
}

UnitRange TPrinterResUnit::GetUnitRange(int unit) const {
  // One decimal: 0.1 to 9999.9 per inch, or 0.1 to 4000 per centimetre.
  return {1, {1, IsPerInch(unit) ? 99'999 : 40'000}};
}

UnitRange TScreenFreqUnit::GetUnitRange(int unit) const {
  return {3, IsPerInch(unit) ? NumberRange{1000, 999'999} : NumberRange{400, 400'000}};
}

UnitRange TImageResUnit::GetUnitRange(int unit) const {
  constexpr double kLongestInches = 30000 / 72.0;
  const NumberRange widest = IsPerInch(unit) ? NumberRange{1000, 9'999'999} : NumberRange{400, 4'000'000};
  const double scale = GetUnitScale(unit).scale;
  const double least =
      limits_.pixelCount > 0 ? limits_.pixelCount / kLongestInches / scale * 1000 : limits_.minimum / scale;
  const int32_t minimum = std::max(widest.minimum, RealToLong(least));
  // If the limits cross, the minimum wins: 80 and 50 per inch give 80000 for both ends.
  return {3, {minimum, std::max(minimum, std::min(RealToLong(limits_.maximum / scale), widest.maximum))}};
}

void TImageResUnit::SetResolutionLimits(int32_t pixelCount, double minimum, double maximum) {
  constexpr double kLeastMaximum = 0.4;
  Limits limits{.minimum = std::max(RealToLong(minimum * 1000), 0)};
  if (maximum >= kLeastMaximum) limits.maximum = RealToLong(maximum * 1000);
  // The pixel count matters just when neither limit is set; with a maximum of 50 it is ignored.
  if (limits == Limits()) limits.pixelCount = pixelCount;
  if (limits == Limits()) remembered_.reset();
  // Stores the new limits and compares the old ones; if they are equal, the entry is left alone.
  if (std::exchange(limits_, limits) == limits) return;

  TFixedPoint& field = GetNumberField();
  const bool hadNumber = field.IsValid() && !field.IsBlank();
  // Read before SetUnit brings in the new range, so that the entry is tested as it stood.
  const int32_t number = field.GetValue();
  SetUnit(GetUnit());
  if (!hadNumber) return;

  const auto fits = [range = field.GetRange()](int32_t value) {
    return value >= range.minimum && value <= range.maximum;
  };
  if (!fits(number)) {
    // A number already remembered is kept, so an entry of 30 pushed to 20 and then to 10 can still
    // return to 30.
    if (!remembered_) remembered_ = number;
    field.SetValue(number);
  } else if (remembered_ && fits(*remembered_) && *remembered_ != number) {
    field.SetValue(*remembered_);
  }
}

void TImageSizeUnit::SetLeadingUnits(LeadingUnits leading) {
  leading_ = leading;
  SetUnit(GetUnit());
}

void TImageSizeUnit::SetPixelLimits(std::optional<int32_t> base, int32_t maximum) {
  basePixels_ = base;
  maximumPixels_ = maximum;
  SetUnit(GetUnit());
}

std::optional<LengthUnit> TImageSizeUnit::KindOf(int unit) const {
  // The enumerator's value is the number of units before the lengths, pixels being kind 0. After
  // percent and pixels, unit 1 gives -1, which is percent, unit 2 pixels and unit 3 inches.
  const int kind = unit - static_cast<int>(leading_);
  return kind < 0 ? std::nullopt : std::optional(static_cast<LengthUnit>(kind));
}

UnitRange TImageSizeUnit::GetUnitRange(int unit) const {
  const auto upTo = [](int decimals, double maximum) {
    return UnitRange{decimals, {1, std::max(RealToLong(std::round(maximum)), 1)}};
  };
  const std::optional<LengthUnit> kind = KindOf(unit);
  // An empty base compares as less than 0 and takes the fixed maximum. With 30000 pixels on a base
  // of 7000 the limit is 42857 steps, or 428.57 percent.
  if (!kind) return upTo(2, basePixels_ > 0 ? maximumPixels_ * 10'000.0 / *basePixels_ : 9'999'999);
  // The lengths of 30000 points.
  switch (*kind) {
    case LengthUnit::kPixels: return upTo(0, maximumPixels_);
    case LengthUnit::kInches: return upTo(3, 416'667);
    case LengthUnit::kCentimeters: return upTo(2, 105'833);
    case LengthUnit::kPoints: return upTo(1, 300'000);
    case LengthUnit::kPicas: return upTo(2, 250'000);
    case LengthUnit::kColumns: break;
  }
  // 400 inches in whole columns, then in thousandths: at 2.6655 inches a column, 150.07 becomes
  // 150 and so 150000.
  return upTo(3, std::round(400 / GetUnitScale(unit).scale) * 1000);
}

UnitScale TImageSizeUnit::GetUnitScale(int unit) const {
  return ScaleToInches(KindOf(unit).value_or(LengthUnit::kPixels));
}
