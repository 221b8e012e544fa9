// Painting. The last line has two quotients, so less is better:
//
//   dabs    a stroke of soft dabs of 300 pixels into a layer, by libmypaint laying as many; both on one core
//   stroke  from a move of the pointer to the finished paint on the screen, in a photo of three layers at
//           actual size: with 100 megapixels, by the same with 2

#include <mypaint-fixed-tiled-surface.h>

#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "app/testing/editor_fixture.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "framework/features/features.h"
#include "paint/strokes/coverage_painter.h"
#include "paint/strokes/stroke.h"
#include "pixels/store/virtual_memory.h"
#include "testing/best_times.h"

namespace {

constexpr LongPoint kSheet = {2000, 6000};
constexpr int kDiameter = 300;
constexpr double kStep = kDiameter / 8.0;
constexpr int kDabs = 145;
constexpr int kDabsPerMove = 2;

RealPoint PlaceOfDab(int index) {
  return RealPoint{200, 200} + RealPoint{7.0 / 25, 24.0 / 25} * (kStep * index);
}

void LayOurDabs(const ChannelSet& layer) {
  const StrokeCanvas canvas = {
      .live = layer.Clone(), .before = layer, .bounds = layer.Bounds(), .changed = [](const LongRect&) {}};
  Stroke stroke({.diameter = kDiameter},
                NewCoveragePainter(canvas, BlendMode::kNormal, ColorSource(canvas, {200, 50, 25})),
                {PlaceOfDab(0)});
  for (int dab = 0; dab < kDabs; dab += kDabsPerMove) {
    stroke.MoveTo({PlaceOfDab(dab)});
    stroke.Flush();
  }
}

void LayPeerDabs(MyPaintSurface* surface) {
  for (int last = 0; last < kDabs; last += kDabsPerMove) {
    mypaint_surface_begin_atomic(surface);
    for (int dab = std::max(0, last - kDabsPerMove + 1); dab <= last; ++dab) {
      const RealPoint place = PlaceOfDab(dab);
      mypaint_surface_draw_dab(surface, float(place.h), float(place.v), kDiameter / 2, 0.8f, 0.2f, 0.1f,
                               /*opaque=*/1,
                               /*hardness=*/0.3f, /*alpha_eraser=*/1, /*aspect_ratio=*/1, /*angle=*/0,
                               /*lock_alpha=*/0, /*colorize=*/0);
    }
    MyPaintRectangle changed;
    mypaint_surface_end_atomic(surface, &changed);
  }
}

// The whole program, with a scripted hand.
class PaintingSession : public EditorFixture {
public:
  // The median, in milliseconds.
  double TimeOfMove(LongPoint size) {
    if (!program) Start();
    VirtualMemorySettings roomy = ConfiguredVirtualMemory();
    roomy.budget = int64_t{2} << 30;
    InitVirtualMemory(roomy);
    const auto photo = NewNoiseDocument(size);
    AddNoiseLayer(*photo, 10);
    AddNoiseLayer(*photo, 20);
    OpenPhoto(photo->ImageData());
    ActiveImageView()->SetMagnification(1, WindowSizing::kFitToImage);
    Play(Script().ChooseMenu({"Tools", "Brush"}).Click("Soft, 240 pixels"));

    const LongRect seen = ActiveImageView()->VisibleImageRect();
    const auto onCircle = [&](int step) {
      return InPhoto(Round({(seen.top + seen.bottom) / 2 + 120 * std::sin(step / 3.0),
                            (seen.left + seen.right) / 2 + 120 * std::cos(step / 3.0)}));
    };
    using Clock = std::chrono::steady_clock;
    Clock::time_point start;
    std::vector<double> times;
    Script script;
    script.MouseDown(onCircle(0));
    // The step after a move is taken when the stroke has painted, has shown it, and waits for the next.
    for (int step = 1; step <= 300; ++step) {
      script.Do([&] { start = Clock::now(); }).MoveTo(onCircle(step));
      script.Do(
          [&] { times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count()); });
    }
    Play(script.MouseUp().ExpectEnabled({"Edit", "Undo Brush"}));
    Abandon();
    std::ranges::sort(times);
    return times.at(times.size() / 2);
  }

private:
  void TestBody() override {}
};

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  const Features features;
  setenv("QT_QPA_PLATFORM", "offscreen:configfile=" OFFSCREEN_CONFIG, 1);
  BestTimes times;
  {
    const ChannelSet layer = NewNoiseLayer(*NewNoiseDocument(kSheet)->ImageData(), 1)->channels;
    MyPaintSurface* surface =
        mypaint_fixed_tiled_surface_interface(mypaint_fixed_tiled_surface_new(kSheet.h, kSheet.v));
    RegisterJob("dabs", Cores::kOne, [&] { LayOurDabs(layer); });
    RegisterJob("dabs/libmypaint", Cores::kOne, [&] { LayPeerDabs(surface); });
    benchmark::RunSpecifiedBenchmarks(&times);
    mypaint_surface_unref(surface);
  }

  const double small = PaintingSession().TimeOfMove({1200, 1667});
  const double large = PaintingSession().TimeOfMove({8165, 12248});
  std::printf("from a move to its paint: %.2f ms in 2 megapixels, %.2f ms in 100\n", small, large);
  std::printf("dabs %.2f stroke %.2f\n", times.Milliseconds("dabs") / times.Milliseconds("dabs/libmypaint"),
              large / small);
  return testing::Test::HasFailure() ? 1 : 0;
}
