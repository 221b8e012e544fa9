/*
 * Checks the compositor against known pixels, against plain arithmetic on noise, and under lack of
 * memory, a failing disk and Escape. Images are made either of one value or of seeded noise, so
 * the expected value at a point can be computed again without keeping a copy. The first tests
 * cover the rules of the modes and the shortcuts for uniform tiles; the later ones cover the
 * splitting into tiles, the threads, and the promise that a failed run leaves the destination as
 * it was.
 */
#include "compositing/compositor.h"

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <tbb/global_control.h>
#include <tbb/task_arena.h>

#include <csignal>
#include <string>

#include "codes/pixels.h"
#include "compositing/testing/peak_memory.h"
#include "core/scope_guard.h"
#include "foundation/services.h"
#include "pixels/rows/noise.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/testing/test_block.h"
#include "pixels/testing/test_pixels.h"
#include "testing/expect_failure.h"

namespace {

using enum BlendMode;

constexpr int64_t kMegabyte = 1 << 20;
constexpr int kOpaque = -1;  // no transparency channel
constexpr LongRect kTile{0, 0, 5, 37};

// One pixel of an image, with its colours in the order of the slots. kOpaque means that the set
// has no transparency channel at all, which differs from a channel full of 255.
struct Pixel {
  std::vector<int> colors;
  int transparency = kOpaque;

  friend bool operator==(const Pixel&, const Pixel&) = default;
};

void PrintTo(const Pixel& pixel, std::ostream* out) {
  *out << testing::PrintToString(pixel.colors) << " covering " << pixel.transparency;
}

// The same values either as a constant or as stored pixels. The compositor takes different ways
// for the two, and the results must agree.
enum class Tiles { kUniform, kStored };

PixelBufferRef ChannelOf(int value, Tiles tiles) {
  return tiles == Tiles::kUniform ? NewConstantPixelBuffer(kTile, 8, value)
                                  : NewBufferOf(kTile, Everywhere(value));
}

ChannelSet ChannelsOf(const Pixel& pixel, Tiles tiles) {
  ChannelSet set;
  for (int slot = 0; const int value : pixel.colors) set[slot++] = ChannelOf(value, tiles);
  if (pixel.transparency != kOpaque) set[kTransparencySlot] = ChannelOf(pixel.transparency, tiles);
  return set;
}

Pixel PixelOf(const ChannelSet& set, LongPoint at) {
  Pixel pixel;
  // Stops at the first empty slot, so the colours must lie in the leading slots without a gap.
  for (int slot = 0; set[slot]; ++slot) pixel.colors.push_back(set[slot]->GetPixel(at));
  if (set[kTransparencySlot]) pixel.transparency = set[kTransparencySlot]->GetPixel(at);
  return pixel;
}

ChannelSet NoiseImage(const LongRect& bounds, uint32_t seed) {
  ChannelSet set;
  // Slot n gets the noise of seed + n. The tests rely on this: Noise(2) is slot 1 of an image made
  // with seed 1. Seeds for two images must lie at least three apart, or they share a channel.
  for (int slot = 0; slot < 3; ++slot) set[slot] = NewBufferOf(bounds, Noise(seed + slot));
  return set;
}

testing::AssertionResult AreEqual(const ChannelSet& a, const ChannelSet& b) {
  // Walks the slots of `a`, so `b` must have them too; a slot that only `b` has is not looked at.
  for (const int slot : SlotsInMask(a.PresenceMask())) {
    auto result = Shows(*a[slot], [&](LongPoint at) { return b[slot]->GetPixel(at); });
    if (!result) return result << " of slot " << slot;
  }
  return testing::AssertionSuccess();
}

// Two of the cases by hand. Normal, 255 at 128 over 0 covering 128: the coverage becomes 128 + 128
// - 64 = 192 and the colour 255 * 128 / 192 = 170. Revert at 128 from 0 covering 200 to 255
// covering 100: the coverage ends halfway at 150, of which the source brings about 50, so the
// colour is a third of 255, or 85.
TEST(Compositor, GivesOneResultForUniformAndForStoredTiles) {
  using enum ImageMode;
  const struct {
    ImageMode imageMode;
    BlendMode mode;
    Pixel source;
    int mask;
    Pixel destination, result;
  } cases[] = {
      {kGreyscale, kNormal, {{200}}, 100, {{50}, 0}, {{200}, 100}},
      {kGreyscale, kNormal, {{255}, 128}, 255, {{0}, 255}, {{128}, 255}},
      {kGreyscale, kNormal, {{255}}, 128, {{0}, 128}, {{170}, 192}},
      {kGreyscale, kNormal, {{255}, 0}, 255, {{7}, 9}, {{7}, 9}},
      {kGreyscale, kBehind, {{255}}, 255, {{0}, 255}, {{0}, 255}},
      {kGreyscale, kBehind, {{255}}, 255, {{0}}, {{0}}},
      {kGreyscale, kBehind, {{255}}, 255, {{0}, 128}, {{127}, 255}},
      {kGreyscale, kBehind, {{255}}, 128, {{0}, 128}, {{85}, 192}},
      {kGreyscale, kClear, {{255}}, 255, {{10}, 200}, {{255}, 0}},
      {kGreyscale, kClear, {{255}}, 128, {{10}, 255}, {{10}, 127}},
      {kGreyscale, kRevert, {{90}, 30}, 255, {{10}, 255}, {{90}, 30}},
      {kGreyscale, kRevert, {{255}, 100}, 128, {{0}, 200}, {{85}, 150}},
      {kGreyscale, kRevert, {{255}, 100}, 255, {{0}}, {{100}}},
      // What is not covered counts as the neutral colour.
      {kGreyscale, kMultiply, {{100}}, 255, {{0}, 0}, {{100}, 255}},
      {kGreyscale, kMultiply, {{0}}, 128, {{200}, 0}, {{0}, 128}},
      {kGreyscale, kScreen, {{0}}, 255, {{200}, 128}, {{100}, 255}},
      {kGreyscale, kOverlay, {{255}}, 255, {{0}, 128}, {{128}, 255}},
      {kGreyscale, kDodgeHighlights, {{255}}, 255, {{100}, 50}, {{199}, 50}},
      {kGreyscale, kInert, {{255}}, 255, {{1}, 2}, {{1}, 2}},
      {kIndexed, kNormal, {{200}}, 128, {{10}}, {{200}}},
      {kIndexed, kNormal, {{200}}, 127, {{10}}, {{10}}},
      {kRGB, kColor, {{50, 50, 50}}, 255, {{200, 0, 0}}, {{60, 60, 60}}},
      {kRGB, kColor, {{0, 0, 200}}, 255, {{9, 9, 9}, 0}, {{0, 0, 200}, 255}},
      {kRGB, kDesaturate, {{0, 0, 0}}, 255, {{128, 0, 0}, 7}, {{83, 19, 19}, 7}},
      {kCMYK, kColor, {{50, 50, 50, 1}}, 255, {{200, 0, 0, 2}}, {{60, 60, 60, 2}}},
      {kCMYK, kLuminosity, {{60, 60, 60, 1}}, 255, {{200, 0, 0, 2}}, {{200, 0, 0, 1}}},
      {kLab, kMultiply, {{128, 128, 255}}, 255, {{200, 30, 100}}, {{100, 30, 200}}},
      {kLab, kHue, {{1, 138, 128}}, 255, {{200, 128, 100}}, {{200, 156, 128}}},
      {kLab, kColor, {{1, 2, 3}}, 255, {{7, 8, 9}}, {{7, 2, 3}}},
      {kLab, kLuminosity, {{1, 2, 3}}, 255, {{7, 8, 9}}, {{1, 8, 9}}},
      {kLab, kDodgeHighlights, {{1, 2, 3}}, 255, {{100, 8, 9}}, {{199, 8, 9}}},
  };
  for (const auto& known : cases) {
    // The three bits choose between uniform and stored for mask, destination and source. For
    // example, 5 stands for a stored mask and source over a uniform destination.
    for (int kinds = 0; kinds < 8; ++kinds) {
      const auto tiles = [kinds](int bit) { return kinds >> bit & 1 ? Tiles::kStored : Tiles::kUniform; };
      const PixelBufferRef mask = ChannelOf(known.mask, tiles(0));
      const ChannelSet destination = ChannelsOf(known.destination, tiles(1));
      // The top row is left out, so the run must change part of a tile and leave the rest of it as
      // it was.
      const LongRect allButTheTopRow{1, 0, kTile.bottom, kTile.right};
      CompositeRect(ChannelsOf(known.source, tiles(2)), destination, allButTheTopRow,
                    {known.mode, known.imageMode}, {.masks = {{mask.Get()}}});
      // The last pixel of the rectangle, where an error in the row length or in the edges would
      // show.
      EXPECT_EQ(PixelOf(destination, {4, 36}), known.result)
          << "case " << &known - cases << ", kinds " << kinds;
      EXPECT_EQ(PixelOf(destination, {0, 36}), known.destination);
    }
  }
}

// A destination made of constants holds no stored pixels. If the sum is still 0 afterwards, each
// channel was filled or skipped as a whole instead of being blended pixel by pixel.
TEST(Compositor, KnownResultsTouchNoPixels) {
  const auto storedBytesAfter = [](BlendMode mode, const Pixel& source, uint8_t opacity,
                                   const Pixel& before) {
    const ChannelSet destination = ChannelsOf(before, Tiles::kUniform);
    CompositeRect(ChannelsOf(source, Tiles::kUniform), destination, kTile, {mode, ImageMode::kGreyscale},
                  {opacity});
    int64_t bytes = 0;
    for (const TPixelBuffer* channel : destination.PresentBuffers()) bytes += channel->GetDataSize();
    return bytes;
  };
  EXPECT_EQ(storedBytesAfter(kNormal, {{9}}, 255, {{50}, 100}), 0);
  EXPECT_EQ(storedBytesAfter(kNormal, {{9}}, 100, {{50}, 0}), 0);
  // White is neutral for multiply, so the colour is skipped although the opacity is not full.
  EXPECT_EQ(storedBytesAfter(kMultiply, {{255}}, 100, {{50}, 255}), 0);
  // Clearing in part lowers the coverage and leaves the colour alone.
  EXPECT_EQ(storedBytesAfter(kClear, {{9}}, 100, {{50}, 255}), 0);
}

TEST(Compositor, PixelsThatGetNoPaintKeepTheirColor) {
  // Paints the first column and nothing else. The other columns must come through unchanged.
  const PixelBufferRef mask = NewBufferOf(kTile, [](LongPoint at) { return at.h == 0 ? 200 : 0; });
  for (const BlendMode mode : {kMultiply, kScreen, kOverlay, kColor, kBehind, kClear}) {
    // With a coverage of 3, a colour on a matte keeps about four different levels. Going there and
    // back would visibly change it, so an unpainted pixel that took this way would fail the test.
    const Pixel faint{{11, 99, 201}, 3};
    const ChannelSet destination = ChannelsOf(faint, Tiles::kStored);
    CompositeRect(NoiseImage(kTile, 1), destination, kTile, {mode}, {.masks = {{mask.Get()}}});
    EXPECT_NE(PixelOf(destination, {2, 0}), faint);
    EXPECT_EQ(PixelOf(destination, {2, 1}), faint);
  }
}

// Destination, layer and mask start at different corners, so their tile borders cross in many ways
// and the areas become irregular.
TEST(Compositor, MasksAndOpacityMultiplyAcrossUnlikeTiles) {
  constexpr LongRect kBounds{0, 0, 600, 700};
  const ChannelSet destination = NoiseImage(kBounds, 1);
  ChannelSet layer = NoiseImage({-50, 130, 580, 900}, 4);
  layer[kTransparencySlot] = NewBufferOf(layer.Bounds(), Noise(7));
  const PixelBufferRef mask = NewBufferOf({3, 0, 600, 777}, Noise(8));
  CompositeRect(layer, destination, kBounds, {}, {.opacity = 200, .masks = {{mask.Get(), Invert::kYes}}});

  // Slot 1 is made of Noise(2) below and Noise(5) above; the layer's transparency is Noise(7).
  EXPECT_TRUE(Shows(*destination[1], [](LongPoint at) -> int {
    // Outside the layer or the mask nothing may change. The layer ends at row 580 and begins at
    // column 130; the mask begins at row 3.
    if (at.v < 3 || at.v >= 580 || at.h < 130) return Noise(2)(at);
    // The products are taken in the compositor's order, opacity, mask, then transparency, because
    // each one is rounded.
    const int share = PlainProduct(PlainProduct(200, 255 - Noise(8)(at)), Noise(7)(at));
    return PlainApproach(Noise(2)(at), Noise(5)(at), share);
  }));
}

TEST(Compositor, DissolvesIntoABitmap) {
  constexpr LongRect kBounds{0, 0, 200, 1000};
  ChannelSet black;
  ChannelSet paper;
  black[0] = NewBufferOf({0, 3, 200, 1000}, Everywhere(0), 1);
  paper[0] = NewBufferOf(kBounds, Everywhere(255), 1);
  // Lightening white paper with black must do nothing. If it painted, the paper would be black
  // from column 3 on and the check below would fail.
  CompositeRect(black, paper, kBounds, {kLighten, ImageMode::kBitmap});
  CompositeRect(black, paper, kBounds, {kDissolve, ImageMode::kBitmap},
                {.opacity = 64, .dissolveOffset = {1, 2}});
  // At an opacity of 64 the black shows where the moved noise is at most 64. Columns 0 to 2 lie
  // outside the source and stay white.
  EXPECT_TRUE(Shows(*paper[0], [](LongPoint at) {
    return at.h >= 3 && rows::StandardNoise().At(at + LongPoint{1, 2}) <= 64 ? 0 : 255;
  }));
}

// Shortcuts depend on whether a tile is still uniform, and their rounding may differ from that of
// the full way. If the areas of one tile ran in a changing order, the bytes could differ between
// the two runs.
TEST(Compositor, GivesTheSameBytesOnOneCoreAndOnEight) {
  // Its tiles lie unlike the destination's, whose uniform ones so turn into stored ones on the way.
  ChannelSet layer = NoiseImage({-100, -120, 600, 900}, 1);
  layer[kTransparencySlot] =
      NewBufferOf(layer.Bounds(), [](LongPoint at) { return at.h % 5 ? Noise(4)(at) : 0; });
  const auto composited = [&](BlendMode mode, int cores) {
    constexpr LongRect kBounds{0, 0, 520, 770};
    ChannelSet destination = NoiseImage(kBounds, 5);
    // Uncovered on the left and covering 130 from column 400 on, so both the copy onto nothing and
    // the full mixing take part.
    destination[kTransparencySlot] = NewConstantPixelBuffer(kBounds, 8, 0);
    destination[kTransparencySlot]->FillRect({0, 400, 520, 770}, 130);
    // Sets the limit for TBB as a whole; the arena below then runs the work with the same number
    // of cores.
    const tbb::global_control limit(tbb::global_control::max_allowed_parallelism, cores);
    tbb::task_arena(cores).execute(
        [&] { CompositeRect(layer, destination, kBounds, {mode}, {.opacity = 190}); });
    return destination;
  };
  for (const BlendMode mode : {kNormal, kDissolve, kOverlay, kColor}) {
    EXPECT_TRUE(AreEqual(composited(mode, 1), composited(mode, 8))) << static_cast<int>(mode);
  }
}

TEST(Compositor, RestoresWhatLiesOutsideTheMask) {
  constexpr LongRect kBounds{0, 0, 256, 1024};
  // Four bands, each 256 columns wide: nothing selected, everything, a fifth (51 of 255), and
  // noise.
  const PixelRule selected = [](LongPoint at) {
    return std::array<uint8_t, 4>{0, 255, 51, Noise(9)(at)}[at.h / 256];
  };
  const PixelBufferRef mask = NewBufferOf(kBounds, selected);
  // Filling the first three bands with a single value gives uniform areas of the mask, next to the
  // stored ones of the last band.
  for (const int left : {0, 256, 512}) mask->FillRect({0, left, 256, left + 256}, selected({0, left}));

  const ChannelSet result = NoiseImage(kBounds, 4);
  RestoreOutsideMask(NoiseImage(kBounds, 1), result, *mask, kBounds);
  EXPECT_TRUE(Shows(*result[2], [&](LongPoint at) {
    // Here the mask is uniform, and the two images are weighted with 51 and 204 and rounded
    // separately. In the other bands the expected value is rounded once, so one formula would not
    // fit both.
    if (at.h / 256 == 2) return PlainProduct(51, Noise(6)(at)) + PlainProduct(204, Noise(3)(at));
    return PlainApproach(Noise(3)(at), Noise(6)(at), selected(at));
  }));
}

// A photo of noise and a layer of noise that covers half, in less memory than they need.
class PagedCompositor : public testing::Test {
protected:
  // Puts the usual settings back, so that the small budget does not reach the tests that follow.
  ~PagedCompositor() override { InitVirtualMemory(ConfiguredVirtualMemory()); }

  void MakeImages(int side, int64_t budget) {
    // Where the program puts its scratch files: the usual temporary folder may itself be memory.
    VirtualMemorySettings settings = ConfiguredVirtualMemory();
    settings.budget = budget;
    // The budget has to be in force before the images are made, so that they are already paged out
    // while they are filled.
    InitVirtualMemory(settings);
    bounds = {0, 0, side, side};
    photo = NoiseImage(bounds, 1);
    layer = NoiseImage(bounds, 4);
    // The coverage lies between 64 and 191. No pixel is left out or simply replaced, so every one
    // has to be mixed.
    layer[kTransparencySlot] =
        NewBufferOf(bounds, [noise = Noise(7)](LongPoint at) { return 64 + noise(at) / 2; });
  }

  // The progress is shown so that a run can also be cancelled.
  void Composite() { CompositeRect(layer, photo, bounds, {}, {.progress = Progress::kShown}); }

  void ExpectUntouched() {
    for (int slot = 0; slot < 3; ++slot) EXPECT_TRUE(Shows(*photo[slot], Noise(1 + slot)));
  }

  void ExpectComposited() {
    for (int slot = 0; slot < 3; ++slot) {
      EXPECT_TRUE(Shows(*photo[slot],
                        [under = Noise(1 + slot), over = Noise(4 + slot), cover = Noise(7)](LongPoint at) {
                          // Normal blending over an opaque photo: the layer's coverage is the
                          // share by which each colour moves towards it.
                          return PlainApproach(under(at), over(at), 64 + cover(at) / 2);
                        }));
    }
  }

  LongRect bounds;
  ChannelSet photo;
  ChannelSet layer;
};

TEST_F(PagedCompositor, StaysWithinTheBudget) {
  constexpr int64_t kBudget = 8 * kMegabyte;
  // Set up before the images, so that making them counts too. It goes unused where the check below
  // is compiled out, as the sanitizers need memory of their own.
  [[maybe_unused]] const PeakMemory peak;
  // Seven channels of 3000 by 3000 bytes are 63 million bytes, far more than the limit of 32
  // megabytes that is checked below.
  MakeImages(3000, kBudget);
  Composite();
  ExpectComposited();
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
  EXPECT_LT(peak.Bytes(), kBudget + 24 * kMegabyte);
#endif
}

TEST_F(PagedCompositor, AFailingDiskLeavesThePhotoAsItWas) {
  MakeImages(1500, 4 * kMegabyte);
  ExpectUntouched();  // by now every tile is on the disk

  rlimit unlimited;
  getrlimit(RLIMIT_FSIZE, &unlimited);
  // By default this signal ends the process when a file grows past its limit. Ignored, it lets the
  // write fail with an error that the program can report.
  const auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
  const ScopeExit restoreHandler([&] { std::signal(SIGXFSZ, oldHandler); });
  // Room for some of the result.
  const rlimit tight{
      static_cast<rlim_t>(TVirtualMemory::Current()->GetVMUsage().inScratchFiles + kMegabyte / 2),
      unlimited.rlim_max};
  // The new photo needs three channels of 2,250,000 bytes, which the extra half megabyte cannot
  // hold. The run therefore fails after part of the result has been written.
  setrlimit(RLIMIT_FSIZE, &tight);
  const auto code = FailureCodeOf([&] { Composite(); });
  // Lifted before the checks, because reading the photo can push other tiles out to the disk
  // again.
  setrlimit(RLIMIT_FSIZE, &unlimited);

  EXPECT_THAT(code, testing::AnyOf(kErrScratchFull, kErrScratchWrite));
  ExpectUntouched();
  // A second run must succeed, which shows that the failure left the memory and its scratch files
  // usable.
  Composite();
  ExpectComposited();
}

TEST_F(PagedCompositor, EscapeLeavesThePhotoAsItWas) {
  int64_t now = GetServices().ticks();
  int looks = 0;
  // Each question moves the time on by 100 ticks, so waiting periods between looks at the keyboard
  // pass without real waiting.
  const ScopedValue clock(GetServices().ticks, [&] { return now += 100; });
  // Says yes at the second look, when the work is already under way.
  const ScopedValue escape(GetServices().isCancelRequested, [&] { return ++looks == 2; });

  // The first look at the keyboard comes before any work. A quick machine needs a large image for a second
  // one.
  std::optional<FailureCode> code;
  for (int side = 1500; !code && side < 20000; side *= 2) {
    MakeImages(side, 4 * kMegabyte);
    // Starts the count anew for this size. Otherwise looks from a smaller image that was finished
    // in time would count too, and the cancelling could come before any work or be missed.
    looks = 0;
    code = FailureCodeOf([&] { Composite(); });
  }
  // If even the largest image was done before a second look, `code` is still empty and the test
  // fails here.
  EXPECT_EQ(code, kErrSilent);
  ExpectUntouched();
}

}  // namespace
