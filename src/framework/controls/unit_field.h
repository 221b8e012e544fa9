#pragma once

#include <cstdint>
#include <optional>

#include "core/fixed_point.h"
#include "framework/controls/cluster.h"
#include "framework/controls/number_text.h"

class TFixedPoint;

struct UnitRange {
  int decimals = 0;
  NumberRange range;  // with the decimals
};

// A cluster of a number field, a pop-up of units and perhaps a label. Units count from 1, as the pop-up's
// items do; values are in the base unit of the class, whichever unit is shown. `units.h` has the classes.
//
// It sends kEventUnitChanged when the user has chosen another unit. The digits stay as they were: the owner
// sets the value again, as Form::Measure does.
class TUnitField : public TCluster {
public:
  using TCluster::TCluster;

  int GetUnit() const { return unit_; }
  // Gives the number field the unit's decimals and range.
  void SetUnit(int unit);

  // Rounded to the unit's decimals, and brought into its range.
  void SetValueInUnits(double value);
  double GetValueInUnits() const;
  Fixed GetFixedValue() const;
  // Whether the entry is this value, but for rounding.
  bool Shows(double value) const;

  TFixedPoint& GetNumberField() const;
  TPopup& GetUnitPopup() const;

  // Disabling empties the number field; after enabling, the owner sets the value again.
  void SetEnabled(bool enabled) override;
  void DoPostCreate() override;

protected:
  virtual UnitRange GetUnitRange(int unit) const = 0;
  virtual UnitScale GetUnitScale(int unit) const = 0;

  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;

  // The number that the user typed last, or that had to give way.
  std::optional<int32_t> remembered_;

private:
  double ToNumber(double value) const;

  int unit_ = 1;
};

// To the nearest, halves away from zero; it saturates.
Fixed RoundToFixed(double value);
