/*
 * Tests flips and turns of whole documents: where the pixels go, what fills the empty corners, the
 * resulting sizes, Undo and Redo, cancelling and refusal. Channels are filled with noise that
 * depends on a seed, so a channel that is misplaced, mixed up or left unturned does not match.
 * Expected pixels are computed by mapping each new place back to the old one.
 */
#include "commands/canvas/rotate_canvas.h"

#include <gtest/gtest.h>

#include "codes/commands/canvas.h"
#include "codes/pixels.h"
#include "core/scope_guard.h"
#include "document/image/image_document.h"
#include "document/testing/test_documents.h"
#include "foundation/progress/abort.h"
#include "foundation/services.h"
#include "pixels/testing/test_pixels.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"

namespace {

// 300 high and 400 wide: with unequal sides, a result that fails to exchange them is noticed.
constexpr LongRect kBounds{0, 0, 300, 400};

class RotateCanvas : public testing::Test {
protected:
  // Each channel is Noise(slot).
  void MakeImage(ImageMode mode, int channelCount) {
    document.SetFormat(kBounds.Size(), {mode, 8, channelCount}, kErrGeneral);
    document.AllocateChannels();
    for (int slot = 0; slot < channelCount; ++slot) Paint(*document.GetChannelRef(slot), Noise(slot));
  }

  TImageDocument document;
};

TEST_F(RotateCanvas, TurnsEveryChannelOfEveryLayer) {
  MakeImage(ImageMode::kGreyscale, 2);
  const auto background = MakeCounted<TLayer>();
  // Shares the document's own channel 0, so this layer shows Noise(0), while channel 1 belongs to
  // no layer.
  background->channels[0] = document.GetChannelRef(0);
  const auto top = MakeCounted<TLayer>();
  top->channels[0] = NewBufferOf(kBounds, Noise(2));
  top->channels[kTransparencySlot] = NewBufferOf(kBounds, Noise(3));
  top->mask = NewBufferOf(kBounds, Noise(4));
  document.ImageData()->AddLayer(0, background);
  document.ImageData()->AddLayer(1, top);

  // Fetches the buffers anew at each call, because a turn replaces the image data. Their order
  // matches the seeds 0 to 4 used above.
  const auto channels = [&] {
    const TImageData& image = *document.ImageData();
    const LayerRef upper = image.GetLayerRef(1);
    return std::vector{image.GetLayerChannelRef(0, 0), image.GetAlphaChannels()[1], upper->channels[0],
                       upper->channels[kTransparencySlot], upper->mask};
  };
  NewRotateCommand(document, kRightAngle)->DoIt();
  EXPECT_EQ(document.GetBounds(), (LongRect{0, 0, 400, 300}));
  for (int seed = 0; const PixelBufferRef& channel : channels()) {
    // A clockwise quarter turn: the new top left pixel comes from (299, 0), the old bottom left.
    EXPECT_TRUE(Shows(*channel, [&](LongPoint at) { return Noise(seed)({299 - at.h, at.v}); })) << seed;
    ++seed;
  }

  // Ten degrees, so that the pixel at the top left lies outside the turned image and shows the
  // fill.
  NewRotateCommand(document, 1000)->DoIt();
  std::vector<int> corner;
  for (const PixelBufferRef& channel : channels()) corner.push_back(channel->GetPixel({0, 0}));
  corner.erase(corner.begin() + 2);  // a colour that does not show
  // In order: the background's colour, the channel outside the layers, then the upper layer's
  // transparency and its mask.
  EXPECT_EQ(corner, (std::vector{255, 0, 0, 255})) << "white paper, nothing selected, no upper layer";
}

TEST_F(RotateCanvas, TurnsWhatItsSubCommandsHaveAdded) {
  struct TAddChannel : TImageCommand {
    using TImageCommand::TImageCommand;
    void Do() override {
      ImageDataRef wider = NewNoiseDocument(kBounds.Size(), 0, {ImageMode::kGreyscale, 8, 2})->ImageData();
      Document().ExchangeImageData(wider);
    }
  };
  MakeImage(ImageMode::kGreyscale, 1);
  const auto command = NewRotateCommand(document, kRightAngle);
  // The sub-command runs before the turn and puts in an image with two channels. Channel 1 can be
  // found turned only if the command looks at the image when it runs and not when it is made.
  command->ChainCommand(std::make_unique<TAddChannel>(1, document));
  command->DoIt();
  EXPECT_TRUE(Shows(*document.GetChannelRef(1), [](LongPoint at) { return Noise(1)({299 - at.h, at.v}); }));
}

TEST_F(RotateCanvas, UndoBringsBackTheVeryImageAndItsStoredPlaces) {
  MakeImage(ImageMode::kRGB, 3);
  const ImageDataRef before = document.ImageData();
  // One and a half turns, which ends up as a flip along both axes but must still carry the number
  // of a rotation.
  const auto command = NewRotateCommand(document, 54000);
  EXPECT_EQ(command->Number(), kCmdRotate);
  command->DoIt();
  const ImageDataRef after = document.ImageData();
  EXPECT_TRUE(Shows(*document.GetChannelRef(2), [](LongPoint at) {
    return Noise(2)(LongPoint{299, 399} - at);
  }));
  EXPECT_TRUE(document.Properties().geometryChanged);

  command->UndoIt();
  // Compares references and not pixels: Undo has to put back the same object, and Redo below the
  // one already built.
  EXPECT_EQ(document.ImageData(), before);
  EXPECT_FALSE(document.Properties().geometryChanged);
  command->RedoIt();
  EXPECT_EQ(document.ImageData(), after);
  EXPECT_TRUE(document.Properties().geometryChanged);
}

TEST_F(RotateCanvas, InventsNoIndexes) {
  MakeImage(ImageMode::kIndexed, 1);
  // Columns alternate between 0 and 200, so almost any blending of neighbours gives a value in
  // between.
  Paint(*document.GetChannelRef(0), [](LongPoint at) -> uint8_t { return at.h % 2 * 200; });
  NewRotateCommand(document, 300)->DoIt();
  const PixelBufferRef turned = document.GetChannelRef(0);
  // A pixel that is not 200 is expected to be 0, so a value such as 100 fails.
  EXPECT_TRUE(Shows(*turned, [&](LongPoint at) -> uint8_t { return turned->GetPixel(at) == 200 ? 200 : 0; }));
}

TEST_F(RotateCanvas, TurnsTheSmallestAndTheThinnestImage) {
  const struct {
    // Height first. A row of 30000 pixels turned by 1, a hundredth of a degree, rises by about 5.2
    // pixels; with its own thickness of 1 that is 6.2, rounded up to 7. At 30 the rise is about
    // 157.1, which gives 159.
    LongPoint size;
    Angle angle;
    LongPoint turned;
  } cases[] = {{{1, 1}, 9000, {1, 1}},      {{1, 1}, 4500, {2, 2}},         {{1, 30000}, -9000, {30000, 1}},
               {{1, 30000}, 1, {7, 30000}}, {{30000, 1}, 9001, {7, 30000}}, {{30000, 1}, -30, {30000, 159}}};
  for (const auto& [size, angle, turned] : cases) {
    const auto photo = NewNoiseDocument(size);
    photo->GetChannelRef(0)->FillRect(photo->GetBounds(), 0);
    NewRotateCommand(*photo, angle)->DoIt();
    EXPECT_EQ(photo->GetBounds().Size(), turned) << angle;
    // The photo starts all black and the corners are filled with white, so a channel of nothing
    // but 255 has lost the photo.
    EXPECT_FALSE(photo->GetChannelRef(0)->IsFilledWith(255)) << "the black has vanished at " << angle;
  }
}

TEST_F(RotateCanvas, CancellingAtAnyMomentChangesNothing) {
  MakeImage(ImageMode::kRGB, 3);
  const ImageDataRef before = document.ImageData();
  EndTimedOperation();
  int64_t now = 0;
  int looksLeft = 0;
  // Each reading moves the clock on by 100, so the test does not depend on real time.
  const ScopedValue clock(GetServices().ticks, [&] { return now += 100; });
  // Says yes once, after as many refusals as looksLeft holds: with 3, the fourth look cancels. The
  // count then goes below zero and later looks are refused again.
  const ScopedValue escape(GetServices().isCancelRequested, [&] { return looksLeft-- == 0; });

  // There is a look before each of the three channels, and at least one in each of its three passes.
  for (int look = 0; look < 12; ++look) {
    looksLeft = look;
    // Three channels with one look before and three within make 12, so the loop cancels in each
    // channel, the last one included. The image must be the same object every time, since the
    // exchange comes only after the last channel.
    EXPECT_EQ(FailureCodeOf([&] { NewRotateCommand(document, 9300)->DoIt(); }), kErrSilent) << look;
    EXPECT_EQ(document.ImageData(), before);
  }
  EXPECT_FALSE(document.Properties().geometryChanged);
  EXPECT_TRUE(Shows(*document.GetChannelRef(0), Noise(0)));
}

TEST_F(RotateCanvas, RefusesToMakeAnImageTooLarge) {
  document.SetFormat({25000, 25000}, {}, kErrGeneral);
  document.SetTitle("Poster");
  // The command is only made, never run: the refusal has to come from the factory. At 45 degrees a
  // square of 25000 needs about 35,356 pixels a side.
  const auto failure = Protect([&] { NewRotateCommand(document, 4500); });
  ASSERT_TRUE(failure);
  EXPECT_EQ(failure->code, kErrImageTooLarge);
  EXPECT_EQ(failure->detail, "Poster");
}

}  // namespace
