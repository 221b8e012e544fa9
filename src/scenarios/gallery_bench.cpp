// The time from Show Gallery until 30 thumbnails of 12-megapixel JPEGs are painted, none of them cached,
// beside as many vipsthumbnail processes as there are cores, sharing the same files. The last line is the
// quotient.

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <list>
#include <thread>

#include "app/testing/editor_fixture.h"
#include "app/testing/program_process.h"
#include "app/testing/program_timing.h"
#include "jpeg/testing/reference_tools.h"
#include "product/galleries/photo_gallery.h"

namespace {

constexpr LongPoint kCells = {3, 10};
constexpr int kRounds = 7;

// The whole program, started anew for each round.
class GallerySession : public EditorFixture {
public:
  double TimeToShow(const std::vector<ThumbEntry>& photos) {
    Start();
    UserGalleries().AddPhotos("My photos", photos);
    TQLFileThumbListView& list = PhotoGallery().List();
    const LongPoint around = PhotoGallery().Size() - list.SuperView()->Size();
    PhotoGallery().SetUserSize(list.SizeForCells(kCells) + around);
    Play(Script().ResizeFrame({768, 1366}));

    const auto start = std::chrono::steady_clock::now();
    ShowPhotoGallery();
    Application().RunLoopUntil([&] { return list.CountAwaitedPictures() == 0; });
    list.UpdateNow();
    const double time = MillisecondsSince(start);

    EXPECT_TRUE(list.GetVisibleRect().ContainsRect(list.GetCellRect(kCells.v * kCells.h - 1)));
    Play(Script().ExpectNoText("No preview"));
    return time;
  }

private:
  void TestBody() override {}
};

double TimeOfVips(const std::vector<ThumbEntry>& photos, const std::filesystem::path& folder) {
  const std::vector<std::string> command = {"vipsthumbnail", "--size",
                                            std::to_string(TQLFileThumbListView::kUsualThumbnailSide), "-o",
                                            folder / "small-%s.jpg"};
  std::vector shares(std::min<size_t>(std::thread::hardware_concurrency(), photos.size()), command);
  for (size_t index = 0; index < photos.size(); ++index)
    shares[index % shares.size()].push_back(photos[index].file);

  const auto start = std::chrono::steady_clock::now();
  std::list<ProgramProcess> processes;
  for (const auto& share : shares) processes.emplace_back(share, "/usr/bin/env");
  for (ProgramProcess& process : processes) EXPECT_EQ(process.WaitForExit(), 0) << process.ErrorOutput();
  return MillisecondsSince(start);
}

}  // namespace

int main() {
  setenv("QT_QPA_PLATFORM", "offscreen:configfile=" OFFSCREEN_CONFIG, 1);
  const TemporaryFolder folder;
  // As a camera writes it.
  const std::vector<uint8_t> file = jpeg::Cjpeg(jpeg::MakePhoto(4000, 3000), "-quality 92");
  std::vector<ThumbEntry> photos;
  for (int number = 0; number < kCells.v * kCells.h; ++number) {
    photos.push_back({folder / (std::to_string(number) + ".jpg"), std::to_string(number)});
    PutFile(photos.back().file, file);
  }

  // In turns, so that both meet the same load.
  std::vector<double> ours;
  std::vector<double> theirs;
  for (int round = 0; round < kRounds; ++round) {
    ours.push_back(GallerySession().TimeToShow(photos));
    theirs.push_back(TimeOfVips(photos, folder.Path()));
  }

  std::printf("%zu JPEGs of 4000 x 3000 pixels and %.1f MB each (median of %d):\n", photos.size(),
              static_cast<double>(file.size()) / 1e6, kRounds);
  std::printf("  the gallery, until all are painted  %6.1f ms\n", Median(ours));
  std::printf("  vipsthumbnail, one for each core    %6.1f ms\n", Median(theirs));
  std::printf("thumbnails %.2f\n", Median(ours) / Median(theirs));
  return testing::Test::HasFailure() ? 1 : 0;
}
