/*
 * Checks ImagePainter against exact greys, or against the picture of a new painter that has no
 * reduced layers stored yet. The helpers paint the whole magnified document, either with a painter
 * kept between calls or with a new one, so a difference between the two betrays a stale layer.
 * Negative magnifications reduce: -3 makes one pixel of a block of 3 by 3.
 */
#include "document/view/image_painter.h"

#include <gtest/gtest.h>

#include "document/image/reduced_copy.h"
#include "document/testing/test_documents.h"
#include "foundation/coordinates.h"
#include "pixels/testing/test_pixels.h"
#include "testing/printers.h"

namespace {

platform::Image Painted(ImagePainter& painter, const ShownImage& shown) {
  const LongRect whole = ZoomLongRect(shown.document.GetBounds(), shown.magnification);
  platform::Image image(whole.Size());
  painter.Paint(shown, whole, image, {});
  return image;
}

platform::Image PaintedAfresh(const ShownImage& shown) {
  ImagePainter painter;
  return Painted(painter, shown);
}

LayerRef NewGreyLayer(const LongRect& bounds, const PixelRule& grey, const PixelRule& opacity = {}) {
  auto layer = MakeCounted<TLayer>();
  layer->channels[0] = NewBufferOf(bounds, grey);
  if (opacity) layer->channels[kTransparencySlot] = NewBufferOf(bounds, opacity);
  return layer;
}

constexpr ChannelLayout kGreyLayout = {ImageMode::kGreyscale, 8, 1};

TEST(ImagePainterTest, ReducedLayersAreNeverStale) {
  const auto document = NewNoiseDocument({301, 610}, 1, kGreyLayout);
  TImageData& image = *document->ImageData();
  image.AddLayer(0, NewGreyLayer(image.Bounds(), Noise(1)));
  const LayerRef top = NewGreyLayer(image.Bounds(), Noise(2), Noise(3));
  image.AddLayer(1, top);

  const std::function<void()> changes[] = {
      [&] { top->info.opacity = 99; },
      [&] {
        top->channels[0]->InvertRect({250, 500, 270, 530});
      },
      [&] {
        top->channels[0]->InvertRect({250, 500, 260, 510});
      },
      [&] {
        top->channels[kTransparencySlot]->FillRect({0, 0, 9, 600}, 255);
      },
      [&] {
        // Reaches the last row and column, where the blocks are incomplete: 301 and 610 both leave
        // 1 when divided by 3.
        top->channels = top->channels.Clone(), top->channels[0]->FillRect({290, 600, 301, 610}, 0);
      },
      [&] { top->mask = NewBufferOf(image.Bounds(), Noise(4)); },
      [&] { std::swap(top->mask, top->channels[0]); },
      [&] { image.GetLayerRef(0)->visible = false; },
  };
  const ShownImage shown = {*document, 1, -3};
  ImagePainter painter;
  platform::Image before = Painted(painter, shown);
  for (int number = 0; const auto& change : changes) {
    change();
    const platform::Image after = Painted(painter, shown);
    // The picture must differ from the last one, or the change would prove nothing, and must equal
    // a new painter's.
    EXPECT_TRUE(after != before && after == PaintedAfresh(shown)) << "change " << number++;
    before = after;
  }
}

TEST(ImagePainterTest, ColoursUnderClearPixelsLeaveNoFringe) {
  const auto document = NewNoiseDocument({8, 8}, 1, kGreyLayout);
  TImageData& image = *document->ImageData();
  image.AddLayer(0, NewGreyLayer(image.Bounds(), [](LongPoint) { return 40; }));
  image.AddLayer(1, NewGreyLayer(
                        image.Bounds(), [](LongPoint at) { return at.h % 2 ? 255 : 0; },
                        [](LongPoint at) { return at.h % 2 ? 0 : 255; }));
  // The block holds two opaque pixels of 0 and two clear ones of 255. Weighted by opacity, the
  // layer is 0 at half cover, so 40 becomes 20, or 0x14; a plain mean of its greys would let the
  // clear 255 in.
  EXPECT_EQ(PaintedAfresh({*document, 1, -2}).At({1, 1}), 0xFF141414u);
}

TEST(ImagePainterTest, FinishedTilesLieOverADraftAndTheDraftOverTheDocument) {
  const auto document = NewNoiseDocument({40, 48}, 1, kGreyLayout);
  document->GetChannelRef(0)->Fill(0x11);
  const auto uniform = [&](const LongRect& rect, int reduction, uint8_t value) {
    const ImageDataRef copy = MakeReducedCopy(*document->ImageData(), rect, {reduction});
    copy->GetChannelRef(0)->Fill(value);
    return copy;
  };
  // The first part wins where both lie, in rows 0 to 16. The second claims the whole document as
  // its area, but its image has just columns 8 to 31, so the document shows beside it.
  const std::vector<ImagePart> parts = {{uniform(document->GetBounds(), 1, 0x33), 1, LongRect{0, 0, 17, 48}},
                                        {uniform({0, 8, 40, 32}, 4, 0x22), 4, document->GetBounds()}};
  // At -2, {8, 4} stands for rows 16 and 17, which the first part covers by half, so the second
  // shows. At -3, {9, 5} lies inside the second part, yet the document is expected: blocks of 4 do
  // not line up with blocks of 3.
  const struct {
    int magnification;
    LongPoint at;
    uint8_t grey;
  } cases[] = {{1, {16, 8}, 0x33},  {1, {17, 8}, 0x22}, {1, {17, 7}, 0x11}, {2, {79, 63}, 0x22},
               {2, {79, 64}, 0x11}, {-2, {7, 4}, 0x33}, {-2, {8, 4}, 0x22}, {-8, {4, 1}, 0x22},
               {-8, {4, 4}, 0x11},  {-3, {4, 5}, 0x33}, {-3, {9, 5}, 0x11}};
  for (const auto& [magnification, at, grey] : cases) {
    EXPECT_EQ(PaintedAfresh({*document, 1, magnification, parts}).At(at) & 255, grey)
        << "at " << magnification << ", " << testing::PrintToString(at);
  }
}

}  // namespace
