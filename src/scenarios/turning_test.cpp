// The Orientation menu, as the user goes about it.

#include <gmock/gmock.h>

#include <algorithm>
#include <string>
#include <vector>

#include "app/testing/program_fixture.h"
#include "codes/commands/canvas.h"
#include "core/scope_guard.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/services.h"
#include "framework/menus/menu_commands.h"
#include "testing/printers.h"

namespace {

using platform::Key;
using platform::KeyFor;
using platform::Script;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// Height first. The sides differ, so a turn that fails to swap them shows up, and both are odd, so
// there is a single middle row and column.
constexpr LongPoint kSize = {301, 523};
constexpr platform::Modifiers kControl{.control = true};
const std::vector<std::string> kTurnByAngle = {"Orientation", "Turn by an Angle"};

class TurningTest : public ProgramFixture {
protected:
  // The file has to exist before Open(), which starts the program with its name.
  TurningTest() {
    ReplaceFileContents(home.Path() / "beach.jpg", jpeg::Encode(jpeg::MakePhoto(kSize.h, kSize.v)));
    Open();
  }

  // Called again after End() for a second run with the same file.
  void Open() {
    Start({"beach.jpg"});
    Settle();
  }
  // Asks for the active view each time, so it also finds the new document after a restart.
  static TImageDocument& Photo() { return ActiveImageView()->Document(); }
};

// Each case follows one marked pixel through the turn, then goes through Undo, Redo and Undo
// again. The last Undo brings the photo back for the next case. For Turn Right, 301 by 523 becomes
// 523 by 301, and the top left corner moves to the top right: row 0, column 300.
TEST_F(TurningTest, EveryItemDoesWhatItSaysAndCanBeUndoneAndRedone) {
  const struct {
    std::string item;
    std::string name;
    LongPoint size;
    LongPoint topLeftGoesTo;
  } cases[] = {
      {"Turn Right", "Turn", {523, 301}, {0, 300}},
      {"Turn Left", "Turn", {523, 301}, {522, 0}},
      {"Turn Upside Down", "Turn", kSize, {300, 522}},
      {"Flip Left to Right", "Flip Left to Right", kSize, {0, 522}},
      {"Flip Top to Bottom", "Flip Top to Bottom", kSize, {300, 0}},
  };
  // Channel 0 becomes 0 but for one pixel in the corner, so the bounds of its content are the
  // place of that pixel. This is done directly on the channel and leaves no step to undo.
  Photo().GetChannelRef(0)->Fill(0);
  Photo().GetChannelRef(0)->FillRect({0, 0, 1, 1}, 255);
  const jpeg::Picture before = PictureOf(Photo());

  for (const auto& [item, name, size, topLeftGoesTo] : cases) {
    SCOPED_TRACE(item);
    Play(Script().ChooseMenu({"Orientation", item}));
    EXPECT_EQ(ActiveImageView()->ImageSize(), size);
    EXPECT_EQ(Photo().GetChannelRef(0)->GetContentBounds(0), LongRect::At(topLeftGoesTo, {1, 1}));
    const jpeg::Picture after = PictureOf(Photo());

    Play(Script().ChooseMenu({"Edit", "Undo " + name}).ChooseMenu({"Edit", "Redo " + name}));
    EXPECT_TRUE(PictureOf(Photo()) == after);
    EXPECT_TRUE(Photo().NeedsSaving());

    Play(Script().Press(KeyFor('z'), kControl));
    EXPECT_TRUE(PictureOf(Photo()) == before);
    EXPECT_EQ(ActiveImageView()->ImageSize(), kSize);
    EXPECT_FALSE(Photo().NeedsSaving());
  }
}

// Saving encodes the photo again, which alone can change pixels. So the turned photo is compared
// with one that was opened and saved without a turn, not with the original.
TEST_F(TurningTest, FourRightTurnsLeaveNoTraceInTheSavedPixels) {
  const std::filesystem::path unturned = home.Path() / "unturned.jpg";
  SavePhotoAs(*OpenPhoto(home.Path() / "beach.jpg"), unturned);
  const std::vector<uint8_t> opened = ReadFileContents(home.Path() / "beach.jpg");

  Script script;
  for (int i = 0; i < 4; ++i) script.Press(KeyFor('r'), kControl);
  Play(script.Press(KeyFor('s'), kControl));
  const std::vector<uint8_t> saved = ReadFileContents(home.Path() / "beach.jpg");
  // Shows that the file was really written; otherwise the comparison below could be made with the
  // old one.
  EXPECT_NE(saved, opened);
  EXPECT_TRUE(jpeg::Decode(saved) == jpeg::Decode(ReadFileContents(unturned)));
}

TEST_F(TurningTest, TheDialogTurnsEitherWayAndRemembersUntilTheNextRun) {
  Play(Script().ChooseMenu(kTurnByAngle).Type("45").Click("Cancel"));
  EXPECT_FALSE(Photo().NeedsSaving());

  // Gives the picture that 90 degrees to the left must match, and is undone before the dialog
  // opens.
  Play(Script().ChooseMenu({"Orientation", "Turn Left"}));
  const jpeg::Picture turnedLeft = PictureOf(Photo());
  Script script;
  script.Press(KeyFor('z'), kControl).ChooseMenu(kTurnByAngle);
  // 360 is refused with a message that names the largest angle, and after OK the dialog is still
  // open for the next entry.
  script.Type("360").Press(Key::kReturn).ExpectText("359.99").Click("OK");
  Play(script.Type("90").Click("To the left (anticlockwise)").Click("Turn"));
  EXPECT_TRUE(PictureOf(Photo()) == turnedLeft);

  // The turned photo was never saved, so the second run opens the same file. Return alone then has
  // to give the same picture, which shows that the direction is remembered along with the angle.
  End();
  Open();
  Play(Script().ChooseMenu(kTurnByAngle).ExpectText("90").Press(Key::kReturn));
  EXPECT_TRUE(PictureOf(Photo()) == turnedLeft);
}

TEST_F(TurningTest, ALongTurnShowsProgress) {
  Services& services = GetServices();
  // Each look at the clock moves it on by 20 ticks, so the work seems slow enough to show
  // progress, however fast the machine is.
  const ScopedValue slowMachine(services.ticks, [now = services.ticks()]() mutable { return now += 20; });
  std::vector<int> percents;
  std::vector<std::string> shownHalfway;
  const ScopedValue watcher(services.showProgressPercent,
                            [&, show = services.showProgressPercent](int percent) {
                              // The real display goes first, so that the texts collected at 50
                              // percent already include it.
                              show(percent);
                              percents.push_back(percent);
                              if (percent == 50) shownHalfway = platform::VisibleTexts();
                            });

  Play(Script().ChooseMenu(kTurnByAngle).Type("3").Press(Key::kReturn));
  // The new sides hold the whole tilted photo, rounded up: 301 * cos 3° + 523 * sin 3° = 327.96
  // gives 328, and 523 * cos 3° + 301 * sin 3° = 538.04 gives 539.
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{328, 539}));
  EXPECT_THAT(shownHalfway, Contains(HasSubstr("Turn 50")));
  EXPECT_THAT(percents, Contains(100));
  // The percentages may not fall before the first 100; what follows it is not looked at.
  EXPECT_TRUE(std::is_sorted(percents.begin(), std::ranges::find(percents, 100)));
  EXPECT_THAT(platform::VisibleTexts(), Not(Contains(HasSubstr("Turn"))));
}

// Stopping the work has to leave no step for Undo and must not be reported as an error.
TEST_F(TurningTest, EscapeLeavesThePhotoAsItWas) {
  const jpeg::Picture before = PictureOf(Photo());
  Play(Script().ChooseMenu(kTurnByAngle).Type("3").Press(Key::kReturn).PressDuringWork(Key::kEscape));
  EXPECT_TRUE(PictureOf(Photo()) == before);
  EXPECT_FALSE(Photo().NeedsSaving());
  EXPECT_FALSE(IsCommandEnabled(kCmdUndo));
  EXPECT_THAT(reportedAlerts, IsEmpty());
}

TEST_F(TurningTest, ATurnThatNeedsTooMuchRoomGivesOneAlert) {
  // 30,000 pixels wide before the turn, but 30000 * cos 3° + 1200 * sin 3° is about 30,022 after
  // it, which is over the limit that the alert names.
  const LongRect bounds = LongRect::OfSize({1200, 30000});
  ImageDataRef image = MakeCounted<TImageData>(bounds, ChannelLayout{ImageMode::kGreyscale, 8, 1});
  image->SetChannelRef(0, NewConstantPixelBuffer(bounds, 8, 0));
  Photo().ExchangeImageData(image);

  Script script;
  script.ChooseMenu(kTurnByAngle).Type("3").Press(Key::kReturn);
  Play(script.ExpectText("30,000 pixels").Click("OK"));
  EXPECT_EQ(reportedAlerts.size(), 1u);
  EXPECT_EQ(Photo().GetBounds(), bounds);
  EXPECT_FALSE(IsCommandEnabled(kCmdUndo));
}

// A bitmap of 1 bit can still be turned right, a greyscale photo of 16 bits can't, and neither can
// be turned by an angle.
TEST_F(TurningTest, OnlyPhotosOfEightBitsTurnByAnyAngle) {
  for (const auto& [mode, depth] : {std::pair{ImageMode::kBitmap, 1}, {ImageMode::kGreyscale, 16}}) {
    ImageDataRef image = MakeCounted<TImageData>(LongRect::OfSize(kSize), ChannelLayout{mode, depth, 1});
    image->SetChannelRef(0, NewConstantPixelBuffer(image->Bounds(), depth, 0));
    Photo().ExchangeImageData(image);
    // The image was exchanged without a command, so the menus have to be told to work out anew
    // what is enabled.
    InvalidateMenuState();
    Settle();
    EXPECT_EQ(IsCommandEnabled(kCmdRotateRight), depth == 1);
    EXPECT_FALSE(IsCommandEnabled(kCmdRotateByAngle));
  }
}

}  // namespace
