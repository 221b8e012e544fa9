// Selecting and resizing on a photo of 24 megapixels, beside libvips doing the same in memory; both may use
// all cores. The last line gives our times divided by libvips', so less is better. Dragging a layer is
// divided by painting a flat photo.

#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

#include "app/testing/editor_fixture.h"
#include "app/testing/program_timing.h"
#include "document/testing/test_documents.h"
#include "document/view/image_window.h"
#include "framework/features/features.h"
#include "pixels/masks/wand.h"
#include "pixels/neighbourhood/blur.h"
#include "pixels/testing/test_pixels.h"
#include "pixels/transform/resample.h"
#include "scenarios/testing/vips_peer.h"

namespace {

using vips::VImage;

// Sets up races between our pixel code and libvips, runs them together, and then times a drag in
// the whole program. Each race is handed two functions that main runs only after the last race is
// set up, so what they refer to, above all the photo, must live until then. Pictures are converted
// for libvips beforehand and stay out of the timing. The drag needs no peer: its median is divided
// by that of plain repaints of the same size.
constexpr LongRect kPhoto{0, 0, 4000, 6000};
constexpr int kColors = 3;
// Goes to libvips as the sigma of its blur, and to ours as a fixed-point number.
constexpr int kFeather = 50;
constexpr double kScale = 0.37;

// Dark hills and scattered birds; all the rest is sky.
bool IsSky(LongPoint at) {
  // A bird of radius 20 sits in the middle of each cell of 300 by 300, so {150, 150} is in one,
  // while {10, 10}, where the wand starts, is sky.
  const LongPoint inCell{at.v % 300 - 150, at.h % 300 - 150};
  return at.v < 3400 + 300 * std::sin(at.h / 400.0) && inCell.v * inCell.v + inCell.h * inCell.h > 20 * 20;
}

SampledImage NewLandscape(int skyGrain) {
  SampledImage image{.bounds = kPhoto, .tested = ChannelMaskOfFirst(kColors)};
  for (int slot = 0; slot < kColors; ++slot) {
    image.channels[slot] = NewBufferOf(kPhoto, [=, noise = Noise(slot)](LongPoint at) {
      // The grain adds 0 to skyGrain - 1: with 12 the first channel's sky runs from 140 to 151,
      // well within the wand's tolerance of 32, and with 1 it is flat.
      return static_cast<uint8_t>(IsSky(at) ? 140 + 40 * slot + noise(at) % skyGrain : noise(at) / 4);
    });
  }
  return image;
}

// libvips floods only equal pixels, so its sky has no grain; and it paints the sky, in two colours by turns.
void RaceWand(const SampledImage& photo) {
  // The picture is painted in place and kept from run to run. Changing the ink gives each run a
  // sky of one colour that still has to be painted.
  const auto flood = [image = ToVips(NewLandscape(1).channels.PresentBuffers()), ink = 0.0]() mutable {
    ink = ink == 250 ? 251 : 250;
    image.draw_flood({ink, ink, ink}, 10, 10, VImage::option()->set("equal", true));
  };
  Race("wand", flood, [&] {
    NewWandMask(photo, {10, 10, 11, 11}, {.tolerance = 32, .antiAlias = AntiAlias::kYes})
        ->RenderInto(*NewPixelBuffer(kPhoto));
  });
}

void RaceFeather() {
  const PixelBufferRef oval = NewConstantPixelBuffer(kPhoto, 8, 0);
  // The margin of 300 is six times the feather, so the blur has faded out before the photo's edge.
  TEllipseShape(kPhoto.InsetByPoint({300, 300})).RenderMask(*oval, AntiAlias::kYes);
  // libvips puts off its work until pixels are asked for; copy_memory makes it happen within the
  // timing.
  Race(
      "feather", [image = ToVips({oval.Get()})] { image.gaussblur(kFeather).copy_memory(); },
      [oval] {
        GaussianBlur({*oval, 0}, *NewPixelBuffer(kPhoto), kPhoto, {IntToFixed(kFeather)});
      });
}

void RaceOnChannels(const SampledImage& photo) {
  const VImage image = ToVips(photo.channels.PresentBuffers());
  // Makes one run out of work on a single channel. The bounds and the work are copied into it, the
  // photo is only referred to, and each run gets a new result.
  const auto onEach = [&photo](const LongRect& bounds, auto make) {
    return [=, &photo] {
      ChannelSet result = ChannelSet::Allocate(photo.tested, bounds);
      for (int slot = 0; slot < kColors; ++slot) make(*photo.channels[slot], *result[slot]);
    };
  };
  // 1480 by 2220 pixels.
  const LongRect small = LongRect::OfSize(
      {static_cast<int>(kPhoto.Height() * kScale), static_cast<int>(kPhoto.Width() * kScale)});
  Race(
      "resize",
      [image] { image.resize(kScale, VImage::option()->set("kernel", VIPS_KERNEL_CUBIC)).copy_memory(); },
      onEach(small, [small](const TPixelBuffer& from, TPixelBuffer& to) {
        ResampleChannel(from, to, kPhoto, small, Interpolation::kCubic);
      }));
}

// In the whole program, with a photo that is seen whole.
class DragTiming : public EditorFixture {
public:
  double DragOverFreshPaint() {
    Start();
    Play(Script().ResizeFrame({1080, 1920}));
    // The first photo is opened from a clone, so the layers added to this image later do not reach
    // it.
    ImageDataRef image = NewNoiseDocument(kPhoto.Size())->ImageData();
    OpenPhoto(image->Clone());
    Script painting;
    for (int round = 0; round < kRounds; ++round) {
      Time(painting, paint_, [&] {
        painting.Do([] {
          ActiveImageView()->InvalidateAll();
          ActiveImageView()->UpdateNow();
        });
      });
    }
    Play(painting);

    for (const int index : {0, 1}) image->AddLayer(index, NewNoiseLayer(*image, 10 * index));
    // Without a transparency channel the lower layer is solid, and the target above it is dragged
    // across it.
    image->GetLayerRef(0)->channels[kTransparencySlot] = nullptr;
    image->SetTargetLayer(1);
    OpenPhoto(image);
    Script dragging;
    // The press and the first move are not timed, so what it takes to begin a drag is left out.
    dragging.ChooseMenu({"Tools", "Move"}).MouseDown(InPhoto({2000, 3000})).MoveTo(InPhoto({2020, 3020}));
    for (int round = 0; round < kRounds; ++round) {
      Time(
          dragging, drag_,
          [&] {
            // Each round goes 20 pixels further, up to {2320, 3320}, so that each has something
            // new to paint.
            dragging.MoveTo(InPhoto({2040 + 20 * round, 3040 + 20 * round}));
          },
          [this] { RequireNewPicture(); });
    }
    Play(dragging.Press(Key::kEscape).MouseUp());
    std::printf("at %d: fresh paint %.2f ms, drag %.2f ms\n", ActiveImageView()->Magnification(),
                Median(paint_), Median(drag_));
    return Median(drag_) / Median(paint_);
  }

private:
  static constexpr int kRounds = 15;

  // The test framework demands a body, but main calls this class directly.
  void TestBody() override {}

  // A script takes its next step when the last one has been painted.
  void Time(
      Script& script, std::vector<double>& times, const std::function<void()>& addStep,
      const std::function<void()>& check = [] {}) {
    script.Do([this] { start_ = std::chrono::steady_clock::now(); });
    addStep();
    // The clock is read before the check, which therefore costs the timing nothing.
    script.Do([this, &times, check] {
      times.push_back(MillisecondsSince(start_));
      check();
    });
  }

  // Or the time was taken before the paint.
  void RequireNewPicture() {
    const platform::Image& content = ActiveImageView()->ImageWindow().PlatformWindow().Content();
    const uint32_t* row = content.Row(ActiveImageView()->ImageRectOnDevice().bottom - 1);
    const std::vector<uint32_t> lastRow(row, row + content.DeviceSize().h);
    // The bottom row of the picture must differ from that of the round before. In the first round
    // there is none to compare with, and the empty row passes.
    if (std::exchange(lastRow_, lastRow) == lastRow) FailProgramError();
  }

  std::vector<uint32_t> lastRow_;
  std::chrono::steady_clock::time_point start_;
  std::vector<double> paint_;
  std::vector<double> drag_;
};

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  const Features features;
  StartRacingVips(argv[0]);

  const SampledImage photo = NewLandscape(12);
  RaceWand(photo);
  RaceFeather();
  RaceOnChannels(photo);

  BestTimes times;
  benchmark::RunSpecifiedBenchmarks(&times);
  // Lets go of the pictures held by the races before the program opens its own.
  benchmark::ClearRegisteredBenchmarks();
  const double drag = DragTiming().DragOverFreshPaint();
  std::printf("wand %.2f feather %.2f resize %.2f drag %.2f\n", RatioOf(times, "wand"),
              RatioOf(times, "feather"), RatioOf(times, "resize"), drag);
}
