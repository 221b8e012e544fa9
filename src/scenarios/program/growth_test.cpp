// An afternoon's work must leave the program as small as it was.

#include <malloc.h>

#include <algorithm>
#include <limits>
#include <vector>

#include "app/testing/editor_fixture.h"
#include "document/formats/format_list.h"
#include "framework/windows/window_list.h"
#include "pixels/store/virtual_memory.h"

namespace {

// What a photo takes while it is open, and gives back.
struct Holdings {
  int64_t tiles;  // in bytes
  int64_t openFiles;
  int64_t threads;
  int64_t heap;  // in bytes; nothing under a sanitiser, which finds leaks by itself

  static Holdings Now() {
    const auto count = [](const char* folder) {
      return std::distance(std::filesystem::directory_iterator(folder), {});
    };
    return {TVirtualMemory::Current()->GetVMUsage().used, count("/proc/self/fd"), count("/proc/self/task"),
            static_cast<int64_t>(mallinfo2().uordblks)};
  }
};

class GrowthTest : public EditorFixture {
protected:
  void WorkOnPhoto(const std::string& name) {
    program->TakeOver({home.Path(), {"-u", name}});
    Play(Script()
             .WaitUntil([] { return !DocumentWindows().empty(); }, "the photo")
             .ChooseMenu({"Orientation", "Turn Right"})
             .ChooseMenu({"Effects", "Negative"})
             .ChooseMenu({"Edit", "Undo Negative"})
             .ChooseMenu({"Tools", "Brush"})
             .Click("Hard, 12 pixels"));
    Play(Script()
             .Drag(InPhoto({20, 20}), InPhoto({60, 60}))
             .ChooseMenu({"Edit", "Select All"})
             .ChooseMenu({"Edit", "Copy"})
             .ChooseMenu({"Edit", "Paste"})
             .ChooseMenu({"Layers", "Merge All"})
             .ChooseMenu({"Tools", "Add Words"})
             .Type("Hi")
             .Click("OK")
             .ChooseMenu({"File", "Save"})
             .ChooseMenu({"File", "Close"}));
    ASSERT_TRUE(Application().Documents().All().empty());
  }
};

TEST_F(GrowthTest, OpeningEditingSavingAndClosingLeavesNothingBehind) {
  OpenPhoto({"rgb", "kcy"}, 100);
  const TFileFormat& format = *GetFileFormatAt(kNativeFormatId);
  const std::string name = "photo." + format.GetExtensions().front().LowerCaseText();
  Photo().GetFileHandler().SaveTo(home.Path() / name, format.CloneFormat(), SaveKind::kCopy);
  Play(Script().ChooseMenu({"File", "Close"}));

  for (int round = 0; round < 2; ++round) WorkOnPhoto(name);  // fills the caches
  std::vector<Holdings> held{Holdings::Now()};
  for (int round = 0; round < 5; ++round) {
    WorkOnPhoto(name);
    held.push_back(Holdings::Now());
  }

  // A pool may start another of its threads at any time. What a photo leaves behind comes with every photo.
  const auto leastGrowth = [&](int64_t Holdings::*thing) {
    int64_t least = std::numeric_limits<int64_t>::max();
    for (size_t i = 1; i < held.size(); ++i) least = std::min(least, held[i].*thing - held[i - 1].*thing);
    return least;
  };
  EXPECT_LE(leastGrowth(&Holdings::tiles), 0);
  EXPECT_LE(leastGrowth(&Holdings::openFiles), 0);
  EXPECT_LE(leastGrowth(&Holdings::threads), 0);
  constexpr int64_t kRoomForCaches = 100'000;
  EXPECT_LT(leastGrowth(&Holdings::heap), kRoomForCaches);
}

}  // namespace
