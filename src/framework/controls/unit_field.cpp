/*
 * Joins a number field and a pop-up of units into one value in a base unit. The field holds whole
 * steps of its last decimal; ToNumber turns a base value into steps by the unit's scale, offset
 * and decimals, and GetValueInUnits goes the other way. Both depend on unit_, which SetUnit keeps
 * in line with the pop-up and the field.
 */
#include "framework/controls/unit_field.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "codes/framework/controls.h"
#include "codes/framework/units.h"
#include "framework/controls/number_field.h"
#include "framework/controls/popup.h"

Fixed RoundToFixed(double value) {
  constexpr double kLargest = std::numeric_limits<Fixed>::max();
  // The clamp is done on the double, before the conversion could overflow. 32768 would need
  // 2147483648 and becomes 2147483647.
  return RealToLong(std::round(std::clamp(value * kFixedOne, -kLargest, kLargest)));
}

TFixedPoint& TUnitField::GetNumberField() const {
  return RequirePart<TFixedPoint>(*this);
}

TPopup& TUnitField::GetUnitPopup() const {
  return RequirePart<TPopup>(*this);
}

void TUnitField::DoPostCreate() {
  TCluster::DoPostCreate();
  // Cannot be done in a constructor: it needs the parts, and the virtual GetUnitRange of the
  // derived class.
  SetUnit(unit_);
}

void TUnitField::SetUnit(int unit) {
  // The number may come from a file.
  unit_ = unit >= 1 && unit <= GetUnitPopup().CountItems() ? unit : 1;
  const auto [decimals, range] = GetUnitRange(unit_);
  GetUnitPopup().SetCurrentItem(unit_);
  GetNumberField().SetDecimals(decimals);
  // The range counts in the decimals just set: with one decimal, a maximum of 99999 means 9999.9.
  GetNumberField().SetRange(range.minimum, range.maximum);
}

double TUnitField::ToNumber(double value) const {
  const auto [scale, offset] = GetUnitScale(unit_);
  // With a scale of 2.54, no offset and three decimals, 300 gives 118.1102 and so 118110.
  return std::round((value - offset) / scale * std::pow(10, GetNumberField().GetFormat().decimals));
}

void TUnitField::SetValueInUnits(double value) {
  GetNumberField().SetValue(RealToLong(ToNumber(value)));
}

double TUnitField::GetValueInUnits() const {
  const TFixedPoint& field = GetNumberField();
  const auto [scale, offset] = GetUnitScale(unit_);
  return field.GetValue() / std::pow(10, field.GetFormat().decimals) * scale + offset;
}

Fixed TUnitField::GetFixedValue() const {
  return RoundToFixed(GetValueInUnits());
}

bool TUnitField::Shows(double value) const {
  // Compared in steps, because 118110 converts back to 299.9994 and would not equal 300.
  return GetNumberField().IsValid() && ToNumber(value) == GetNumberField().GetValue();
}

void TUnitField::SetEnabled(bool enabled) {
  TFixedPoint& field = GetNumberField();
  // An edited entry must be committed while its text is still there.
  if (!enabled && field.IsEdited()) field.CommitValue();
  if (!enabled) field.ClearText();
  TCluster::SetEnabled(enabled);
  for (TControl* part : SubViewsOfClass<TControl>(*this)) {
    part->SetDimmed(!enabled);
    part->SetEnabled(enabled);
  }
}

void TUnitField::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (number == kEventPopupHit && GetUnitPopup().GetCurrentItem() != unit_) {
    SetUnit(GetUnitPopup().GetCurrentItem());
    remembered_.reset();  // it was a number of the other unit
    // The owner gets this event in place of the pop-up's hit, with the whole field as its source.
    return TCluster::DoEvent(kEventUnitChanged, this, event);
  }
  if (number == kEventNumberTyped) remembered_ = GetNumberField().GetValue();
  TCluster::DoEvent(number, source, event);
}
