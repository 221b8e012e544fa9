/*
 * Tests the unit fields in a dialog that holds one of each kind. The first test sets values
 * directly and reads them back; the others build a script of user actions and checks, which runs
 * while the dialog is posed. Changes of limits are therefore wrapped in functions, so that they
 * happen between the typed entries and not while the script is being built.
 */
#include "framework/controls/units.h"

#include <gmock/gmock.h>

#include "codes/framework/units.h"
#include "core/scope_guard.h"
#include "framework/controls/number_field.h"
#include "framework/dialogs/form.h"
#include "framework/testing/dialog_fixture.h"

namespace {

using platform::Script;

class UnitFields : public DialogFixture {
protected:
  UnitFields() {
    Build(R"(grid {
      TImageResUnit 'resU' row { TStaticText "Resolution:"; TFixedPoint 'res '; TPopup 'resP' menu=kMenuImageResUnits }
      TImageSizeUnit 'colU' row { TStaticText "Width:"; TFixedPoint; TPopup menu=kMenuPercentPixelsAndLengthUnits }
      TImageSizeUnit 'rowU' row { TStaticText "Height:"; TFixedPoint; TPopup menu=kMenuLengthUnits }
      TPrinterResUnit 'prnt' row { TStaticText "Printer:"; TFixedPoint; TPopup menu=kMenuPrinterResUnits }
      TScreenFreqUnit 'scrn' row { TStaticText "Screen:"; TFixedPoint; TPopup menu=kMenuScreenFreqUnits }
    }
    TCheckBox 'auto' "Automatic"
    buttons { TButton 'ok  ' "Apply"; TButton 'cncl' "Cancel" })");
    // Must match the menu of this field, which starts with percent and pixels. The height's menu
    // starts with inches and needs no such call.
    Item<TImageSizeUnit>("colU"_code).SetLeadingUnits(TImageSizeUnit::LeadingUnits::kPercentAndPixels);
  }

  std::function<void()> ExpectEntry(std::string text) {
    // The text is captured by value, because the check runs after this function has returned.
    return [=, this] { EXPECT_EQ(Item<TFixedPoint>("res "_code).GetText(), text); };
  }
  static Script& Enter(Script& script, const std::string& text) {
    // Control-A selects the old entry, so the new text replaces it.
    return script.Click("Resolution").Press(platform::KeyFor('a'), {.control = true}).Type(text);
  }
};

TEST_F(UnitFields, ShowAValueInEachUnitWithinItsRange) {
  // The points, picas and columns below depend on these units: at 72.27 points an inch, one inch
  // shows as 72.3. The previous units return when the test ends.
  const ScopedValue printersUnits(CurrentPrintersUnits(), PrintersUnits{72.27, 0x28000, 10922});
  Item<TImageSizeUnit>("colU"_code).SetPixelLimits(7000);
  // Each value goes in, is shown in the unit, and comes back as `back`, which differs where the
  // range has cut it. Unit 77 does not exist and falls back to unit 1; 500 percent is cut to
  // 428.57.
  const struct {
    FourCharCode field;
    int unit;
    double value;
    const char* shown;
    double back;
  } cases[] = {
      {"resU"_code, 2, 300, "118.11", 300},
      {"resU"_code, 1, 0.2, "1", 1},
      {"resU"_code, 77, 72, "72", 72},
      {"prnt"_code, 2, 1e9, "4000", 10160},
      {"scrn"_code, 1, 1e30, "999.999", 999.999},
      {"colU"_code, 1, 500, "428.57", 428.57},
      {"colU"_code, 2, 2.5, "3", 3},
      {"colU"_code, 2, 40000, "30000", 30000},
      {"colU"_code, 3, 500, "416.667", 416.667},
      {"rowU"_code, 2, 1, "2.54", 1},
      {"rowU"_code, 3, 1, "72.3", 1},
      {"rowU"_code, 4, 0.99627, "6", 0.99627},
      {"rowU"_code, 5, 5.1667, "2", 5.1667},
      {"rowU"_code, 5, 999, "150", 399.832},
      {"rowU"_code, 1, -3, "0.001", 0.001},
  };
  for (const auto& [identifier, unit, value, shown, back] : cases) {
    auto& field = Item<TUnitField>(identifier);
    // Comes before the value, which is converted by the current unit and held to its range.
    field.SetUnit(unit);
    field.SetValueInUnits(value);
    EXPECT_EQ(field.GetNumberField().GetText(), shown);
    // What comes back has been rounded to the shown decimals: 118.11 per centimetre is 299.9994
    // per inch.
    EXPECT_NEAR(field.GetValueInUnits(), back, 0.001) << shown;
  }
  EXPECT_EQ(RoundToFixed(32768), 2147483647);
  // Half a step below zero rounds away from it, to -1.
  EXPECT_EQ(RoundToFixed(-0.5 / kFixedOne), -1);
}

TEST_F(UnitFields, AResolutionYieldsToItsLimitsAndComesBack) {
  auto& field = Item<TImageResUnit>("resU"_code);
  const auto limit = [&](int32_t pixels, double minimum, double maximum) {
    return [=, &field] { field.SetResolutionLimits(pixels, minimum, maximum); };
  };
  Script script;
  // A maximum of 25 leaves the 20 alone: it fits, and the typed 30 still does not.
  Enter(script, "30").Do(limit(0, 0, 20)).Do(ExpectEntry("20")).Do(limit(0, 0, 25)).Do(ExpectEntry("20"));
  // Under 50 the 30 returns, and the 30000 pixels do not count beside a maximum. Once that is gone
  // they demand at least 72.
  script.Do(limit(30000, 0, 50)).Do(ExpectEntry("30")).Do(limit(30000, 0, 0)).Do(ExpectEntry("72"));
  // Lifting all limits forgets the 30, so it does not come back under 100, where it would fit.
  Pose(script.Do(limit(0, 0, 0)).Do(limit(0, 0, 100)).Do(ExpectEntry("72")).Click("Cancel"));
}

TEST_F(UnitFields, InAFormAnotherUnitLeavesTheValueAsItIs) {
  Fixed resolution = IntToFixed(300);
  ResolutionUnit unit = ResolutionUnit::kPerInch;
  bool automatic = false;
  Form form(*dialog);
  form.Measure("resU"_code, resolution, unit).EnabledIf([&] { return !automatic; });
  form.Check("auto"_code, automatic);

  Script script;
  script.Click(In("resP"_code)).Click("pixels per cm").Do(ExpectEntry("118.11"));
  // Disabling empties the field, and the form fills it again when it is enabled.
  script.Click("Automatic").Do(ExpectEntry("")).Click("Automatic").Do(ExpectEntry("118.11"));
  script.Click("Apply").Run([&] { form.Run(); });
  // Exactly 300, although the entry of 118.11 converts back to slightly less.
  EXPECT_EQ(resolution, IntToFixed(300));
  EXPECT_EQ(unit, ResolutionUnit::kPerCentimeter);

  // 100 per centimetre is 254 per inch: the value stays and the digits change.
  Enter(script, "100").Click(In("resP"_code)).Click("pixels per inch").Do(ExpectEntry("254"));
  // The variable already holds 254 while the dialog is up; Cancel then restores both the
  // resolution and the unit.
  script.Do([&] { EXPECT_EQ(resolution, IntToFixed(254)); }).Click("Cancel").Run([&] { form.Pose(); });
  EXPECT_EQ(resolution, IntToFixed(300));
  EXPECT_EQ(unit, ResolutionUnit::kPerCentimeter);
}

}  // namespace
