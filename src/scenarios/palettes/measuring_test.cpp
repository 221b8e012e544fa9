// Rulers, the Info palette and the status line, as the user goes about them.

#include <map>

#include "app/testing/editor_fixture.h"
#include "codes/document/info.h"
#include "codes/tools/base.h"
#include "document/image/paint_colors.h"
#include "document/info/info_panel.h"
#include "document/view/image_scroller.h"
#include "document/view/image_window.h"
#include "document/view/rulers.h"
#include "foundation/streams/byte_writer.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_manager.h"
#include "platform/frame.h"
#include "testing/printers.h"
#include "tools/base/tool_box.h"

namespace {

// The helpers work on the active photo, so a test opens one first. Points are given as {down,
// right}. The letters handed to OpenPhoto are squares of colour, and the number after them is the
// side of a square in pixels: {"rg", "by"} with 100 makes 200 x 200 pixels.
class MeasuringTest : public EditorFixture {
protected:
  using Figures = std::map<std::string, std::string>;

  static TImageWindow& PhotoWindow() { return ActiveImageView()->ImageWindow(); }
  static void ShowInfo() { Play(Script().ChooseMenu({"View", "Palettes", "Show Info"})); }
  static void ShowRulers() { Play(Script().ChooseMenu({"View", "Show Rulers"})); }

  // Flattens the blocks into one map, where a label that came twice would keep its last value.
  // Figures that are not named go unchecked. One that should be blank is named with an empty
  // value, and then its label must still be on the panel.
  static void ExpectInfo(const Figures& figures) {
    Figures shown;
    for (const InfoBlock& block : ShownInfoPanel()->Display()) {
      for (const InfoLine& line : block.lines) shown[line.label] = line.value;
    }
    EXPECT_THAT(shown, testing::IsSupersetOf(figures));
  }
};

TEST_F(MeasuringTest, TheZeroPointIsDraggedUndoneAndPutBack) {
  OpenPhoto({"rg", "by"}, 100);
  const LongPoint bare = PhotoWindow().Size();
  ShowRulers();
  EXPECT_EQ(PhotoWindow().Size().v, bare.v + kRulerThickness);
  ShowInfo();

  const LongPoint& origin = Photo().Properties().rulerOrigin;
  const platform::Spot corner = platform::Named("Zero point of the rulers");
  Play(Script().Drag(corner, InPhoto({40, 72})).MoveTo(InPhoto({4, 144})));
  EXPECT_EQ(origin, (LongPoint{40, 72}));
  const TRulerControl& top = PhotoWindow().Ruler(Orientation::kHorizontal);
  // The mark lies 144 - 72 = 72 from the zero point, as the photo is shown at one screen pixel for
  // each of its own.
  EXPECT_EQ(top.MouseMark().value_or(0) - top.OriginPosition(), 72);
  SetRulerUnits(RulerUnit::kInches);
  // At 72 pixels to the inch, 144 - 72 = 72 pixels are 1 inch to the right, and 4 - 40 = -36 are
  // half an inch above the zero point.
  ExpectInfo({{"From the left", "1.000 inches"}, {"From the top", "-0.500 inches"}});

  Play(Script().Press(platform::KeyFor('Z'), kControl));
  EXPECT_EQ(origin, LongPoint{});
  Play(Script().Drag(corner, InPhoto({10, 10})).DoubleClick(corner));
  EXPECT_EQ(origin, LongPoint{});
  EXPECT_FALSE(Photo().NeedsSaving());

  End();
  OpenPhoto({"r"});
  EXPECT_TRUE(PhotoWindow().AreRulersShown());
}

TEST_F(MeasuringTest, InfoTellsThePixelUnderThePointerAtEveryMagnification) {
  OpenPhoto({"kk", "kr"}, 120);
  ShowInfo();
  SetRulerUnits(RulerUnit::kPixels);
  // Negative values reduce. 132 and 138 are both divisible by 6, 3 and 2, so at those sizes the
  // point still stands for a whole screen pixel, such as 132 / 6 = 22 and 138 / 6 = 23.
  for (const int magnification : {-6, -3, -2, 1, 2, 5, 16}) {
    SCOPED_TRACE(magnification);
    TImageView& view = *ActiveImageView();
    view.SetMagnification(magnification, WindowSizing::kKeep);
    view.ScrollToCentre(view.GetZoom().ImageToViewPoint({132, 138}));
    Play(Script().MoveTo(InPhoto({132, 138})));
    ExpectInfo(
        {{"From the left", "138 pixels"}, {"From the top", "132 pixels"}, {"Red", "255"}, {"Blue", "0"}});
  }
  Play(Script().MoveTo(platform::Named("Unit")));
  ExpectInfo({{"From the left", ""}, {"Red", ""}});
}

TEST_F(MeasuringTest, InfoTellsWhatAFilterWouldMakeOfThePixel) {
  OpenPhoto({"rr"}, 60);
  ShowInfo();
  Play(Script()
           .ChooseMenu({"Quality", "Hue and Saturation"})
           .Type("120")
           .MoveTo(InPhoto({30, 30}))
           .Do([] {
             // Checked while the dialog is open, since the value after the stroke exists just
             // then. A turn of 120 degrees takes red (255, 0, 0) to green (0, 255, 0).
             ExpectInfo({{"Red", "255 / 0"}, {"Green", "0 / 255"}});
           })
           .Click("Cancel")
           .MoveTo(InPhoto({30, 32})));
  ExpectInfo({{"Red", "255"}});
}

TEST_F(MeasuringTest, ThePaletteComesAndGoesWhileAFilterIsTried) {
  OpenPhoto({"rg"}, 60);
  const TPalettePanel& info = *Palettes().FindPanelById("info"_code);
  Script script;
  script.ChooseMenu({"Quality", "Brightness and Contrast"}).ChooseMenu({"View", "Palettes", "Show Info"});
  script.Do([&] { EXPECT_TRUE(info.IsPanelShown()); }).ChooseMenu({"View", "Palettes", "Hide Info"});
  Play(script.Do([&] { EXPECT_FALSE(info.IsPanelShown()); }).Click("Cancel"));
}

TEST_F(MeasuringTest, InfoTellsTheColourThatAClickWouldTake) {
  OpenPhoto({"rr"}, 60);
  ShowInfo();
  Application().DispatchMenuCommand(kCmdShowAllTools);
  PaintColors().SetPaintColor(PaintColor::kForeground, ColorSpec::FromRGB8(10, 20, 30));
  Play(Script()
           .MoveTo(platform::Named("Paint Colour"))
           .Do([] {
             ExpectInfo({{"Red", "10"}, {"Green", "20"}, {"Blue", "30"}, {"From the left", ""}});
           })
           .ChooseMenu({"Tools", "Choose Colours"})
           .MoveTo(platform::Named("Colour 16"))
           .Do([] {
             ExpectInfo({{"Red", "0"}, {"Blue", "0"}});
           })
           .Click("Cancel")
           .MoveTo(platform::Named("Full Screen")));
  ExpectInfo({{"Red", ""}});
}

TEST_F(MeasuringTest, PalettesStoreTheirSettingsBeforeTheirPlace) {
  OpenPhoto({"r"});
  const std::map<FourCharCode, std::vector<uint8_t>> starts = {
      {"info"_code, {1, 1, 0, 0xFF, 0xFF, 0, 1}},  // what is shown, and how the colours are told
      {"shrt"_code, {0, 1, 0, 9}},                 // columns and buttons
      {"scra"_code, {0, 0, 3}}};                   // not locked, and the number of channels
  for (const auto& [code, start] : starts) {
    std::vector<uint8_t> stored;
    TByteWriter writer(stored);
    GetFeatures().SectionWithCode(code).Write(writer);
    // Just the first bytes are compared; whatever the section writes after them is cut off. A
    // section that wrote too little would be filled up with zeros here.
    stored.resize(start.size());
    EXPECT_EQ(stored, start);
  }
}

TEST_F(MeasuringTest, RulersFollowTheTopBarsMagnificationAndTheScroller) {
  OpenPhoto({"rg", "by"}, 100);
  SetRulerUnits(RulerUnit::kPixels);
  ShowRulers();
  Play(Script().Click("Magnification").Click("800 %"));
  EXPECT_EQ(ActiveImageView()->Magnification(), 8);
  PhotoWindow().Scroller().ScrollBy({37, 0});
  Play(Script().MoveTo(InPhoto({105, 100})));
  const TRulerControl& left = PhotoWindow().Ruler(Orientation::kVertical);
  EXPECT_EQ(left.Scale().spacing, 8);
  // Both positions are in screen pixels, eight to a photo pixel. A difference from 840 to 847
  // gives 105, so it does not matter where in the pixel the pointer stands.
  EXPECT_EQ(int(left.MouseMark().value_or(0) - left.OriginPosition()) / 8, 105);
}

TEST_F(MeasuringTest, InfoMeasuresDrags) {
  OpenPhoto({"rg", "by"}, 100);
  ShowInfo();
  SetRulerUnits(RulerUnit::kPixels);
  const auto expectDuring = [](LongPoint from, LongPoint to, const Figures& figures) {
    Play(Script().MouseDown(InPhoto(from)).MoveTo(InPhoto(to)).Do([&] { ExpectInfo(figures); }).MouseUp());
  };
  Tools().SetCurrentTool(ToolId::kMarquee);
  expectDuring({20, 10}, {80, 110}, {{"Left edge", "10 pixels"}, {"Top edge", "20 pixels"}});
  // The width comes from the selection itself, so the test need not settle whether the pixel at
  // the drag's end is counted.
  const LongRect selected = Photo().Selection().GetClippedSelection().rect;
  ExpectInfo({{"Width", std::to_string(selected.Width()) + " pixels"}});

  Tools().SetCurrentTool(ToolId::kMove);
  // The drag goes 30 up and 40 right, so the distance is the root of 900 + 1600, which is 50, and
  // the angle is atan(30 / 40) = 36.9 degrees, positive upwards.
  expectDuring({70, 30}, {40, 70},
               {{"Moved down", "-30 pixels"}, {"Angle", "36.9°"}, {"Distance", "50.00 pixels"}});
}

TEST_F(MeasuringTest, InfoTellsWhatAFrameForTrimmingLeavesAndHowItIsTurned) {
  OpenPhoto({"rg", "by"}, 100);
  ShowInfo();
  SetRulerUnits(RulerUnit::kPixels);
  Play(Script()
           .ChooseMenu({"Size", "Trim"})
           .Drag(InPhoto({50, 50}), InPhoto({149, 149}))
           .MoveTo(InPhoto({100, 100})));
  ExpectInfo({{"Width", "100 pixels"}, {"Angle", "0.0°"}});
  // Clockwise, as far as it goes.
  Play(Script().Drag(InPhoto({149, 149}), InPhoto({170, 90}), kAlt).MoveTo(InPhoto({100, 100})));
  // Seen from the middle of the frame, the corner moves about 53 degrees, but the turn stops at
  // 45. Clockwise is negative, and the turn leaves the width alone.
  ExpectInfo({{"Width", "100 pixels"}, {"Angle", "-45.0°"}});
}

TEST_F(MeasuringTest, InfoOptionsWorkAtOnceAndCancelTakesThemBack) {
  OpenPhoto({"r"});
  ShowInfo();
  const auto blocks = [] { return ShownInfoPanel()->Display().size(); };
  // Unticking one block takes it off the panel at once. The box of the block that remains is then
  // greyed, so the panel cannot be emptied.
  Play(Script()
           .Do([] { Application().DispatchMenuCommand(kCmdInfoOptions); })
           .Click("Show places and sizes in:")
           .Do([&] { EXPECT_EQ(blocks(), 1u); })
           .ExpectGreyed({"Show the colour:"})
           .Click("Cancel"));
  EXPECT_EQ(blocks(), 2u);
}

TEST_F(MeasuringTest, TheStatusLineSaysThatItsFigureLeavesOutTheLayers) {
  OpenPhoto({"rg"}, 144);
  // Two squares of 144 with three bytes a pixel are 288 * 144 * 3 = 124416 bytes, or 121.5 KB,
  // rounded to 122. The copy adds a layer, but the figure stays that of the merged photo.
  Play(Script().ChooseMenu({"Edit", "Duplicate"}).ExpectText("122 KB with its layers merged"));
}

TEST_F(MeasuringTest, TheStatusLineTellsMoreOnAClickAndKeepsTheChosenFigure) {
  OpenPhoto({"rg"}, 144);
  SetRulerUnits(RulerUnit::kInches);
  const LongPoint figure = platform::Frame::Current()->Bounds().BottomRight() - LongPoint{12, 40};
  Play(Script()
           .ExpectText("122 KB in memory")
           .Click(figure)
           .ExpectText("Width: 288 pixels (4 inches)")
           .ExpectText("Channels: 3 (RGB colour)")
           .Click("Show Efficiency")
           .ExpectText("Efficiency 100 %"));
  End();
  OpenPhoto({"r"});
  Play(Script().ExpectText("Efficiency 100 %"));
}

}  // namespace
