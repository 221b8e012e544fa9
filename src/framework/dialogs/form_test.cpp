/*
 * Builds a dialog with controls of many kinds, binds them to the members of one struct, and plays
 * scripted clicks and keys while the form runs. Each test then compares the struct as a whole with
 * what it should hold, so a field that was changed by accident shows up as well. The fixture's
 * constructor does the binding, and a test may add conditions or actions before it runs the
 * script. Checks that need the dialog open are put into the script itself.
 */
#include "framework/dialogs/form.h"

#include <gmock/gmock.h>

#include "codes/framework/controls.h"
#include "framework/controls/buttons.h"
#include "framework/controls/number_field.h"
#include "framework/controls/popup.h"
#include "framework/controls/static_text.h"
#include "framework/testing/dialog_fixture.h"
#include "testing/expect_failure.h"

namespace {

using platform::Key;
using platform::Script;

struct FormValues {
  // The numbers are neither in order nor from 0, so a mix-up of value and position cannot go
  // unnoticed.
  enum class Edge { kSharp = 7, kSoft = 3 };

  int16_t angle = 150;
  // Chosen because it does not survive the way through percent: 200 shows as 78, and 78 would set
  // 199.
  uint8_t opacity = 200;
  bool left = false;
  Edge edge = Edge::kSharp;
  bool twice = false;
  std::string name = "Old";
  RGB16Color color = kBlackColor;
  std::optional<int32_t> limit;

  friend bool operator==(const FormValues&, const FormValues&) = default;
};

class FormTest : public DialogFixture {
protected:
  // The popup has a separator, so that item numbers and positions differ, and the label 'angL' has
  // its own code so that its greying can be tested.
  FormTest() {
    Build(R"(grid {
               row { TStaticText 'angL' "Angle:"; TFixedPoint 'angl'; TStaticText 'echo' chars=12 }
               row { TStaticText "Opacity:"; TEditSlider 'opac' row { TFixedPoint; TSlider } }
               row { TStaticText "Edges:"; TPopup 'edge' menu=30000 }
               row { TStaticText "Name:"; TEditText 'name' }
               row { TStaticText "Limit:"; TFixedPoint 'limt' }
               row { TStaticText "Colour:"; TColorPatch 'colr' width=30 height=20 }
             }
             TRadioCluster 'way ' { TRadio 'rght' "Right"; TRadio 'left' "Left" }
             TCheckBox 'twic' "Twice"
             buttons { TButton 'zero' "Zero"; TButton 'ok  ' "Apply"; TButton 'cncl' "Cancel" })",
          R"(menu 30000 "Edges" popup { item "Sharp"; separator; item "Soft" })");
    form.emplace(*dialog);
    form->Number("angl"_code, values.angle, {.range = {-900, 900}, .format = {.decimals = 1}});
    const auto percent = [&] { return (values.opacity * 100 + 128) / 255; };
    // Rounds to the nearest step: 50 gives (2550 + 10) / 20 = 128.
    const auto setPercent = [&](int value) { values.opacity = uint8_t((value * 51 + 10) / 20); };
    // The variable is given along with its conversions, so Cancel can bring back 200 itself and
    // not the 199 that 78 % would yield.
    form->Number("opac"_code, {values.opacity, percent, setPercent}, {.range = {1, 100}});
    form->Choice("edge"_code, values.edge, {FormValues::Edge::kSharp, FormValues::Edge::kSoft});
    form->Text("name"_code, values.name);
    form->NumberOrBlank("limt"_code, values.limit, {.range = {1, 9}});
    // Answers white at once, so no picker opens during the script.
    form->Color("colr"_code, values.color, [](RGB16Color) { return kWhiteColor; });
    // A bool serves as position: Right comes first and is false, Left is true.
    form->Choice("way "_code, values.left);
    form->Check("twic"_code, values.twice);
    form->Label("echo"_code, [&] { return "is " + std::to_string(values.angle); });
    form->Button("zero"_code, [&] { values.angle = 0; });
    form->OnChange([&] { ++changes; });
  }

  // Control-A selects the old text, so that what is typed replaces it.
  static Script& Enter(Script& script, const std::string& label, const std::string& text) {
    return script.Click(label).Press(platform::KeyFor('a'), {.control = true}).Type(text);
  }

  Script& ChangeAll(Script& script) {
    Enter(Enter(Enter(script, "Angle", "-2.5"), "Name", "New"), "Limit", "4");
    script.Click("Opacity").Press(platform::KeyFor('a'), {.control = true}).Type("50");
    return script.Click("Edges").Click("Soft").Click(In("colr"_code)).Click("Left").Click("Twice");
  }

  void Run(Script& script) {
    script.Run([&] { form->Run(); });
  }

  // What ChangeAll leaves behind, in the order of the struct's members. The angle counts tenths,
  // so -2.5 is -25.
  const FormValues changed = {-25, 128, true, FormValues::Edge::kSoft, true, "New", kWhiteColor, 4};
  FormValues values;
  int changes = 0;
  // Declared last, so it goes before the variables it refers to. Being optional, it can be built
  // after the dialog and done away with in mid-run.
  std::optional<Form> form;
};

TEST_F(FormTest, OkKeepsWhatWasEntered) {
  Script script;
  Run(ChangeAll(script).ExpectText("is -25").Click("Apply"));
  EXPECT_EQ(values, changed);
  // Soft is the second choice but the third item, after the separator.
  EXPECT_EQ(Item<TPopup>("edge"_code).GetCurrentItem(), 3);
}

// The comparison inside the script runs while the dialog is still open, so it proves that the
// variables do not wait for Apply.
TEST_F(FormTest, VariablesFollowAtOnceAndCancelPutsThemBackExactly) {
  Script script;
  ChangeAll(script).Do([&] { EXPECT_EQ(values, changed); }).Click("Cancel");
  script.Run([&] { EXPECT_EQ(FailureCodeOf([&] { form->Run(); }), kErrSilent); });
  EXPECT_EQ(values, FormValues());
}

// The angle is held to the range and becomes 900, and the unknown edge becomes the first choice.
// The opacity stays 200, because its 78 % equals what the variable itself answers. None of this
// counts as a change by the user.
TEST_F(FormTest, OkChangesOnlyWhatTheFieldsCannotShow) {
  values.angle = 5000;
  values.edge = FormValues::Edge(99);
  Run(Script().Click("Angle").Click("Name").Click("Apply"));
  EXPECT_EQ(values, FormValues{.angle = 900}) << "78 % of 255 would be 199";
  EXPECT_EQ(changes, 0);
}

TEST_F(FormTest, ResetAlsoClearsAnEntryThatIsNotValid) {
  form->AllowReset();
  Script script;
  // The count starts again after the entries, so the 1 expected below belongs to the reset alone,
  // however many fields it puts back.
  Enter(ChangeAll(script), "Limit", "x").Do([&] { changes = 0; });
  script.KeyDown(Key::kAlt).ExpectText("Reset").Click(In(kCancelItem), {.alt = true}).KeyUp(Key::kAlt);
  Run(script.ExpectText("is 150").Click("Apply"));
  EXPECT_EQ(values, FormValues());
  EXPECT_EQ(changes, 1);
}

// "02.0" is taken as 20 but not rewritten in the field's own format, since the variable equals
// what was last noted. Zero makes it differ, and then the text is replaced.
TEST_F(FormTest, FieldsFollowActionsButAnEntryStaysAsItIsTyped) {
  auto& angle = Item<TFixedPoint>("angl"_code);
  Script script;
  Enter(script, "Angle", "02.0").Do([&] { EXPECT_EQ(angle.GetText(), "02.0"); });
  Run(script.Click("Zero").Do([&] { EXPECT_EQ(angle.GetText(), "0"); }).Click("Apply"));
}

TEST_F(FormTest, ConditionsGreyLabelsAndSubviews) {
  form->Item("angl"_code).EnabledIf([&] { return values.twice; });
  form->Item("way "_code).EnabledIf([&] { return values.twice; });
  // This button has a condition of its own besides the cluster's, and both must hold: after Zero
  // it is greyed while Right stays usable.
  form->Item("left"_code).EnabledIf([&] { return values.angle != 0; });
  form->Item("name"_code).ShownIf([&] { return !values.twice; });
  const auto expectUsable = [&](std::vector<bool> expected) {
    // Answers a function for the script to call later, so the views are looked at when that step
    // is reached.
    return [=, this] {
      std::vector<bool> usable;
      for (const FourCharCode item : {"angL"_code, "angl"_code, "rght"_code, "left"_code, "name"_code}) {
        usable.push_back(Item<TView>(item).IsEnabled() && Item<TView>(item).IsShown());
      }
      EXPECT_EQ(usable, expected);
    };
  };
  Script script;
  script.Do(expectUsable({0, 0, 0, 0, 1})).Click("Twice").Do(expectUsable({1, 1, 1, 1, 0}));
  Run(script.Click("Zero").Do(expectUsable({1, 1, 1, 0, 0})).Click("Apply"));
}

TEST_F(FormTest, StaysOpenUntilTheValuesAreAccepted) {
  form->AcceptIf([&] { return values.twice; });
  // The first Apply is refused. Had it closed the dialog, Twice could not be clicked after it.
  Run(Script().Click("Apply").Click("Twice").Click("Apply"));
  EXPECT_TRUE(values.twice);
}

// The variable is set before the action runs, so `twice` is true. The later click on Left changes
// nothing, because the form that would have passed it on is gone.
TEST_F(FormTest, AnActionMayDoAwayWithItsForm) {
  form->Item("twic"_code).On(kEventCheckBoxHit, [&] { form.reset(); });
  Pose(Script().Click("Twice").Click("Left").Click("Apply"));
  EXPECT_EQ(values, FormValues{.twice = true});
}

}  // namespace
