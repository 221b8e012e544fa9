/*
 * Shows a document of noise in a window and checks the visible pixels one by one. What a pixel
 * should be is worked out from the seed and the magnification, not read from the document, so the
 * seed must change together with the image, as it does in Replace. IsOnScreen first waits for
 * pending drawing to end and then compares the window's content.
 */
#include "document/testing/shown_photo.h"

#include <algorithm>
#include <cmath>

#include "document/testing/test_documents.h"
#include "document/view/image_scroller.h"
#include "foundation/coordinates.h"
#include "framework/testing/application_fixture.h"
#include "pixels/rows/pixel_plane.h"
#include "pixels/testing/test_pixels.h"
#include "platform/image.h"
#include "platform/look.h"

namespace {

constexpr Lane kColorLanes[] = {Lane::kRed, Lane::kGreen, Lane::kBlue};

TImageView& MakeViewOfNoise(TImageDocument& document, LongPoint size) {
  // The noise has seed 0, which `seed_` must match until Replace sets another.
  ImageDataRef image = NewNoiseDocument(size, 0)->ImageData();
  document.ExchangeImageData(image);
  document.SetTitle("Noise");
  return MakeViews(document);
}

double MeanOf(const PixelRule& rule, const LongRect& block) {
  double sum = 0;
  for (LongPoint at = block.TopLeft(); at.v < block.bottom; ++at.v) {
    for (at.h = block.left; at.h < block.right; ++at.h) sum += rule(at);
  }
  return sum / block.Height() / block.Width();
}

// A mean is rounded twice, down the columns and along the rows.
bool IsMeanOf(uint32_t pixel, uint32_t seed, const LongRect& block) {
  // A single pixel must match exactly; a mean may be off by 1.
  const double tolerance = block.Size() == LongPoint{1, 1} ? 0 : 1;
  for (const Lane lane : kColorLanes) {
    // The lanes use consecutive seeds: 5 for red, 6 for green and 7 for blue.
    if (std::abs(LaneOf(pixel, lane) - MeanOf(Noise(seed++), block)) > tolerance) return false;
  }
  return LaneOf(pixel, Lane::kScratch) == 255;
}

}  // namespace

// The view is made from `document` and the window comes from `view`, so the members must be
// declared in that order.
ShownPhoto::ShownPhoto(LongPoint size) : view(MakeViewOfNoise(document, size)), window(view.ImageWindow()) {
  document.ShowWindows();
  Settle();
}

void ShownPhoto::Replace(LongPoint size, uint32_t seed) {
  ImageDataRef image = NewNoiseDocument(size, seed)->ImageData();
  document.ExchangeImageData(image);
  seed_ = seed;
}

testing::AssertionResult ShownPhoto::IsOnScreen() const {
  Play(platform::Script().WaitUntil([] { return !IsImageDrawingPending(); }, "the image to be drawn"));
  const platform::Image& content = window.PlatformWindow().Content();
  const int magnification = view.Magnification();
  const LongRect image = ZoomLongRect(document.GetBounds(), magnification);
  // The device pixel at which the photo's top left corner lies; `at` counts from here and can be
  // negative.
  const LongPoint origin = content.ToDevice(view.LocalToWindowPoint({}));
  const auto isRight = [&](LongPoint at) {
    const uint32_t pixel = content.At(at + origin);
    // Around the photo runs a black line one pixel wide, and beyond that lies the pasteboard.
    if (!image.InsetByPoint({-1, -1}).ContainsPoint(at))
      return pixel == (0xFF000000 | platform::look::kPasteboard);
    if (!image.ContainsPoint(at)) return pixel == platform::kBlackPixel;
    // A negative magnification reduces: at -3 a screen pixel stands for a block of 3 by 3, while
    // at 2 the block is a single pixel.
    const int32_t side = std::max(-magnification, 1);
    const LongRect block = LongRect::At(UnzoomLongPoint(at, magnification, Rounding::kDown), {side, side});
    // Blocks at the edge are cut to the photo: with 20 columns at -3, the last block covers
    // columns 18 and 19 only.
    return IsMeanOf(pixel, seed_, block.Intersect(document.GetBounds()));
  };

  const LongRect seen = content.ToDevice(window.Scroller().GetFrame()) - origin;
  for (LongPoint at = seen.TopLeft(); at.v < seen.bottom; ++at.v) {
    for (at.h = seen.left; at.h < seen.right; ++at.h) {
      if (isRight(at)) continue;
      return testing::AssertionFailure() << "at magnification " << magnification << ", pixel " << at.v << ", "
                                         << at.h << " is " << testing::PrintToString(content.At(at + origin));
    }
  }
  return testing::AssertionSuccess();
}
