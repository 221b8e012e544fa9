/*
 * Keeps the Info palette's settings within their rules and runs the dialog that edits them.
 * Exchange corrects the values it handles, while the dialog works on the live settings and applies
 * every change at once.
 */
#include "document/info/info_settings.h"

#include <algorithm>
#include <vector>

#include "codes/document/info.h"
#include "core/scope_guard.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"

void InfoSettings::Exchange(FieldExchange& fields) {
  fields.Boolean(showPositions);
  for (ColorReadoutSettings& color : colors) fields.Boolean(color.shown);
  for (ColorReadoutSettings& color : colors) {
    // The range lets every 16-bit number but leaves the choice to the next line: 5, say, is in no
    // menu and becomes kActual.
    fields.Short(color.space, ReadoutSpace{INT16_MIN}, ReadoutSpace{INT16_MAX});
    if (std::ranges::count(kReadoutSpaces, color.space) == 0) color.space = ReadoutSpace::kActual;
  }
  // With nothing shown the palette would be empty, so the first colour comes back.
  if (CountShown() == 0) colors[0].shown = true;
}

void SetRulerUnits(RulerUnit unit) {
  PreferencesRecord preferences = GetPreferences();
  preferences.rulerUnit = unit;
  ApplyPreferences(preferences);
}

void RunInfoOptionsDialog(InfoSettings& settings, const std::function<void()>& changed) {
  RulerUnit unit = GetPreferences().rulerUnit;
  const auto apply = [&] {
    SetRulerUnits(unit);
    changed();
  };
  // Declared before the form, so it runs after the form is gone, also when Run throws, and applies
  // the values that are left by then.
  const ScopeExit applyTheOutcome(apply);

  Form form(kViewInfoOptions);
  // The only readout still shown cannot be switched off: its box is disabled while CountShown is
  // 1, and the boxes that are off stay enabled.
  const auto addCheck = [&](FourCharCode item, bool& shown) {
    form.Check(item, shown).EnabledIf([&] { return !shown || settings.CountShown() > 1; });
  };
  const auto addColor = [&](FourCharCode check, FourCharCode popup, ColorReadoutSettings& color) {
    addCheck(check, color.shown);
    form.Choice(popup, color.space, std::vector(kReadoutSpaces.begin(), kReadoutSpaces.end())).EnabledIf([&] {
      return color.shown;
    });
  };
  addColor("sho1"_code, "mod1"_code, settings.colors[0]);
  addColor("sho2"_code, "mod2"_code, settings.colors[1]);
  addCheck("shom"_code, settings.showPositions);
  form.Choice("unit"_code, unit).EnabledIf([&] { return settings.showPositions; });
  form.OnChange(apply).Run(GetFeatures().SectionWithCode<TSettingsRecord>(kInfoOptionsSection));
}
