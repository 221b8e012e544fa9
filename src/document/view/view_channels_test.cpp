/*
 * Checks which channels a view edits and shows, and how that follows changes to its document. The
 * first test feeds states straight to NormalizeChannelState; the others work on a photo in a
 * window, change its document or view, and then read back the state or the painted pixels. Channel
 * masks have one bit per slot, so in these RGB documents 0b111 is the composite and 0b1000 the
 * first slot after it. The last tests cover the active view and a second view in a palette.
 */
#include <gtest/gtest.h>

#include "codes/document/view.h"
#include "document/testing/shown_photo.h"
#include "document/testing/test_documents.h"
#include "document/view/stand_in.h"
#include "document/view/view_colors.h"
#include "document/view/view_hooks.h"
#include "document/view/view_menu_state.h"
#include "framework/testing/application_fixture.h"
#include "pixels/testing/test_pixels.h"
#include "platform/image.h"
#include "testing/printers.h"

namespace {

TEST(ChannelStateTest, IsNormalized) {
  const ChannelChoice plain = {.present = 0b11111, .composite = 0b111};
  const ChannelChoice quick = {.present = 0b11111, .composite = 0b111, .quickMask = 4};
  // A state is a target mask, a shown mask and, optionally, a slot kept apart from both. Absent
  // channels drop out; in {0b1, 0b1000, 3} the shown mask loses slot 3, is left empty and takes
  // over the target. If both end up empty the composite steps in, or the quick mask over the
  // composite. The extra slot goes if it is absent, as 7 is, or is the quick mask itself.
  const struct {
    ChannelChoice choice;
    ChannelState given;
    ChannelState normal;
  } cases[] = {
      {plain, {0b100000, 0b100000}, {0b111, 0b111}}, {quick, {0b100000, 0}, {0b10000, 0b10111}},
      {plain, {0, 0b010}, {0b010, 0b010}},           {plain, {0b1, 0b1000, 3}, {0b1, 0b1, 3}},
      {plain, {0b1000, 0b1000, 3}, {0b111, 0b111}},  {plain, {0b1, 0b1, 7}, {0b1, 0b1}},
      {quick, {0b1, 0b10001, 4}, {0b1, 0b10001}},
  };
  for (int number = 0; const auto& [choice, given, normal] : cases) {
    EXPECT_EQ(NormalizeChannelState(given, choice), normal) << "case " << number++;
  }
}

class ViewChannelsTest : public ApplicationFixture {
protected:
  PixelBufferRef NewChannel(uint8_t value) const {
    return NewConstantPixelBuffer(document.GetBounds(), 8, value);
  }
  // Puts a noise layer on top and makes it the target. The displays are refreshed after both
  // changes.
  LayerRef AddLayer() {
    TImageData& image = *document.ImageData();
    const int index = static_cast<int>(image.Layers().size());
    image.AddLayer(index, NewNoiseLayer(image, 5));
    image.SetTargetLayer(index);
    document.RefreshLayerDisplays();
    return image.GetTargetLayerRef();
  }
  static platform::Pixel CornerOf(TImageView& view) {
    // Paints what is still pending; otherwise the window's old pixels would be read.
    view.UpdateNow();
    return view.GetWindow()->PlatformWindow().Content().At(view.ImageRectOnDevice().TopLeft());
  }

  ShownPhoto photo{{20, 30}};
  // These refer into photo, so they have to be declared after it.
  TImageDocument& document = photo.document;
  TImageView& view = photo.view;
};

TEST_F(ViewChannelsTest, TheViewKeepsToItsChannelsWhenTheyMove) {
  document.InsertChannel(3, NewChannel(0x30), {});
  document.InsertChannel(4, NewChannel(0x40), {});
  view.SetChannelState({0b10000, 0b10000, 3});
  // Inserting at 3 pushes the target from slot 4 to 5 and the extra slot from 3 to 4. Moving 5 to
  // 3 then puts the target at 3 and the extra slot, first at 4, at 5. Its removal leaves the
  // target alone, still the channel of 0x40.
  document.InsertChannel(3, NewChannel(0x50), {});
  EXPECT_EQ(view.GetChannelState(), ChannelState({0b100000, 0b100000, 4}));
  document.MoveChannel(5, 3);
  EXPECT_EQ(view.GetChannelState(), ChannelState({0b1000, 0b1000, 5}));
  document.RemoveChannel(5);
  EXPECT_EQ(view.GetChannelState(), ChannelState({0b1000, 0b1000}));
  EXPECT_EQ(CornerOf(view), 0xFF404040u);
  document.RemoveChannel(3);
  EXPECT_TRUE(view.TargetsComposite() && photo.IsOnScreen());
}

TEST_F(ViewChannelsTest, TheQuickMaskTakesTheTargetAndTheGreysAndGivesThemBack) {
  const ColorSpec red = ColorSpec::FromRGB8(255, 0, 0);
  PaintColors().SetPaintColor(PaintColor::kForeground, red);
  view.SetTarget(0b011);
  document.AddQuickMask(NewChannel(0), {}, {});
  // The quick mask lands in slot 3, so it becomes the target and joins the three colours on show.
  EXPECT_EQ(view.GetChannelState(), ChannelState({0b1000, 0b1111}));
  EXPECT_NE(GetPaintColor(PaintColor::kForeground), red);
  EXPECT_FALSE(photo.IsOnScreen());
  document.RemoveQuickMask();
  EXPECT_EQ(view.GetChannelState(), ChannelState({0b011, 0b111}));
  EXPECT_EQ(ForegroundValue(view, 0), 255);
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_F(ViewChannelsTest, ALayerMaskIsEditedAndShownWhileItsLayerIsTheTarget) {
  const LayerRef layer = AddLayer();
  layer->mask = NewChannel(0x60);
  view.SetChannelState(0b1000, 0b1000);
  EXPECT_EQ(CornerOf(view), 0xFF606060u);

  const struct {
    ChannelMask target;
    // A layer mask can be edited while hidden, as the last case shows, but colour channels can't.
    // That case also leaves the mask as the target for the menu check below.
    ChannelMask shown;
    std::optional<FailureCode> refusal;
  } cases[] = {{0b001, 0b110, kErrTargetChannelHidden},
               {0b011, 0b1000, kErrTargetChannelsHidden},
               {0b1000, 0b111, {}}};
  for (const auto& [target, shown, refusal] : cases) {
    view.SetChannelState(target, shown);
    EXPECT_EQ(WhyTargetCannotBeEdited(view), refusal);
  }
  EXPECT_TRUE(MenuStateOf(view).targetsExtraChannels && MenuStateOf(view).targetHasMask);

  // The new layer has no mask, so the target falls back to its colours.
  AddLayer()->visible = false;
  EXPECT_TRUE(MenuStateOf(view).targetsLayerColors);
  EXPECT_EQ(WhyTargetCannotBeEdited(view), kErrTargetLayerHidden);
}

TEST_F(ViewChannelsTest, ListenersHearOnceOfEachActiveView) {
  std::vector<TImageView*> heard;
  const Connection listening =
      GetImageViewSignals().activeViewChanged.Connect([&] { heard.push_back(ActiveImageView()); });
  auto other = std::make_unique<ShownPhoto>(LongPoint{9, 9});
  // Comparing the whole list proves that opening the second photo was announced just once.
  EXPECT_EQ(heard, std::vector{&other->view});
  other.reset();
  Settle();
  EXPECT_EQ(heard.back(), &view);
}

class TWhiteStandIn : public TImageStandIn {
public:
  using TImageStandIn::TImageStandIn;

  std::vector<ImagePart> PartsFor(const LongRect& imageRect, int) override {
    // Fills a clone, so the document keeps its own pixels. The part is at full size, and a
    // reduction of 1 divides any other.
    const ImageDataRef image = View()->Document().ImageData()->Clone();
    for (int slot = 0; slot < 3; ++slot) image->GetChannelRef(slot)->Fill(255);
    return {{image, 1, imageRect}};
  }
};

TEST_F(ViewChannelsTest, AViewWithoutAnImageWindowFollowsItsDocumentAndItsOwnStandIn) {
  TWindow palette({.kind = platform::WindowKind::kPalette}, {100, 100}, nullptr);
  TImageView& proxy = palette.AddSubView(std::make_unique<TImageView>(document, ViewRole::kPreview));
  palette.Show();
  Settle();
  EXPECT_EQ(ActiveImageView(), &view);
  {
    // Lives for this block only; its end brings the document back into the proxy.
    const TWhiteStandIn standIn(proxy);
    proxy.SetMagnification(2, WindowSizing::kKeep);
    EXPECT_EQ(CornerOf(proxy), platform::kWhitePixel);
    EXPECT_TRUE(photo.IsOnScreen());
  }
  photo.Replace({40, 10}, 3);
  // Twice the new size of 10 by 40 would be 20 by 80; points name the height first, so {40, 10}
  // gives {80, 20}. Place {3, 5} then falls on image pixel {1, 2}, and row 80 is just past the
  // bottom.
  EXPECT_EQ(proxy.Size(), LongPoint({80, 20}));
  EXPECT_EQ(CornerOf(proxy), CornerOf(view));
  EXPECT_EQ(SampleColor(proxy, {3, 5})->color, SampleColor(view, {1, 2})->color);
  EXPECT_FALSE(SampleColor(proxy, {80, 0}));
}

}  // namespace
