/*
 * Clicks on a dial and reads the linked field, then sets the field and reads the dial. The later
 * checks leave the dialog behind and call the dial's setters directly. A second test clicks a
 * picture in a radio cluster and expects its button to be on.
 */
#include "framework/controls/angle_picker.h"

#include "framework/controls/cluster.h"
#include "framework/controls/number_field.h"
#include "framework/testing/dialog_fixture.h"

namespace {

using AnglePickerTest = DialogFixture;

TEST_F(AnglePickerTest, TheDialAndItsFieldFollowEachOther) {
  Build(
      "TAnglePicker 'dial' width=100 height=100 align=start; TFixedPoint 'angl' chars=4; buttons { TButton "
      "'ok  ' \"OK\" }");
  NewAngleLink(*dialog, "dial"_code, "angl"_code, AngleKind::kDirection);
  auto& field = Item<TFixedPoint>("angl"_code);
  auto& dial = Item<TAnglePicker>("dial"_code);

  // Points are {v, h} on a dial of 100 by 100. {18, 75} lies 32 above the centre and 25 to its
  // right, which is 52 degrees; Shift makes that 45. One step to the left it is 53, just enough
  // for 60.
  const struct {
    LongPoint point;
    bool shift;
    int angle;
  } cases[] = {{{5, 50}, false, 90},
               {{50, 5}, false, 180},
               {{18, 75}, false, 52},
               {{18, 75}, true, 45},
               {{18, 74}, true, 60}};
  platform::Script script;
  for (const auto& c : cases) {
    script.Click(In("dial"_code, c.point), {.shift = c.shift}).Do([&] {
      EXPECT_EQ(field.GetValue(), c.angle);
    });
  }
  Pose(script.Click("OK"));

  field.SetValue(270);
  EXPECT_EQ(dial.GetAngle(), -90);
  dial.SetHalfTurn(true);
  // The range is still -180 to 180, so 135 is stored as it is and GetAngle does the folding.
  dial.SetAngle(135);
  EXPECT_EQ(dial.GetAngle(), -45);
  dial.SetRange(10, 10);
  EXPECT_EQ(dial.GetAngle(), 10);
}

TEST_F(AnglePickerTest, APictureChoosesItsRadioButton) {
  Build(
      R"(TPictRadioCluster 'size' { TRadio "None"; TRadio "Some"; TBinaryPicture 'pic1' picture=kPictureSmallThumbnail }
           buttons { TButton 'ok  ' "OK" })");
  Pose(platform::Script().Click(In("pic1"_code)).Click("OK"));
  EXPECT_EQ(Item<TRadioCluster>("size"_code).GetSelectedRadio(), 2);
}

}  // namespace
