#include "graphics/colors/color_picker.h"

#include <gmock/gmock.h>

#include "platform/host.h"
#include "platform/testing/script.h"

namespace {

using platform::Key;

TEST(ColorPicker, AnswersWhatTheUserEntersOrNothing) {
  const platform::Host host;
  std::optional<RGB16Color> chosen;
  const auto choose = [&] { chosen = ChooseSystemColor(ToRGB16Color(0x123456)); };

  platform::Script().Click("HTML").Press(Key::kEnd).Press(Key::kBackspace).Type("f").Click("OK").Run(choose);
  EXPECT_EQ(chosen, ToRGB16Color(0x12345F));

  platform::Script().ExpectText("Pick Screen Colour").Click("Cancel").Run(choose);
  EXPECT_EQ(chosen, std::nullopt);

  platform::Script().Press(Key::kReturn).Run(choose);
  EXPECT_EQ(chosen, ToRGB16Color(0x123456));

  platform::Script().Press(Key::kEscape).Run(choose);
  EXPECT_EQ(chosen, std::nullopt);
}

}  // namespace
