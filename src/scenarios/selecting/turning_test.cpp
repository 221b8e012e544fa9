// The Orientation menu, as the user goes about it.

#include <algorithm>

#include "app/testing/editor_fixture.h"
#include "commands/canvas/rotate_canvas.h"
#include "core/scope_guard.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/services.h"
#include "testing/printers.h"

namespace {

using platform::KeyFor;
using testing::Contains;
using testing::HasSubstr;

// Plays the turns and flips of the Orientation menu, and the dialog for other angles, on small
// photos drawn as sketches with one letter to a square. A test opens a photo through the fixture,
// plays a Script and compares the photo with the sketch or the size that should result. One test
// posts the rotate commands itself, and one swaps functions in Services to follow a long turn.
// Sizes are written height first, so {200, 400} is 400 pixels wide.
const Sketch kFlag = {"rgb", "k.y"};
const Sketch kFlagTurnedLeft = {"by", "g.", "rk"};
const std::vector<std::string> kTurnByAngle = {"Orientation", "Turn by an Angle"};

ImageDataRef BlankImage(LongPoint size, ImageMode mode, int depth) {
  ImageDataRef image = MakeCounted<TImageData>(LongRect::OfSize(size), ChannelLayout{mode, depth, 1});
  image->SetChannelRef(0, NewConstantPixelBuffer(image->Bounds(), depth, 0));
  return image;
}

using TurningTest = EditorFixture;

TEST_F(TurningTest, EveryItemDoesWhatItSaysAndCanBeUndoneAndRedone) {
  const struct {
    std::string item;
    std::string name;
    Sketch result;
  } cases[] = {
      {"Turn Right", "Turn", {"kr", ".g", "yb"}},
      {"Turn Left", "Turn", kFlagTurnedLeft},
      {"Turn Upside Down", "Turn", {"y.k", "bgr"}},
      {"Flip Left to Right", "Flip Left to Right", {"bgr", "y.k"}},
      {"Flip Top to Bottom", "Flip Top to Bottom", {"k.y", "rgb"}},
  };
  for (const auto& [item, name, result] : cases) {
    SCOPED_TRACE(item);
    OpenPhoto(kFlag, 101);
    // Three of the items share the undo name "Turn", so the name cannot tell which turn was made;
    // the sketch compared afterwards does.
    ExpectUndoAndRedo(name, Script().ChooseMenu({"Orientation", item}));
    ExpectPhoto(result);
    EXPECT_TRUE(Photo().NeedsSaving());
  }
}

TEST_F(TurningTest, APartThatStoodOutOfThePhotoFindsBackToItsPlace) {
  OpenPhoto({"rgby", "...."}, 100);
  Play(Script()
           .ChooseMenu({"Selections", "Select With", "Rectangle"})
           .Drag(InPhoto({0, 0}), InPhoto({99, 399})));
  // The selected top row, 100 high and 400 wide, is turned on its own and becomes 400 high, while
  // the photo keeps its 200 by 400. What stands out of the photo has to survive until the turn
  // back.
  Play(Script().ChooseMenu({"Orientation", "Turn Right"}));
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{200, 400}));
  Play(Script().ChooseMenu({"Orientation", "Turn Left"}));
  ExpectPhoto({"rgby", "...."});
}

TEST_F(TurningTest, FourRightTurnsLeaveNoTraceInTheSavedPixels) {
  const std::filesystem::path beach = home.Path() / "beach.jpg";
  const std::filesystem::path unturned = home.Path() / "unturned.jpg";
  const std::vector<uint8_t> opened = jpeg::Encode(jpeg::MakePhoto(523, 301));
  ReplaceFileContents(beach, opened);
  Start({"-u", "beach.jpg"});
  // The same file saved once without a turn, before the script overwrites beach.jpg. Comparing
  // with it leaves out the loss that another JPEG encoding brings anyway.
  SavePhotoAs(*::OpenPhoto(beach), unturned);

  Script script;
  for (int i = 0; i < 4; ++i) script.Press(KeyFor('r'), kControl);
  Play(script.Press(KeyFor('s'), kControl));
  EXPECT_NE(ReadFileContents(beach), opened);
  EXPECT_TRUE(jpeg::Decode(ReadFileContents(beach)) == jpeg::Decode(ReadFileContents(unturned)));
}

TEST_F(TurningTest, TheDialogTurnsEitherWayAndRemembersUntilTheNextRun) {
  OpenPhoto(kFlag);
  ExpectNoChange(Script().ChooseMenu(kTurnByAngle).Type("45").Click("Cancel"));

  Script script;
  script.ChooseMenu(kTurnByAngle).Type("360\n").ExpectText("359.99").Click("OK");
  Play(script.Type("90").Click("To the left (anticlockwise)").Click("Turn"));
  ExpectPhoto(kFlagTurnedLeft);

  // Ends the run, so the angle and the direction have to outlast it to be found in the dialog
  // below.
  End();
  OpenPhoto(kFlag);
  script.ChooseMenu(kTurnByAngle).ExpectText("90").ExpectChecked("To the left (anticlockwise)");
  Play(script.Press(Key::kReturn));
  ExpectPhoto(kFlagTurnedLeft);
}

TEST_F(TurningTest, ALongTurnShowsProgress) {
  OpenPhoto(kFlag, 100);
  Services& services = GetServices();
  // Each reading of the clock moves it on by 20 ticks, so the turn seems slow enough to show
  // progress however fast the machine is.
  const ScopedValue slowMachine(services.ticks, [now = services.ticks()]() mutable { return now += 20; });
  std::vector<int> percents;
  std::vector<std::string> shownHalfway;
  const ScopedValue watcher(services.showProgressPercent,
                            [&, show = services.showProgressPercent](int percent) {
                              // The usual function runs first, so that VisibleTexts below already
                              // finds the new percentage.
                              show(percent);
                              percents.push_back(percent);
                              if (percent == 50) shownHalfway = platform::VisibleTexts();
                            });

  Play(Script().ChooseMenu(kTurnByAngle).Type("3\n").ExpectNoText("Angle"));
  // From 200 by 300 at 3 degrees: 200 cos 3° + 300 sin 3° = 215.4 high and 300 cos 3° + 200 sin 3°
  // = 310.1 wide, both rounded up.
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{216, 311}));
  EXPECT_THAT(shownHalfway, Contains(HasSubstr("Turn 50")));
  EXPECT_THAT(percents, Contains(100));
  EXPECT_TRUE(std::is_sorted(percents.begin(), std::ranges::find(percents, 100)));
}

TEST_F(TurningTest, EscapeLeavesThePhotoAsItWas) {
  OpenPhoto(kFlag, 100);
  Script script;
  script.ChooseMenu(kTurnByAngle).Type("3\n").PressDuringWork(Key::kEscape);
  ExpectNoChange(script.ExpectGreyed({"Edit", "Undo"}));
}

TEST_F(TurningTest, ATurnThatNeedsTooMuchRoomGivesOneAlert) {
  OpenPhoto(BlankImage({1200, 30000}, ImageMode::kGreyscale, 8));
  Script script;
  // The turned photo would be 30000 cos 3° + 1200 sin 3° = 30021.7 pixels wide, just over the
  // limit that the alert names.
  script.ChooseMenu(kTurnByAngle).Type("3\n").ExpectText("30,000 pixels").Click("OK");
  ExpectNoChange(script.ExpectGreyed({"Edit", "Undo"}));
}

TEST_F(TurningTest, RightThenLeftQueuedTogetherGiveThePhotoBack) {
  OpenPhoto(kFlag, 101);
  PostEvent(NewRotateCommand(Photo(), kRightAngle));
  // Made while the photo still has its first shape but run after the right turn, so the command
  // must not depend on the size it saw when it was made.
  PostEvent(NewRotateCommand(Photo(), -kRightAngle));
  Settle();
  EXPECT_TRUE(Photo().NeedsSaving());
  ExpectPhoto(kFlag);
}

TEST_F(TurningTest, NoAngleIsNoChange) {
  OpenPhoto(kFlag);
  ExpectNoChange(Script().ChooseMenu(kTurnByAngle).Type("0\n").ExpectGreyed({"Edit", "Undo"}));
}

TEST_F(TurningTest, OnlyPhotosOfEightBitsTurnByAnyAngle) {
  OpenPhoto(BlankImage({30, 50}, ImageMode::kBitmap, 1));
  Play(Script().ExpectEnabled({"Orientation", "Turn Right"}).ExpectGreyed(kTurnByAngle));
  OpenPhoto(BlankImage({30, 50}, ImageMode::kGreyscale, 16));
  // At 16 bits even Turn Right is greyed, unlike at 1 bit.
  Play(Script().ExpectGreyed({"Orientation", "Turn Right"}).ExpectGreyed(kTurnByAngle));
}

}  // namespace
