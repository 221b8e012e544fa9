/*
 * Runs the dialog for the units of rulers, points and columns on a copy of the preferences, and
 * applies that copy afterwards. Two field classes, registered by name, limit the widths that can
 * be entered. When the size of a point changes, the copy is applied twice, because the fields
 * convert their entries by the points in force.
 */
#include <algorithm>

#include "codes/shell/preferences.h"
#include "framework/controls/units.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/views/view_registry.h"
#include "shell/preferences/preferences_dialogs.h"
#include "shell/preferences_record.h"

namespace {

// Its units have the numbers of RulerUnit, without pixels.
class TColumnWidUnit : public TImageSizeUnit {
public:
  using TImageSizeUnit::TImageSizeUnit;

protected:
  UnitRange GetUnitRange(int unit) const override {
    constexpr int32_t kWidest[] = {8000, 2000, 6000, 5000};  // with each unit's decimals
    UnitRange limits = TImageSizeUnit::GetUnitRange(unit);
    // The clamp keeps the index within the four entries: a unit of 0 reads the first one, a unit
    // of 9 the last.
    limits.range.maximum = kWidest[std::clamp(unit, 1, 4) - 1];
    return limits;
  }
};

class TColumnGutUnit : public TColumnWidUnit {
public:
  using TColumnWidUnit::TColumnWidUnit;

protected:
  UnitRange GetUnitRange(int unit) const override {
    UnitRange limits = TColumnWidUnit::GetUnitRange(unit);
    limits.range.minimum = 0;
    return limits;
  }
};

void RunUnitsDialog(TSettingsRecord& position) {
  PreferencesRecord record = GetPreferences();
  // These two fields have no pixels, so a stored 0 is raised to 1, inches, before the form sees
  // it.
  for (RulerUnit* unit : {&record.columnWidthUnit, &record.gutterWidthUnit}) {
    *unit = std::max(*unit, RulerUnit::kInches);
  }
  Form form(kViewUnitPreferences);
  form.Choice("rule"_code, record.rulerUnit);
  form.Choice("ppsz"_code, record.traditionalPoints);
  form.Measure("widU"_code, record.columnWidth, record.columnWidthUnit);
  form.Measure("gutU"_code, record.gutterWidth, record.gutterWidthUnit);
  form.Run(position);

  // Has to be asked before the record is applied, since that makes both sides equal.
  const bool hasNewPoints = record.traditionalPoints != GetPreferences().traditionalPoints;
  ApplyPreferences(record);
  if (!hasNewPoints) return;
  // The entries mean the points that hold from now on.
  record.columnWidth = form.Get<TUnitField>("widU"_code).GetFixedValue();
  record.gutterWidth = form.Get<TUnitField>("gutU"_code).GetFixedValue();
  ApplyPreferences(record);
}

}  // namespace

void InstallUnitsDialog(Features& features) {
  RegisterClass<TColumnWidUnit>("TColumnWidUnit");
  RegisterClass<TColumnGutUnit>("TColumnGutUnit");
  auto& position = features.Section<TSettingsRecord>("unit"_code);
  features.Commands().Add(kCmdUnitPreferences, kAlways, [&] { RunUnitsDialog(position); });
}
