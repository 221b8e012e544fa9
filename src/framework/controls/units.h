#pragma once

// The unit fields of resolutions and sizes. Their pop-ups' menus are in resources/framework/units.res.

#include <cstdint>
#include <limits>
#include <optional>

#include "framework/controls/unit_field.h"

// Something per inch, which is the base unit, or per centimetre: the units are those of ResolutionUnit.
class TPerLengthUnit : public TUnitField {
public:
  using TUnitField::TUnitField;

protected:
  UnitScale GetUnitScale(int unit) const override;
};

// Dots.
class TPrinterResUnit : public TPerLengthUnit {
public:
  using TPerLengthUnit::TPerLengthUnit;

protected:
  UnitRange GetUnitRange(int unit) const override;
};

// Lines.
class TScreenFreqUnit : public TPerLengthUnit {
public:
  using TPerLengthUnit::TPerLengthUnit;

protected:
  UnitRange GetUnitRange(int unit) const override;
};

// Pixels.
class TImageResUnit : public TPerLengthUnit {
public:
  using TPerLengthUnit::TPerLengthUnit;

  // In pixels per inch; 0 means none. Without either, the resolution must keep `pixelCount` pixels within
  // 30000 points. An entry that falls outside moves to the limit, and back when there is room again.
  void SetResolutionLimits(int32_t pixelCount, double minimum, double maximum);

protected:
  UnitRange GetUnitRange(int unit) const override;

private:
  struct Limits {
    int32_t pixelCount = 0;
    int32_t minimum = 0;  // thousandths
    int32_t maximum = std::numeric_limits<int32_t>::max();

    friend bool operator==(const Limits&, const Limits&) = default;
  };

  Limits limits_;
};

// Inches, centimetres, points, picas and columns, whose base unit is the inch. Percent and pixels may come
// before them, and pass as they are.
class TImageSizeUnit : public TUnitField {
public:
  enum class LeadingUnits { kNone, kPixels, kPercentAndPixels };
  static constexpr int32_t kMostPixels = 30000;

  using TUnitField::TUnitField;

  // The pop-up's menu must have them.
  void SetLeadingUnits(LeadingUnits leading);
  // `base` is the number of pixels that 100 percent stands for.
  void SetPixelLimits(std::optional<int32_t> base, int32_t maximum = kMostPixels);

  // Nothing for percent.
  std::optional<LengthUnit> KindOf(int unit) const;

protected:
  UnitRange GetUnitRange(int unit) const override;
  UnitScale GetUnitScale(int unit) const override;

private:
  LeadingUnits leading_ = LeadingUnits::kNone;
  std::optional<int32_t> basePixels_;
  int32_t maximumPixels_ = kMostPixels;
};
