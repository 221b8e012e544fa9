// Turns a 24-megapixel colour photo with our commands, and with pixman, whose bilinear filter does less work
// than our cubic one. The last line gives our wall time over theirs, on all cores and on one.

#include <pixman.h>

#include <cmath>
#include <cstdio>
#include <memory>
#include <numbers>
#include <string>
#include <vector>

#include "commands/canvas/rotate_canvas.h"
#include "document/testing/test_documents.h"
#include "framework/features/features.h"
#include "testing/best_times.h"

namespace {

// The height comes first: 4000 rows of 6000 pixels.
constexpr LongPoint kSize = {4000, 6000};

// Given null, pixman allocates the pixels itself and frees them with the image; otherwise they
// stay the caller's. The stride is in bytes, four to a pixel.
auto NewPixmanImage(LongPoint size, uint32_t* pixels) {
  return std::unique_ptr<pixman_image_t, decltype(&pixman_image_unref)>(
      pixman_image_create_bits_no_clear(PIXMAN_x8r8g8b8, size.h, size.v, pixels, size.h * 4),
      pixman_image_unref);
}

void TurnWithPixman(std::vector<uint32_t>& pixels, Angle angle) {
  const LongPoint size = RotatedSize(kSize, angle);
  const double radians = angle * std::numbers::pi / kStraightAngle;
  // To 16.16, so 0.5 becomes 32768.
  const auto fixed = [](double value) {
    return static_cast<pixman_fixed_t>(std::lround(value * pixman_fixed_1));
  };
  pixman_transform_t transform;
  // Pixman's transform leads from the target back to the source. A target point is therefore moved
  // so that the middle is the origin, turned the opposite way, hence the negative sine, and moved
  // to the middle of the source.
  pixman_transform_init_translate(&transform, fixed(-size.h / 2.0), fixed(-size.v / 2.0));
  pixman_transform_rotate(&transform, nullptr, fixed(std::cos(radians)), fixed(-std::sin(radians)));
  pixman_transform_translate(&transform, nullptr, fixed(kSize.h / 2.0), fixed(kSize.v / 2.0));

  const auto from = NewPixmanImage(kSize, pixels.data());
  pixman_image_set_transform(from.get(), &transform);
  pixman_image_set_filter(from.get(), PIXMAN_FILTER_BILINEAR, nullptr, 0);
  // The new target lives until the end of this statement, so its allocation counts in the time, as
  // it does in our command.
  pixman_image_composite32(PIXMAN_OP_SRC, from.get(), nullptr, NewPixmanImage(size, nullptr).get(), 0, 0, 0,
                           0, 0, 0, size.h, size.v);
}

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  const Features features;
  const auto photo = NewNoiseDocument(kSize);
  std::vector<uint32_t> pixels(kSize.v * kSize.h, 0x406080);

  const auto race = [&](const std::string& task, Angle angle) {
    // The jobs run after race has returned, so the angle is copied; the photo belongs to main and
    // may be captured by reference.
    const auto ours = [&, angle] {
      const auto command = NewRotateCommand(*photo, angle);
      command->DoIt();
      // Brings the photo back to its old size for the next round. Our time thus includes the undo.
      command->UndoIt();
    };
    RegisterJob(task + "/pixman", Cores::kOne, [&, angle] { TurnWithPixman(pixels, angle); });
    RegisterJob(task + "/ours", Cores::kAll, ours);
    RegisterJob(task + "/ours-one-core", Cores::kOne, ours);
  };
  race("quarter", kRightAngle);
  race("slant", 300);

  BestTimes times;
  benchmark::RunSpecifiedBenchmarks(&times);
  const auto ratio = [&](const std::string& task, const std::string& contestant) {
    // Below 1 we are faster: 0.50 is half of pixman's time. Both of our runs are held against the
    // same run of pixman on one core.
    return times.Milliseconds(task + "/" + contestant) / times.Milliseconds(task + "/pixman");
  };
  std::printf("quarter %.2f slant %.2f quarter1 %.2f slant1 %.2f\n", ratio("quarter", "ours"),
              ratio("slant", "ours"), ratio("quarter", "ours-one-core"), ratio("slant", "ours-one-core"));
}
