// monkey FOLDER SEED [TURNS], run by scripts/monkey: one run of a user without a plan. All that it leaves is
// in the folder, which is emptied first. Ends with 0 when nothing was found.

#include <pthread.h>
#include <signal.h>
#include <time.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <optional>
#include <string>
#include <thread>

#include "app/startup.h"
#include "core/scope_guard.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "exchange/mail/mail_sender.h"
#include "foundation/settings/settings.h"
#include "framework/features/features.h"
#include "platform/event_loop.h"
#include "platform/host.h"
#include "platform/testing/monkey/random_user.h"
#include "platform/testing/screen.h"
#include "product/activities/activity_table.h"
#include "product/controller/product_app.h"
#include "product/controller/product_hooks.h"
#include "product/controls/strip.h"
#include "product/tips/tip_manager.h"
#include "scenarios/testing/monkey/cage.h"
#include "scenarios/testing/monkey/closing_watch.h"
#include "scenarios/testing/monkey/save_check.h"
#include "scenarios/testing/monkey/screen_check.h"
#include "scenarios/testing/monkey/undo_watch.h"
#include "tools/base/tool_box.h"

// handle_abort: so that whoever is stopped for hanging shows where. The limit is one of memory, in megabytes.
extern "C" const char* __asan_default_options() {
  return "handle_abort=1:quarantine_size_mb=64:hard_rss_limit_mb=4000:detect_leaks=1:print_legend=0";
}
extern "C" const char* __ubsan_default_options() {
  return "print_stacktrace=1";
}
// It links its tables by offsets, which the search for leaks cannot follow.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig";
}

namespace {

constexpr int kUsualTurns = 600;
// What the program believes to have, so that the machine doesn't matter.
struct Machine {
  int memory;    // in kilobytes
  int64_t disk;  // in bytes, for each file
};
constexpr Machine kUsualMachine = {512 << 10, 256 << 20};
constexpr Machine kPoorMachine = {8 << 10, 2 << 20};
// Work on larger photos takes too long under sanitisers.
constexpr int64_t kMostSamples = 64 << 20;

// Ends the process, with the place where it hangs, when the program neither rests nor looks at the user.
class Watchdog {
public:
  explicit Watchdog(const std::atomic<uint64_t>& pulse) : pulse_(pulse), watched_(pthread_self()) {
    pthread_getcpuclockid(watched_, &clock_);
    thread_ = std::jthread([this](const std::stop_token& stop) { Watch(stop); });
  }

private:
  static constexpr time_t kLongestWork = 300;  // of the processor, in seconds
  // Counted in looks, since on a busy machine this thread waits, too.
  static constexpr int kLongestStandstill = 1500;

  void Watch(const std::stop_token& stop) {
    uint64_t pulse = 0;
    time_t worked = 0;
    int looks = 0;
    while (!stop.stop_requested()) {
      std::this_thread::sleep_for(std::chrono::milliseconds(200));
      timespec used = {};
      clock_gettime(clock_, &used);
      if (pulse_ != pulse) {
        pulse = pulse_;
        worked = used.tv_sec;
        looks = 0;
      } else if (pulse != 0 && (used.tv_sec - worked > kLongestWork || ++looks > kLongestStandstill)) {
        std::fprintf(stderr, "FOUND: the program hangs here:\n");
        pthread_kill(watched_, SIGABRT);
        return;
      }
    }
  }

  const std::atomic<uint64_t>& pulse_;
  const pthread_t watched_;
  clockid_t clock_ = 0;
  std::jthread thread_;
};

class Monkey {
public:
  Monkey(uint64_t seed, const std::filesystem::path& folder)
      : user_(seed), seed_(seed), folder_(folder), log_(folder / "actions"), watchdog_(user_.Pulse()) {
    photos_ = PutSamplePhotos(folder / "Pictures");
    user_.words = photos_;
    user_.words.insert(user_.words.end(),
                       {"new.jpg", "new.kqd", "two words.tif", "new.png", "new.bmp", "new.pdf"});
    user_.note = [this](const std::string& action) { Note(action); };
    user_.giveUp = [this](const std::string& complaint) { GiveUp(complaint); };
    user_.atRest = [this](platform::Dice& dice) { return LookAround(dice); };
    kind_.StartTurn(seed, 0);
    likesGuide_ = kind_.Hits(50);
    isPoor_ = kind_.Hits(15);
    LimitFiles(TheMachine().disk);
  }

  void Play(int turns) {
    user_.Play(turns, [this] {
      while (!user_.IsOver()) RunProgram();
    });
  }

private:
  const Machine& TheMachine() const { return isPoor_ ? kPoorMachine : kUsualMachine; }

  void RunProgram() {
    Note("start of the program");
    const platform::Host host;
    SetUpSettingsFile();
    WriteAppSettingInt("APPLICATIONMEMORY", TheMachine().memory);
    Program program;
    program_ = &program;
    undo_.emplace();
    ProductApp().SetFullMenus(kind_.Hits(70));
    if (kind_.Hits(70)) TipManager().WantNoTips();
    GetServices().showAlert = [this, show = GetServices().showAlert](const AlertRequest& alert) {
      NoteAlert(alert);
      return show(alert);
    };
    GetProductHooks().keepChanges = [this, ask = GetProductHooks().keepChanges](auto& photo, auto fate) {
      closing_.NoteQuestion();
      return ask(photo, fate);
    };
    // The clock stands still while the program works, so its own looks at the clock must move it.
    GetServices().ticks = [looks = 0]() mutable {
      if (++looks % 4 == 0) platform::AdvanceClock(platform::kTickLength);
      return platform::TickCount();
    };
    // Else the menus would change when the answer comes.
    while (!GetFeatures().Shared<TMailSender>().WaitWhetherMailIsAvailable()) Note("wait for the desktop");
    program.Start({folder_ / "Pictures", {}});
    program.Editor().RunLoopUntil([] { return false; });
    Note("end of the program");
    program.SaveState();
    undo_.reset();
    program_ = nullptr;
  }

  // Between two actions, with nothing open.
  bool LookAround(platform::Dice& dice) {
    if (std::exchange(looksAtScreen_, false)) {
      if (const std::string complaint = CheckScreen(folder_ / "fresh.png"); !complaint.empty())
        GiveUp(complaint);
    }
    if (dice.Hits(8)) {
      user_.Wait(60);
      looksAtScreen_ = !isPoor_;
      return true;
    }
    CloseLargePhotos();
    closing_.Begin();
    if (dice.Hits(85) && !isPoor_) {
      if (const std::string complaint = undo_->Check(); !complaint.empty()) GiveUp(complaint);
      if (!undo_->Checked().empty()) Note("checked " + undo_->Checked());
    }
    undo_->Begin();
    if (dice.Hits(10)) CheckMergedImage();
    if (dice.Hits(4)) CheckSaving();
    const size_t open = Application().Documents().All().size();
    if (dice.Hits(open == 0 ? 40 : open < 4 ? 4 : 0)) {
      std::vector<std::string> chosen;
      for (int count = dice.Between(1, 2); count > 0; --count) chosen.push_back(dice.OneOf(photos_));
      if (dice.Hits(40)) chosen.insert(chosen.begin(), "-u");
      std::string names;
      for (const std::string& name : chosen) names += " " + name;
      Note("open" + names);
      program_->TakeOver({folder_ / "Pictures", chosen});
      return true;
    }
    if (dice.Hits(open == 0 ? 30 : open < 4 ? 3 : 0)) return OpenNewPhoto(dice), true;
    if (dice.Hits(15)) {
      TakeTool(dice);
      if (user_.DragOverPhoto()) return true;
    }
    // Much can be done only to what is selected.
    const TImageView* view = ActiveImageView();
    if (view && view->Document().Selection().HasSelection() && dice.Hits(30))
      return user_.ChooseFromMenuBar(), true;
    // Else the strip would be lost among all that the palettes hold.
    const bool isInActivity = ProductApp().CurrentActivity() != nullptr;
    if (!isInActivity && dice.Hits(likesGuide_ ? 15 : 3)) return StartActivity(), true;
    const int clicksInStrip = isInActivity ? 30 : 8;  // in percent
    if (dice.Hits(likesGuide_ ? 60 : clicksInStrip) && user_.ClickIn(ProductApp().Strip().PlatformWindow()))
      return true;
    if (dice.Hits(1)) return user_.DropFiles({folder_ / "Pictures" / dice.OneOf(photos_)}), true;
    return false;
  }

  void CloseLargePhotos() {
    constexpr int kDoNotSave = 3;
    const ScopedValue answer(GetServices().showAlert, [](const AlertRequest&) { return kDoNotSave; });
    for (TDocument* document : Application().Documents().All()) {
      auto* photo = dynamic_cast<TImageDocument*>(document);
      if (!photo || CountSamples(*photo) <= kMostSamples) continue;
      Note("close the large " + photo->GetTitle());
      photo->Close();
    }
  }

  // Null if there is none, or if it is too large to look at all of it.
  static TImageDocument* SmallPhoto() {
    TImageView* view = ActiveImageView();
    if (!view || Application().Modal().InModalState()) return nullptr;
    return CountSamples(view->Document()) > 1 << 20 ? nullptr : &view->Document();
  }

  void CheckMergedImage() {
    const TImageDocument* photo = SmallPhoto();
    if (!photo) return;
    if (const auto isFresh = IsMergedImageFresh(*photo); !isFresh)
      GiveUp(std::string("The screen shows what the photo no longer is: ") + isFresh.message());
  }

  void CheckSaving() {
    TImageDocument* photo = SmallPhoto();
    if (!photo) return;
    if (const std::string complaint = CheckSavedCopy(*photo, folder_ / "copy.kqd"); !complaint.empty())
      GiveUp(complaint);
  }

  // Larger than the files, and with more to it.
  void OpenNewPhoto(platform::Dice& dice) {
    constexpr ChannelLayout kLayouts[] = {kRGBLayout,
                                          {ImageMode::kRGB, 8, 4},
                                          {ImageMode::kGreyscale, 8, 1},
                                          {ImageMode::kCMYK, 8, 4},
                                          {ImageMode::kLab, 8, 3},
                                          {ImageMode::kIndexed, 8, 1},
                                          {ImageMode::kBitmap, 1, 1},
                                          {ImageMode::kGreyscale, 16, 1},
                                          {ImageMode::kRGB, 16, 3}};
    constexpr LongPoint kSizes[] = {{1, 1}, {1, 300}, {40, 30}, {120, 160}, {300, 200}};
    const ChannelLayout& layout = dice.Hits(50) ? kRGBLayout : dice.OneOf(kLayouts);
    const LongPoint size = dice.OneOf(kSizes);
    const bool isLayered = layout.depth == 8 && layout.mode != ImageMode::kIndexed && dice.Hits(50);
    Note("new photo, " + std::string(isLayered ? "with layers, " : "") + std::to_string(size.v) + " by " +
         std::to_string(size.h) + ", mode " + std::to_string(int(layout.mode)) + ", channels " +
         std::to_string(layout.channelCount));
    auto photo = isLayered ? NewLayeredDocument(size, 1, layout) : NewNoiseDocument(size, 1, layout);
    MakeViews(*photo);
    photo->ShowWindows();
    Application().Documents().Add(std::move(photo));
  }

  void TakeTool(platform::Dice& dice) {
    const auto tool =
        static_cast<ToolId>(dice.Hits(50) ? dice.Between(int(ToolId::kMarquee), int(ToolId::kWand))
                                          : dice.Between(0, int(ToolId::kSponge)));  // the last with a button
    Note("take tool " + std::to_string(int(tool)));
    SetCurrentTool(tool);
  }

  // Seeds that follow each other share the activities out among themselves.
  void StartActivity() {
    constexpr uint64_t kUsualStarts = 5;
    const auto all = AllActivities();
    const ButtonNumber button = all[(seed_ * kUsualStarts + startedActivities_++) % all.size()].button;
    if (!FindOfferedActivity(button)) return;
    Note("start activity " + std::to_string(button));
    ProductApp().DoCommand(button);
  }

  void NoteAlert(const AlertRequest& alert) {
    closing_.NoteQuestion();
    std::string text = "alert " + std::to_string(alert.number) + " (" + std::to_string(alert.value) + ")";
    for (const std::string& part : alert.texts) text += " " + part;
    Note(text);
    if (alert.value == kErrProgramError) GiveUp("The program reports an error of its own.");
  }

  void Note(const std::string& action) { log_ << user_.Turn() << " " << action << std::endl; }

  [[noreturn]] void GiveUp(const std::string& complaint) {
    Note("FOUND: " + complaint);
    std::cerr << "FOUND: " << complaint << std::endl;
    platform::SaveScreenshot(folder_ / "screen.png");
    std::_Exit(EXIT_FAILURE);
  }

  platform::RandomUser user_;
  const uint64_t seed_;
  platform::Dice kind_;
  bool likesGuide_ = false;
  bool isPoor_ = false;  // then there may be no room to undo something, or to draw all layers
  const std::filesystem::path folder_;
  std::ofstream log_;
  std::vector<std::string> photos_;
  uint64_t startedActivities_ = 0;
  Program* program_ = nullptr;
  std::optional<UndoWatch> undo_;  // while the program runs
  ClosingWatch closing_{folder_, [this](const std::string& complaint) { GiveUp(complaint); }};
  bool looksAtScreen_ = false;
  Watchdog watchdog_;
};

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) return 2;
  const std::filesystem::path folder = argv[1];
  const uint64_t seed = std::strtoull(argv[2], nullptr, 10);
  const int turns = argc > 3 ? std::atoi(argv[3]) : kUsualTurns;
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
  LockIn(folder);
  Monkey(seed, folder).Play(turns);
}
