// Photos on their way into the program and out of it, as the user goes about it. With "-u" a JPEG keeps its
// file, as it otherwise does from its first Save on.

#include "formats/testing/photo_files.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "app/testing/program_fixture.h"
#include "codes/app.h"
#include "core/scope_guard.h"
#include "document/image/image_document.h"
#include "document/saving/open_hooks.h"
#include "document/view/image_view.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/settings/recent_files.h"
#include "foundation/settings/settings.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/window_list.h"

namespace {

namespace fs = std::filesystem;
using platform::Key;
using platform::KeyFor;
using platform::Script;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// Plays menu choices, keys and clicks to the running program and then judges it by its open
// documents, its alerts and the bytes on disk. The fixture writes three JPEGs with the same bytes
// into the home folder; a test adds files of its own and names them to Start, as on a command
// line, or picks them in the dialog. TakeOver hands more files to the program while it runs, as a
// later start does. Files named to either are opened only while a script plays, so a test has to
// Play before it looks at ActivePhoto.
constexpr LongPoint kLying = {40, 60};
// LongPoint takes the vertical first: {40, 60} is 40 high and 60 wide, which is why MakePhoto gets
// h before v and the dialog says "60 × 40 pixels". Turn Right leads from kLying to kStanding and
// the next one back again, so a size tells whether the number of turns was odd or even.
constexpr LongPoint kStanding = {60, 40};
const std::vector<std::string> kTurn = {"Orientation", "Turn Right"};

// Keeps the order of the document list. ElementsAre compares that order too, so a test has to
// expect the titles in it.
std::vector<std::string> OpenTitles() {
  std::vector<std::string> titles;
  for (const TDocument* document : Application().Documents().All()) titles.push_back(document->GetTitle());
  return titles;
}

// Follows the active view without a check, so a photo must already be in front when this is
// called.
TImageDocument& ActivePhoto() {
  return ActiveImageView()->Document();
}

class PhotoFilesTest : public ProgramFixture {
protected:
  // The body runs after the members are initialised, so photo is already encoded here although it
  // is declared further down.
  PhotoFilesTest() {
    for (const char* name : {"a.jpg", "b.jpg", "Tom & Ann.jpg"}) ReplaceFileContents(PathOf(name), photo);
  }

  fs::path PathOf(const std::string& name) const { return home.Path() / name; }
  // Opens the file anew from disk, so the size is that of what was written and not of what the
  // open document holds.
  LongPoint SavedSize(const std::string& name) const { return OpenPhoto(PathOf(name))->GetBounds().Size(); }
  // Compares the bytes, so a file written again with other bytes counts as touched even if its
  // picture looks the same.
  bool IsUntouched(const std::string& name) const { return ReadFileContents(PathOf(name)) == photo; }

  const std::vector<uint8_t> photo = jpeg::Encode(jpeg::MakePhoto(kLying.h, kLying.v));
};

TEST_F(PhotoFilesTest, TheDialogPreviewsAndOpensSeveral) {
  // The first 100 bytes of a JPEG are too few for a preview. The dialog has to say so in its own
  // place, without an alert, which the empty reportedAlerts confirms.
  ReplaceFileContents(PathOf("broken.jpg"), std::span(photo).first(100));
  Start();
  // The dialog opens in this folder, so the script can click the files by name.
  WriteAppSettingString("LastFolder", home.Path().native());
  Play(Script().ChooseMenu({"File", "Open"}).Press(Key::kEscape));
  Play(Script()
           .Press(KeyFor('o'), {.control = true})
           .Click("broken.jpg")
           .ExpectText("No preview")
           .Click("a.jpg")
           .ExpectText("60 × 40 pixels")
           .Press(Key::kRight, {.shift = true})
           .Click("Open"));
  EXPECT_THAT(reportedAlerts, IsEmpty());
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg", "b.jpg"));
  // The file opened last comes first, which makes a.jpg the second entry. Alt+F and then 2
  // therefore opens it again after Close All.
  EXPECT_THAT(GetRecentFiles(), ElementsAre(PathOf("b.jpg"), PathOf("a.jpg")));

  Play(Script().ChooseMenu({"Window", "Close All"}).Press(KeyFor('f'), {.alt = true}).Press(KeyFor('2')));
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg"));
}

TEST_F(PhotoFilesTest, AnActivityHasItsSayInWhatIsOpened) {
  std::vector<std::string> seen;
  // Of these, lost.jpg is not on disk and a.jpg is named twice. The takeOverFile hook claims the
  // first, the second a.jpg adds no document, and the remaining two are turned down in one alert.
  Start({"lost.jpg", "a.jpg", "a.jpg", "b.jpg", "Tom & Ann.jpg"});
  AddRecentFile(PathOf("b.jpg"));
  // Each ScopedValue puts the former hook back at the end of the test. Setting them after Start is
  // early enough, because the files are opened during the Play below.
  const ScopedValue one(GetOpenHooks().allowsAnotherDocument, [] { return false; });
  const ScopedValue taking(GetOpenHooks().takeOverFile,
                           [&](const fs::path& path) { return path == PathOf("lost.jpg"); });
  const ScopedValue normalizing(GetOpenHooks().normalize, [&](TImageDocument& document) {
    seen.push_back(document.GetTitle());
    return true;
  });
  Play(Script().ExpectText("works on one photo").Click("OK").ExpectGreyed({"Window", "Tile"}));
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg"));
  // A recent file would be another document, so the command is disabled while the hook allows none
  // and is enabled again once the photo is closed.
  EXPECT_FALSE(IsCommandEnabled(kCmdFirstRecentFile));

  Play(Script().ChooseMenu({"File", "Close"}));
  EXPECT_TRUE(IsCommandEnabled(kCmdFirstRecentFile));
  program->TakeOver({home.Path(), {"-u", "b.jpg"}});
  Play(Script().WaitUntil([] { return !DocumentWindows().empty(); }));
  // b.jpg came with "-u" and was not handed to normalize, so the list still holds only the title
  // from the first start.
  EXPECT_THAT(seen, ElementsAre("a.jpg"));
}

TEST_F(PhotoFilesTest, WhateverIsWrongWithAFileIsOneAlertThatNamesIt) {
  ReplaceFileContents(PathOf("empty.jpg"), {});
  ReplaceFileContents(PathOf("text.jpg"), std::vector<uint8_t>(100, 'x'));
  ReplaceFileContents(PathOf("cut.jpg"), std::span(photo).first(100));
  fs::create_directory(PathOf("folder.jpg"));
  const std::vector<std::string> bad = {"empty.jpg", "text.jpg", "cut.jpg", "folder.jpg", "lost.jpg"};

  std::vector<std::string> arguments = {"a.jpg", "b.jpg"};
  // The order becomes a.jpg, the five bad names, b.jpg. That b.jpg still opens shows that the
  // failures do not end the run, and the script below expects their alerts in the order of the
  // names.
  arguments.insert(arguments.begin() + 1, bad.begin(), bad.end());
  Start(arguments);
  Script script;
  for (const std::string& name : bad)
    script.ExpectText("Could not open").ExpectText(name).Press(Key::kReturn);
  Play(script);
  EXPECT_EQ(reportedAlerts.size(), bad.size());
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg", "b.jpg"));
}

TEST_F(PhotoFilesTest, APhotoThatIsRefusedWithAnAlertOfItsOwnDoesNotStopTheOthers) {
  // Stands between two good photos, so that b.jpg shows that the refusal ends with its own file.
  ReplaceFileContents(PathOf("inks.jpg"), jpeg::Encode(jpeg::MakePhoto(40, 30, 4)));
  Start({"a.jpg", "inks.jpg", "b.jpg"});
  Play(Script().ExpectText("Could not open “inks.jpg”").Press(Key::kReturn));
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg", "b.jpg"));
}

TEST_F(PhotoFilesTest, TooManyPhotosAreOneAlert) {
  std::vector<std::string> names;
  // The size is read before the new name is added, so the files are 1.jpg, 2.jpg and so on. Three
  // more are made than there may be windows, and those left over have to share one alert.
  while (names.size() < kMaxDocumentWindows + 3) {
    fs::copy_file(PathOf("a.jpg"), PathOf(names.emplace_back(std::to_string(names.size() + 1) + ".jpg")));
  }
  Start(names);
  Play(Script().ExpectText("Could not open").ExpectText("31.jpg").Press(Key::kReturn));
  EXPECT_EQ(reportedAlerts.size(), 1u);
  EXPECT_EQ(OpenTitles().size(), kMaxDocumentWindows);
  EXPECT_FALSE(IsCommandEnabled(kCmdOpen));
}

TEST_F(PhotoFilesTest, TheFrameAndTheWindowMenuNameThePhotos) {
  Start({"a.jpg", "Tom & Ann.jpg"});
  Play(Script()
           .ExpectText("Tom & Ann.jpg – Quillamoren Brevanto")
           .ChooseMenu({"Window", "1 a.jpg"})
           .ExpectText("a.jpg – Quillamoren Brevanto")
           .ExpectText(" KB in memory"));
  // A reference and not a copy: after the photos are closed it shows the menu as it is then, with
  // Close All as the last item.
  const auto& items = GetMenuRecord(kMenuWindow).items;
  // In a menu text "&" marks the next character as the key to press, here the 2, so the one in the
  // file's name has to be doubled to be shown.
  EXPECT_EQ(items.back().text, "&2 Tom && Ann.jpg");
  EXPECT_FALSE(items.back().checked);
  EXPECT_TRUE(items.end()[-2].checked);

  Play(Script().ChooseMenu({"File", "Close"}).ExpectText("Ann.jpg – ").ChooseMenu({"File", "Close"}));
  EXPECT_THAT(platform::VisibleTexts(), Contains("Quillamoren Brevanto"));
  EXPECT_EQ(items.back().command, kCmdCloseAll);
  EXPECT_FALSE(IsCommandEnabled(kCmdCloseAll));
}

TEST_F(PhotoFilesTest, TheFrameNamesThePhotoInFrontAlsoUnderAnAlert) {
  // The check runs only when Play reaches its step, long after expectTitle has returned, so the
  // returned lambda holds its own copy of the name.
  const auto expectTitle = [](std::string photoName) {
    return [=] { EXPECT_THAT(platform::FrameTexts(), Contains(photoName + " – Quillamoren Brevanto")); };
  };
  Start({"a.jpg", "b.jpg", "missing.jpg"});
  Script script;
  script.ExpectText("missing.jpg").Do(expectTitle("b.jpg")).Click("OK");
  script.ChooseMenu({"Window", "1 a.jpg"}).ChooseMenu(kTurn).ChooseMenu({"Window", "2 b.jpg"});
  // b.jpg is in front when Exit is chosen, but the changed photo is a.jpg. The question brings
  // that one forward, and the frame has to name it while the question is still open.
  script.ChooseMenu({"File", "Exit"}).ExpectText("Save your changes").Do(expectTitle("a.jpg"));
  Play(script.Click("Cancel"));
}

TEST_F(PhotoFilesTest, ALaterStartWaitsForTheDialogAndOpensNothingTwice) {
  // The link's target is relative to its own folder, so it leads to the a.jpg that is already
  // open. Naming link.jpg must add no document and only bring a.jpg to the front.
  fs::create_symlink("a.jpg", PathOf("link.jpg"));
  Start({"a.jpg"});
  Play(Script()
           .ChooseMenu({"File", "Open"})
           .ExpectText("All photos")
           .Do([&] {
             // Called while the Open dialog is up. The next step still finds a.jpg alone; b.jpg
             // appears only after Cancel.
             program->TakeOver({home.Path(), {"b.jpg", "link.jpg"}});
           })
           .Do([] { EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg")); })
           .Click("Cancel"));
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg", "b.jpg"));
  EXPECT_EQ(ActivePhoto().GetTitle(), "a.jpg");
}

TEST_F(PhotoFilesTest, SaveAsksNothingAndRevertAsksFirst) {
  Start({"-u", "a.jpg"});
  Play(Script().ChooseMenu(kTurn).Press(KeyFor('s'), {.control = true}));
  EXPECT_EQ(SavedSize("a.jpg"), kStanding);

  // The file was saved after the first turn and is standing, while this second turn makes the open
  // photo lie again. The size thus tells whether Revert has gone back to the file.
  Play(Script().ChooseMenu(kTurn).ChooseMenu({"File", "Revert"}).Click("Cancel"));
  EXPECT_EQ(ActivePhoto().GetBounds().Size(), kLying);
  Play(Script().ChooseMenu({"File", "Revert"}).Click("Revert"));
  EXPECT_EQ(ActivePhoto().GetBounds().Size(), kStanding);
  EXPECT_FALSE(ActivePhoto().NeedsSaving());
}

TEST_F(PhotoFilesTest, SaveAsMovesOnToTheNewFileAndACopyDoesNot) {
  Start({"a.jpg"});
  Play(Script()
           .ChooseMenu(kTurn)
           .ChooseMenu({"File", "Save a Copy"})
           .Click("Save")
           .ExpectText("Save as JPEG")
           .Click("Save"));
  EXPECT_EQ(SavedSize("a copy.jpg"), kStanding);
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg"));
  EXPECT_TRUE(ActivePhoto().IsChanged());

  Play(Script()
           .ChooseMenu({"File", "Save As"})
           .Type("b\n")
           .Click("Replace")
           .ExpectText("Save as JPEG")
           .Click("Save")
           .ExpectText("b.jpg – Quillamoren Brevanto"));
  // One alert for both saves: "a copy.jpg" was a free name, and only b.jpg had to be replaced.
  EXPECT_EQ(reportedAlerts.size(), 1u);
  EXPECT_EQ(SavedSize("b.jpg"), kStanding);
  EXPECT_TRUE(IsUntouched("a.jpg"));
  EXPECT_FALSE(ActivePhoto().NeedsSaving());
  // Neither a.jpg nor the copy is listed, only the file that the document has moved on to.
  EXPECT_THAT(GetRecentFiles(), ElementsAre(PathOf("b.jpg")));
}

TEST_F(PhotoFilesTest, APhotoIsSafeInAJpegUntilTheNextChange) {
  Start({"a.jpg"});
  const std::vector<std::string> exportJpeg = {"File", "Export", "JPEG"};
  Play(Script().ChooseMenu(kTurn).ChooseMenu(exportJpeg).Click("Save").ExpectText("as JPEG").Click("Save"));
  EXPECT_EQ(SavedSize("a copy.jpg"), kStanding);
  EXPECT_FALSE(ActivePhoto().NeedsSaving());

  Play(Script().ChooseMenu(kTurn));
  EXPECT_TRUE(ActivePhoto().NeedsSaving());
  // Control+Z undoes at the first press and redoes at the second. Undoing returns to the state
  // that was exported, which needs no saving; redoing brings back the later turn, which does.
  for (const bool isRedo : {false, true}) {
    Play(Script().Press(KeyFor('z'), {.control = true}));
    EXPECT_EQ(ActivePhoto().NeedsSaving(), isRedo);
  }
  Play(Script().ChooseMenu({"File", "Close"}).ExpectText("they are lost").Click("Cancel"));

  // It still stands for itself, and not for the file that it came from.
  Play(Script().ChooseMenu(exportJpeg).Click("Save").ExpectText("as JPEG").Click("Save"));
  program->TakeOver({home.Path(), {"a.jpg"}});
  // A second document opens here, whereas an unchanged a.jpg is only brought to the front, as the
  // test of a later start shows. Close All then asks nothing, since the export holds the last
  // change.
  Play(Script().WaitUntil([] { return OpenTitles().size() == 2; }));
  Play(Script().ChooseMenu({"Window", "Close All"}));
  EXPECT_THAT(OpenTitles(), IsEmpty());
}

TEST_F(PhotoFilesTest, AFileThatAnotherProgramHasChangedIsOpenedAfresh) {
  Start({"a.jpg"});
  // The photo must have been read before its file is replaced. Otherwise the first reading could
  // already find the new picture, and nothing would be shown about opening it afresh.
  Play(Script().WaitUntil([] { return ActiveImageView() != nullptr; }));
  ReplaceFileContents(PathOf("a.jpg"), jpeg::Encode(jpeg::MakePhoto(kStanding.h, kStanding.v)));
  program->TakeOver({home.Path(), {"a.jpg"}});
  Play(Script().WaitUntil([] { return ActivePhoto().GetBounds().Size() == kStanding; }));
}

TEST_F(PhotoFilesTest, WhatStandsBehindAPictureIsNotReplacedUnasked) {
  std::vector<uint8_t> twoPictures = photo;
  // A second JPEG follows the end of the first. The file opens as one picture, and writing that
  // back would drop the rest, so Save has to ask.
  twoPictures.insert(twoPictures.end(), photo.begin(), photo.end());
  ReplaceFileContents(PathOf("a.jpg"), twoPictures);
  Start({"-u", "a.jpg"});
  Script script;
  script.ChooseMenu(kTurn).ChooseMenu({"File", "Save"}).ExpectText("holds more").Press(Key::kEscape);
  script.ChooseMenu({"File", "Save"})
      .Click("Use a New Name")
      .Click("Save")
      .ExpectText("as JPEG")
      .Click("Save");
  // The save before has taken "a copy.jpg", so the next name proposed is "a copy 2.jpg".
  script.ChooseMenu({"File", "Save As"}).Type("a\n").Click("Replace").Click("Use a New Name");
  Play(script.ExpectText("a copy 2.jpg").Click("Cancel"));
  EXPECT_EQ(SavedSize("a copy.jpg"), kStanding);
  EXPECT_EQ(ReadFileContents(PathOf("a.jpg")), twoPictures);

  // Goes on with the same script, which relies on played steps being gone from it. After Replace
  // Anyway the file holds one picture, so the last Save asks nothing, and the second turn has
  // brought the photo back to kLying.
  script.ChooseMenu({"File", "Save As"}).Type("a\n").Click("Replace").Click("Replace Anyway");
  Play(script.ExpectText("as JPEG").Click("Save").ChooseMenu(kTurn).ChooseMenu({"File", "Save"}));
  EXPECT_EQ(SavedSize("a.jpg"), kLying);
}

TEST_F(PhotoFilesTest, StrayBytesBetweenTheSegmentsOfAJpegDoNoHarm) {
  std::vector<uint8_t> stray = photo;
  // Offset 2 is just behind the JPEG's two-byte start marker, so the first segment moves from 2 to
  // 5 with the stray bytes in front of it.
  stray.insert(stray.begin() + 2, {0, 'x', 7});
  ReplaceFileContents(PathOf("a.jpg"), stray);
  ReplaceFileContents(PathOf("b.jpg"), std::span(stray).first(40));
  Start({"a.jpg", "b.jpg"});
  Play(Script().ExpectText("The JPEG file is incomplete").Click("OK"));
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg"));
}

TEST_F(PhotoFilesTest, TheDialogSaysWhichNotesATypeOfFileCannotKeep) {
  Start({"a.jpg"});
  Play(Script().ExpectText("a.jpg – "));
  TImageCaption caption;
  caption.text = "Ann";
  // One byte makes a field non-empty, and that is enough here: every dialog below ends in Cancel,
  // so the contents are not written to a file.
  const PhotoDetails date{.exif = {1}}, profile{.colorProfile = {1}};
  const PhotoDetails all{.exif = {1}, .xmp = "x", .colorProfile = {1}};
  // Each row holds what the photo carries, the type chosen and the words for what would be lost.
  // EPS gets a caption and a colour profile but names only the profile, so it keeps the caption.
  const struct {
    PhotoDetails details;
    std::optional<TImageCaption> caption;
    const char* type;
    const char* missing;  // null: nothing
  } cases[] = {
      {{}, {}, "BMP (*.bmp)", nullptr},
      {date, {}, "BMP (*.bmp)", "photo’s details such as date and place."},
      {all, caption, "PICT (*.pic;*.pct)",
       "photo’s description, colour profile and details such as date and place."},
      {profile, caption, "EPS (*.eps)", "photo’s colour profile."},
      {all, caption, "PNG (*.png)", nullptr},
      {all, caption, "TIFF (*.tif)", nullptr},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.type);
    // Written straight into the open photo, replacing what the row before has left there; an empty
    // caption clears the old one.
    ActivePhoto().Properties().foreign.details = each.details;
    ActivePhoto().Properties().caption = each.caption;
    Script script;
    script.ChooseMenu({"File", "Save As"}).ExpectNoText("can’t keep").Click("Type").Click(each.type);
    each.missing ? script.ExpectText(each.missing) : script.ExpectNoText("can’t keep");
    Play(script.Click("Cancel"));
  }
}

TEST_F(PhotoFilesTest, CancelAtAnyStepOfSavingCancels) {
  Start({"a.jpg"});
  Play(Script().ChooseMenu(kTurn));
  for (const char* command : {"Save As", "Save a Copy"}) {
    Play(Script().ChooseMenu({"File", command}).Type("b").Click("Cancel"));
    // Cancel at the question about replacing leads back to the name, which needs an Escape of its
    // own. Cancel at the JPEG options, in the script after this one, ends the whole save.
    Play(Script()
             .ChooseMenu({"File", command})
             .Type("b\n")
             .ExpectText("Replace")
             .Click("Cancel")
             .Press(Key::kEscape));
    Play(Script()
             .ChooseMenu({"File", command})
             .Type("b\n")
             .Click("Replace")
             .ExpectText("Save as JPEG")
             .Click("Cancel"));
  }
  EXPECT_TRUE(IsUntouched("a.jpg") && IsUntouched("b.jpg"));
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg"));
  EXPECT_TRUE(ActivePhoto().NeedsSaving());
}

TEST_F(PhotoFilesTest, ClosingAndExitAskAboutEachChangedPhotoUntilCancel) {
  Start({"-u", "a.jpg", "Tom & Ann.jpg", "b.jpg"});
  // b.jpg was opened last and is in front, so it gets the first turn and a.jpg the second. Tom &
  // Ann.jpg stays unchanged and must not be asked about.
  Play(Script().ChooseMenu(kTurn).ChooseMenu({"Window", "1 a.jpg"}).ChooseMenu(kTurn));
  for (const std::vector<std::string>& item :
       {std::vector<std::string>{"File", "Close"}, {"Window", "Close All"}, {"File", "Exit"}}) {
    Play(Script().ChooseMenu(item).ExpectText("changes to “a.jpg”").Click("Cancel"));
    EXPECT_EQ(OpenTitles().size(), 3u);
    EXPECT_TRUE(IsCommandEnabled(kCmdUndo)) << item.back();
  }

  Play(Script()
           .Close()
           .ExpectText("“a.jpg” before leaving")
           .Click("Save")
           .ExpectText("“b.jpg”")
           .Press(Key::kEscape));
  EXPECT_FALSE(platform::IsQuitting());
  // a.jpg was saved and closed before the question about b.jpg was cancelled, and it stays closed
  // although the program goes on.
  EXPECT_THAT(OpenTitles(), ElementsAre("Tom & Ann.jpg", "b.jpg"));
  EXPECT_EQ(SavedSize("a.jpg"), kStanding);

  Play(Script().ChooseMenu({"File", "Exit"}).Click("Don’t Save"));
  EXPECT_TRUE(platform::IsQuitting());
  EXPECT_TRUE(IsUntouched("b.jpg"));
}

TEST_F(PhotoFilesTest, LoggingOutClosesThePhotosUnlessADialogIsOpen) {
  Start({"a.jpg", "b.jpg"});
  const platform::SessionHandlers session = program->SessionHandlers();
  Play(Script()
           .ChooseMenu({"Help", "About Quillamoren Brevanto"})
           .ExpectText("Version")
           .Do([&] { EXPECT_FALSE(session.closeOpenWork()); })
           .Click("Close"));
  // The refusal under the dialog has closed nothing. With the dialog gone, the unchanged photos
  // close without a question.
  EXPECT_TRUE(session.hasOpenWork());
  EXPECT_TRUE(session.closeOpenWork());
  EXPECT_FALSE(session.hasOpenWork());
  EXPECT_FALSE(platform::IsQuitting()) << "another program may still stop the logout";
}

}  // namespace
