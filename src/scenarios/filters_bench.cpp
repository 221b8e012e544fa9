// Filters on a photo of 24 megapixels, beside libvips doing the same in memory; both may use all cores. The
// last line gives our times divided by libvips', so less is better; the slowest filter is divided by libvips'
// blur. The preview is the time from a slider's move to the finished paint at 50 megapixels, divided by that
// at 3.

#include <chrono>
#include <cmath>
#include <cstdio>
#include <string>

#include "app/testing/editor_fixture.h"
#include "app/testing/program_timing.h"
#include "commands/preview/filter_run.h"
#include "document/testing/test_documents.h"
#include "document/view/image_view.h"
#include "filters/base/filter_list.h"
#include "filters/base/kernel_effects.h"
#include "framework/features/features.h"
#include "scenarios/testing/vips_peer.h"

namespace {

constexpr LongPoint kPhotoSize{4000, 6000};

void Run(const TImageDocument& photo, Moves moves, const std::function<Effect(const Scene&)>& plan) {
  const FilterTarget target = FilterTarget::Of(photo, ChannelMaskOfFirst(3), moves);
  std::optional<SceneSample> sample;
  FilterRun(target, plan(target.SceneAt(1, sample))).Make(target.area, Progress::kSilent);
}

void RaceKernels(const TImageDocument& photo) {
  const vips::VImage image = ToVips(photo.GetChannels().PresentBuffers());
  const auto ours = [&photo](const Kernel& kernel) {
    return
        [&photo, kernel] { Run(photo, Moves::kColors, [&](const Scene&) { return KernelEffect(kernel); }); };
  };
  Race(
      "blur", [image] { image.gaussblur(10).copy_memory(); }, ours(GaussianKernel(BlurOfPixels(10))));
  // Its own `sharpen` would also go through Lab, which is more than we do.
  Race(
      "sharpen",
      [image] {
        (image.cast(VIPS_FORMAT_SHORT) + (image - image.gaussblur(2))).cast(VIPS_FORMAT_UCHAR).copy_memory();
      },
      ours(UnsharpMaskKernel(BlurOfPixels(2), {})));
  Race(
      "median", [image] { image.median(5).copy_memory(); }, ours(MedianKernel(2)));
}

double SlowestFilter(const TImageDocument& photo) {
  double slowest = 0;
  for (const Filter* filter : AllFilters()) {
    const auto start = std::chrono::steady_clock::now();
    Run(photo, filter->moves,
        [&](const Scene& scene) { return filter->plan(filter->InitialValues(), scene); });
    const double taken = MillisecondsSince(start);
    std::printf("filter %d: %.0f ms\n", filter->command, taken);
    slowest = std::max(slowest, taken);
  }
  return slowest;
}

// In the whole program, with a photo that is seen whole.
class PreviewTiming : public EditorFixture {
public:
  double MillisecondsAt(LongPoint size) {
    if (!program) Start();
    Play(Script().ResizeFrame({1080, 1920}));
    OpenPhoto(NewNoiseDocument(size)->ImageData());
    std::vector<double> times;
    std::chrono::steady_clock::time_point start;
    Script script;
    script.ChooseMenu({"Quality", "Brightness and Contrast"}).Press(Key::kTab);
    // A script takes its next step when the last one has been painted.
    for (int round = 0; round < 15; ++round) {
      script.Do([&] { start = std::chrono::steady_clock::now(); }).Press(Key::kRight);
      script.Do([&] { times.push_back(MillisecondsSince(start)); });
    }
    Play(script.ExpectText("15").Click("Cancel"));
    std::printf("preview at %d: %.2f ms\n", ActiveImageView()->Magnification(), Median(times));
    return Median(times);
  }

private:
  void TestBody() override {}
};

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  const Features features;
  StartRacingVips(argv[0]);

  const auto photo = NewNoiseDocument(kPhotoSize);
  RaceKernels(*photo);
  BestTimes times;
  benchmark::RunSpecifiedBenchmarks(&times);
  benchmark::ClearRegisteredBenchmarks();
  const double slowest = SlowestFilter(*photo) / times.Milliseconds("blur/vips");

  PreviewTiming preview;
  const double small = preview.MillisecondsAt({1414, 2122}), large = preview.MillisecondsAt({5774, 8660});
  std::printf("blur %.2f sharpen %.2f median %.2f preview %.2f slowest %.2f\n", RatioOf(times, "blur"),
              RatioOf(times, "sharpen"), RatioOf(times, "median"), large / small, slowest);
}
