// The time from a double click on the design of a card until a JPEG of 24 megapixels is painted in it, beside
// the time that djpeg needs just to decode that file. The last line is the quotient.

#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "app/testing/editor_fixture.h"
#include "app/testing/program_process.h"
#include "app/testing/program_timing.h"
#include "document/image/new_layers.h"
#include "document/view/image_view.h"
#include "exchange/transfer/drops.h"
#include "framework/features/features.h"
#include "jpeg/testing/reference_tools.h"
#include "product/activities/activity.h"
#include "product/controller/product_app.h"

namespace {

constexpr int kRounds = 7;

// The whole program, started anew for each round.
class CardSession : public EditorFixture {
public:
  double TimeToMake(const std::filesystem::path& photo) {
    Start();
    Script script;
    const auto next = [] {
      ProductApp().CurrentActivity()->GoToStep(ProductApp().CurrentActivity()->Step() + 1);
    };
    const auto isPainted = [] { return ActiveImageView() && !IsImageDrawingPending(); };
    script.ResizeFrame({1080, 1920}).Click("Make a card").Click("Greeting card").Click("Fold");
    Play(script.Click("Small, like a book").Click("Design").Click("Show designs"));

    const auto start = std::chrono::steady_clock::now();
    double time = 0;
    script.DoubleClick(platform::Named("Birthday", "Choose a design")).WaitUntil(isPainted).Do(next).Do(next);
    script.Do([&] { GetFeatures().Shared<DropSignals>().filesDropped.Emit({&photo, 1}); });
    Play(script.WaitUntil(isPainted).Do([&] { time = MillisecondsSince(start); }));

    EXPECT_EQ(Application().Documents().All().size(), 1u);
    EXPECT_EQ(ClassifyColorFill(*Photo().ImageData()->GetLayerRef(1)), ColorFill::kOther);
    return time;
  }

private:
  void TestBody() override {}
};

double TimeOfDjpeg(const std::filesystem::path& photo) {
  const auto start = std::chrono::steady_clock::now();
  ProgramProcess process({"djpeg", "-outfile", "/dev/null", photo}, "/usr/bin/env");
  EXPECT_EQ(process.WaitForExit(), 0) << process.ErrorOutput();
  return MillisecondsSince(start);
}

}  // namespace

int main() {
  setenv("QT_QPA_PLATFORM", "offscreen:configfile=" OFFSCREEN_CONFIG, 1);
  const TemporaryFolder folder;
  const std::filesystem::path photo = folder / "photo.jpg";
  PutFile(photo, jpeg::Cjpeg(jpeg::MakePhoto(6000, 4000), "-quality 92"));

  // In turns, so that both meet the same load.
  std::vector<double> ours;
  std::vector<double> theirs;
  for (int round = 0; round < kRounds; ++round) {
    ours.push_back(CardSession().TimeToMake(photo));
    theirs.push_back(TimeOfDjpeg(photo));
  }

  std::printf("A folded card and a JPEG of 6000 x 4000 pixels (median of %d):\n", kRounds);
  std::printf("  brevanto, from the choice to the finished paint  %6.1f ms\n", Median(ours));
  std::printf("  djpeg, decoding only                             %6.1f ms\n", Median(theirs));
  std::printf("card %.2f\n", Median(ours) / Median(theirs));
  return testing::Test::HasFailure() ? 1 : 0;
}
