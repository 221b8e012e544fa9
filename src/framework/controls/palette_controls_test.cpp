// Controls in a window that is not posed, beside a document.

#include <gmock/gmock.h>

#include "framework/controls/edit_slider.h"
#include "framework/controls/number_field.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/application_fixture.h"
#include "framework/testing/probe_document.h"
#include "resource_compiler/testing/test_resources.h"

namespace {

using platform::Script;
using testing::Contains;

class PaletteControls : public ApplicationFixture {
protected:
  // The range and the value go to the field alone, before the window is shown. Nothing here sets
  // the slider, so what it has later it took from the field.
  PaletteControls() {
    field.SetRange(10, 90);
    field.SetValue(50);
    palette->SetLocation({40, 500});
    palette->Show();
  }

  // Members are built in the order they stand in: view 30000 must exist before the palette is
  // created from it, and the field and its spot are reached through the palette.
  TestResources resources{R"(view 30000 TFloatWindow "Options" {
                               TEditSlider 'size' row { TSlider width=100; TFixedPoint 'numb' chars=3 }
                             })"};
  ViewLog log;
  TProbeDocument document{"photo", log, {40, 10}};
  std::unique_ptr<TWindow> palette = CreateWindowFromResource(30000);
  TFixedPoint& field = palette->RequireSubView<TFixedPoint>("numb"_code);
  platform::Spot inField{palette->PlatformWindow(), field.LocalToWindowPoint({5, 5})};
};

TEST_F(PaletteControls, AnEditSliderTakesItsFieldsRangeWhenTheWindowIsShown) {
  auto& slider = palette->RequireSubView<TEditSlider>("size"_code);
  EXPECT_EQ(slider.GetValue(), 50);
  // The start of the track must give 10, the lower end of the field's range.
  slider.SetSliderPosition(0);
  EXPECT_EQ(field.GetText(), "10");
}

TEST_F(PaletteControls, AFieldHasTheKeysUntilTheDocumentIsClicked) {
  Script script;
  // The double click selects the old 50, so the 25 replaces it.
  script.DoubleClick(inField).Type("25").Do([&] {
    EXPECT_THAT(log, testing::Not(Contains("photo key event 38")));
    EXPECT_TRUE(IsCommandEnabled(kCmdClose)) << "the menus stay the document's";
  });
  // Had the field kept the keys, the 7 would turn up in its text.
  Play(script.Click(document.At({5, 5})).Type("7"));
  EXPECT_EQ(field.GetText(), "25");
  EXPECT_THAT(log, Contains("photo key event 38"));
}

}  // namespace
