// Save, Save As, Save a Copy, Revert and Close, as they come from the menu.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <deque>

#include "codes/document.h"
#include "codes/foundation/files.h"
#include "codes/framework/documents.h"
#include "document/formats/format_list.h"
#include "document/saving/file_events.h"
#include "document/testing/plain_format.h"
#include "document/testing/test_documents.h"
#include "document/view/image_window.h"
#include "document/view/view_commands.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/recent_files.h"
#include "foundation/settings/settings.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/application_fixture.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"
#include "testing/temporary_folder.h"

namespace {

namespace fs = std::filesystem;
using testing::Contains;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::Not;

constexpr LongPoint kSize = {20, 30};
// Seeds of the noise in the pictures: the file starts with kOld, and the fixture repaints the open
// document with kNew. ShowsNoise can then tell which state a file or a document has.
constexpr uint32_t kOld = 10;
constexpr uint32_t kNew = 20;
constexpr int kAnswerDoNotSave = 3;

auto IsAlert(AlertNumber number) {
  return Field(&AlertRequest::number, number);
}

MATCHER_P2(Reports, code, name, "") {
  // The fourth text names the file or photo. The other three need only be filled, so the wording
  // is free to change.
  return arg.number == kAlertFailedOperation && arg.value == code && arg.texts[3] == name &&
         !arg.texts[0].empty() && !arg.texts[1].empty() && !arg.texts[2].empty();
}

// "photo.pln" is open in a window, and has been changed once.
class FileCommandsTest : public ApplicationFixture {
protected:
  FileCommandsTest() {
    SetUpSettingsFile();
    // The formats come first, since Open reads with the first of them, and the photo must be on
    // disk before it is opened. The repaint comes last and makes the one change.
    ListFormats({});
    PutPlainPhoto(photo, kSize, kOld);
    document = &Open(photo);
    PerformRepaint(*document, kNew);
    GetFeatures().Shared<SaveHooks>().askSaveDocument = [this](auto&&, auto&&, const SaveChoice& proposal) {
      proposals.push_back(proposal);
      // `choice` is looked up when the dialog would appear, so a test can set it at any time
      // before the command. Left empty, it stands for Cancel.
      std::optional<SaveChoice> answer = choice;
      if (answer && !answer->format) answer->format = proposal.format;
      return answer;
    };
  }

  // The plain format, and a second one.
  static void ListFormats(const TPlainFormat& second) {
    // Builds the whole list anew, with the plain format at 0 and the second at 1.
    std::vector<std::unique_ptr<TFileFormat>> formats;
    formats.push_back(TPlainFormat().CloneFormat());
    formats.push_back(second.CloneFormat());
    BuildFileFormatList(std::move(formats));
  }

  TImageDocument& Open(const fs::path& path) { return Show(ReadPlainPhoto(path, *GetFileFormatAt(0))); }

  TImageDocument& Show(std::unique_ptr<TImageDocument> opened) {
    // Taken before the move, after which `opened` is null.
    TImageDocument& shown = *opened;
    application.Documents().Add(std::move(opened));
    MakeViews(shown);
    shown.ShowWindows();
    Settle();
    return shown;
  }

  // Answers the alerts that the command brought up.
  std::vector<AlertRequest> Choose(CommandNumber command, std::deque<int> answers = {}) {
    std::vector<AlertRequest> alerts;
    // Stands in for the alerts until Choose returns. Answers are used up in order, and further
    // alerts get the first button: with {kAnswerYes, kAnswerCancel}, a third alert would get
    // kFirstButton.
    const ScopedValue user(GetServices().showAlert, [&](const AlertRequest& alert) {
      alerts.push_back(alert);
      if (answers.empty()) return kFirstButton;
      const int answer = answers.front();
      answers.pop_front();
      return answer;
    });
    application.DispatchMenuCommand(command);
    Settle();
    return alerts;
  }

  bool IsEnabled(CommandNumber command) {
    // Brings the menus up to date first, or the answer could describe the state before the last
    // command.
    application.UpdateMenusIfStale();
    return IsCommandEnabled(command);
  }

  void ExpectNothingHappened() {
    // Comes first because the lines below dereference the document. A failed ASSERT leaves this
    // helper but not the test that called it.
    ASSERT_TRUE(document);
    EXPECT_FALSE(document->Windows().front()->IsClosed());
    EXPECT_TRUE(ShowsNoise(*document, kNew));
    EXPECT_TRUE(document->NeedsSaving());
    EXPECT_EQ(document->GetTitle(), "photo.pln");
    EXPECT_EQ(document->GetFileHandler().Path(), photo);
    EXPECT_TRUE(IsEnabled(kCmdUndo));
  }

  void LetAnotherProgramWrite(uint32_t seed) {
    const fs::file_time_type before = fs::last_write_time(photo);
    PutPlainPhoto(folder / "theirs", {40, 10}, seed);
    // The new file is an hour older than the one it replaces, so a check that looks only for later
    // dates would miss it. Its 40 by 10 picture also differs in size from kSize.
    fs::last_write_time(folder / "theirs", before - std::chrono::hours(1));
    fs::rename(folder / "theirs", photo);
  }

  // Asks the document again at each call, since Save As can give it another format. The cast needs
  // that format to be a TPlainFormat.
  TPlainFormat& OwnFormat() { return static_cast<TPlainFormat&>(*document->FileFormat()); }

  // Must stay above the two paths, which are built from it: members are initialized in the order
  // of declaration.
  TemporaryFolder folder;
  const fs::path photo = folder / "photo.pln";
  const fs::path other = folder / "other.pln";
  // Turns null when the document is closed, which is how the tests see that it is gone.
  TWeakRef<TImageDocument> document;

  // The save dialog notes what it proposed, and answers `choice`; without a format, the proposed one.
  std::vector<SaveChoice> proposals;
  std::optional<SaveChoice> choice;
};

TEST_F(FileCommandsTest, SaveAndRevertAreOfferedWhileThereAreChanges) {
  EXPECT_TRUE(IsEnabled(kCmdSave) && IsEnabled(kCmdRevert));
  // Undoing the one change leads back to the state of the file.
  Choose(kCmdUndo);
  EXPECT_FALSE(IsEnabled(kCmdSave) || IsEnabled(kCmdRevert));
  EXPECT_TRUE(IsEnabled(kCmdSaveAs) && IsEnabled(kCmdSaveCopy) && IsEnabled(kCmdClose));
  // A second Undo brings the change back.
  Choose(kCmdUndo);
  EXPECT_TRUE(IsEnabled(kCmdSave) && IsEnabled(kCmdRevert));

  // Cut to 9 bytes, the file has nothing to go back to, so Revert is refused although there are
  // changes. The file was changed behind the application, so the menus must be marked as stale by
  // hand.
  fs::resize_file(photo, 9);
  InvalidateMenuState();
  EXPECT_FALSE(IsEnabled(kCmdRevert));
}

TEST_F(FileCommandsTest, AChangeAfterUndoingPastTheSavedStateStillCounts) {
  // Makes the present state count as saved, without a file being written.
  document->Safety().NeedsNoFile();
  EXPECT_FALSE(document->NeedsSaving());
  Choose(kCmdUndo);
  // A bare count would go from 0 to -1 with the undo and back to 0 with this change, and so look
  // saved.
  PerformRepaint(*document, 30);
  EXPECT_TRUE(document->NeedsSaving());
}

TEST_F(FileCommandsTest, SaveAsksNothingAndKeepsTheOptionsOfTheFile) {
  OwnFormat().option = 7;
  // Fails the test if Save asks for options at all.
  OwnFormat().askForOption = [](uint8_t&) { ADD_FAILURE() << "asked for options"; };
  EXPECT_THAT(Choose(kCmdSave), IsEmpty());
  EXPECT_THAT(proposals, IsEmpty());
  EXPECT_FALSE(IsEnabled(kCmdSave) || IsEnabled(kCmdUndo));

  // Reads the file again, so that the check is of what was written and not of the open document.
  const auto saved = ReadPlainPhoto(photo);
  EXPECT_TRUE(ShowsNoise(*saved, kNew));
  EXPECT_EQ(static_cast<TPlainFormat*>(saved->FileFormat())->option, 7);

  // A second save would bring up the question about another program if the first had not noted the
  // new state of the file.
  PerformRepaint(*document, 30);
  EXPECT_THAT(Choose(kCmdSave), IsEmpty()) << "our own save is no change on disk";
}

TEST_F(FileCommandsTest, SaveAsMovesTheDocumentToTheNewFileAndItsOptions) {
  OwnFormat().askForOption = [](uint8_t& option) { option = 9; };
  choice = {other};
  EXPECT_THAT(Choose(kCmdSaveAs), IsEmpty());

  // The dialog starts from the path the document has now.
  EXPECT_THAT(proposals, ElementsAre(Field(&SaveChoice::path, photo)));
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(other), kNew));
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), kOld));
  EXPECT_EQ(document->GetTitle(), "other.pln");
  EXPECT_EQ(OwnFormat().option, 9);
  EXPECT_FALSE(document->NeedsSaving());
  // Looking up open documents has to follow the move: the new path finds this one and the old path
  // finds none.
  EXPECT_EQ(application.Documents().FindOpenDocument(other), document.Get());
  EXPECT_EQ(application.Documents().FindOpenDocument(photo), nullptr);
  EXPECT_THAT(GetRecentFiles(), Contains(other));
}

TEST_F(FileCommandsTest, ACopyLeavesTheDocumentAsItIs) {
  OwnFormat().askForOption = [](uint8_t& option) { option = 9; };
  choice = {folder / "photo copy.pln"};
  // The first copy creates "photo copy.pln", so the second proposal has to count on to "photo copy
  // 2.pln". The answer is the first path both times.
  EXPECT_THAT(Choose(kCmdSaveCopy), IsEmpty());
  Choose(kCmdSaveCopy);

  EXPECT_THAT(proposals, ElementsAre(Field(&SaveChoice::path, folder / "photo copy.pln"),
                                     Field(&SaveChoice::path, folder / "photo copy 2.pln")));
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(choice->path), kNew));
  EXPECT_TRUE(document->IsForFile(photo));
  EXPECT_TRUE(document->IsChanged());
  // The 9 went to the copy; the document's own options still have the 0 they started with.
  EXPECT_EQ(OwnFormat().option, 0);
  EXPECT_THAT(GetRecentFiles(), Not(Contains(choice->path)));
}

TEST_F(FileCommandsTest, ACopyOfAFileWithTheLongestNameHasANameThatFits) {
  // The letter takes 3 bytes, so the loop stops at 249, and ".pln" makes 253. Adding " copy" would
  // give 258, more than the 255 bytes that common file systems allow. The name is therefore cut to
  // 246 bytes, or 82 whole letters, which makes exactly 255 with both endings.
  std::string name;
  while (name.size() < 248) name += "海";
  fs::rename(photo, folder / (name + ".pln"));
  Open(folder / (name + ".pln"));
  Choose(kCmdSaveCopy);
  const fs::path proposed = proposals.at(0).path;
  // Writing the file shows that the file system takes the name.
  PutPlainPhoto(proposed, kSize, kOld);
  EXPECT_EQ(proposed.stem(), name.substr(0, 246) + " copy");
}

TEST_F(FileCommandsTest, ACopyOfANewPhotoKeepsTheWholeTitle) {
  // What follows the dot must not be taken for an extension and cut off.
  Show(NewNoiseDocument(kSize)).SetTitle("St. Moritz");
  Choose(kCmdSaveCopy);
  EXPECT_EQ(proposals.at(0).path, "St. Moritz copy");
}

TEST_F(FileCommandsTest, ACopyOverItsOwnFileIsNoChangeByAnotherProgram) {
  choice = {photo};
  Choose(kCmdSaveCopy);
  // The copy replaces the document's file, so its new state on disk has to be noted even though
  // the document itself was not saved.
  EXPECT_FALSE(document->GetFileHandler().IsModifiedOnDisk());
}

TEST_F(FileCommandsTest, OnlyACopyCanDoWithoutAlphaChannels) {
  // Five channels, of which the three colors remain when the alpha channels are left out.
  TImageDocument& masked = Show(NewNoiseDocument(kSize, kNew, {ImageMode::kRGB, 8, 5}));
  choice = {other, nullptr, AlphaChannels::kExcluded};
  Choose(kCmdSaveCopy);
  EXPECT_EQ(ReadPlainPhoto(other)->CountChannels(), 3);
  EXPECT_EQ(masked.CountChannels(), 5);
  // The answer still excludes alpha channels, but Save As has to write all five, or the document's
  // own file would lose two.
  Choose(kCmdSaveAs);
  EXPECT_EQ(ReadPlainPhoto(other)->CountChannels(), 5);
}

TEST_F(FileCommandsTest, AnExportNeverBecomesTheDocumentsFile) {
  TPlainFormat exporter;
  exporter.isExportOnly = true;
  ListFormats(exporter);
  // The dialog answers with the export-only format, which is second in the list.
  choice = {other, GetFileFormatAt(1)};
  Choose(kCmdSaveAs);
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(other), kNew));
  EXPECT_TRUE(document->IsForFile(photo));
  EXPECT_TRUE(document->NeedsSaving());

  const TWeakRef<TImageDocument> untitled = &Show(NewNoiseDocument(kSize));
  PerformRepaint(*untitled, kNew);
  // The answer to the question is yes, but `choice` still names the export. Saving that way does
  // not keep the document, so it must stay open.
  Choose(kCmdClose, {kAnswerYes});
  EXPECT_TRUE(untitled) << "closing would lose it";
}

TEST_F(FileCommandsTest, CancelInEitherDialogCancelsTheSave) {
  for (const CommandNumber command : {kCmdSaveAs, kCmdSaveCopy}) {
    // The save dialog itself is cancelled.
    choice.reset();
    EXPECT_THAT(Choose(command), IsEmpty());

    // Now the save dialog is accepted and the one for options is cancelled, by a failure that
    // shows no alert. The option is changed before that, to prove that the change doesn't reach
    // the document's format.
    choice = {other};
    OwnFormat().askForOption = [](uint8_t& option) {
      option = 9;
      RaiseFailure(kErrSilent);
    };
    EXPECT_THAT(Choose(command), IsEmpty());
    EXPECT_FALSE(fs::exists(other));
    EXPECT_EQ(OwnFormat().option, 0);
    ExpectNothingHappened();
  }
}

TEST_F(FileCommandsTest, SaveBecomesSaveAsWhenTheFormatCannotHoldTheImage) {
  // Takes back the fixture's change, so that the added layer is the reason for saving.
  Choose(kCmdUndo);
  document->ImageData()->AddLayer(0, NewNoiseLayer(*document->ImageData(), kNew));
  // The layer was added directly and not by a command, so the menus have to be told.
  InvalidateMenuState();
  EXPECT_TRUE(IsEnabled(kCmdSave));
  EXPECT_THAT(Choose(kCmdClose, {kAnswerCancel}), ElementsAre(IsAlert(kAlertSaveChanges)));
  // Neither listed format holds layers yet, so Save can't turn to another and reports the failure.
  EXPECT_THAT(Choose(kCmdSave), ElementsAre(Reports(kErrFormatCannotHoldImage, "photo.pln")));

  TPlainFormat layered;
  layered.holdsLayers = true;
  ListFormats(layered);
  // Names no format, so the proposed one is used, which must be the layered one.
  choice = {other};
  EXPECT_THAT(Choose(kCmdSave), IsEmpty());
  EXPECT_EQ(document->FileFormat()->GetFormatId(), 1);
  EXPECT_FALSE(document->NeedsSaving());
  // The layered picture went to the new file and left the old one alone.
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), kOld));
}

TEST_F(FileCommandsTest, AFormatCanInsistOnTheDialog) {
  OwnFormat().needsDialog = true;
  // `choice` is empty, so the dialog that appears is cancelled and the save with it.
  Choose(kCmdSave);
  EXPECT_THAT(proposals, ElementsAre(Field(&SaveChoice::path, photo)));
  ExpectNothingHappened();
}

TEST_F(FileCommandsTest, ListenersHearOfEveryAttemptButOnlyOfWholeFiles) {
  // The first save fails on a full disk and adds "will" alone. The second adds "will saved", and
  // reverting adds "read".
  std::string heard;
  FileEvents& events = GetFileEvents();
  const Connection connections[] = {events.willWrite.Connect([&](auto&&...) { heard += "will "; }),
                                    events.saved.Connect([&](auto&&...) { heard += "saved "; }),
                                    events.read.Connect([&](auto&&...) { heard += "read"; })};
  OwnFormat().whileWriting = [] { RaiseFailure(kErrDiskFull); };
  Choose(kCmdSave);
  OwnFormat().whileWriting = [] {};
  Choose(kCmdSave);
  document->Revert();
  EXPECT_EQ(heard, "will will saved read");
}

TEST_F(FileCommandsTest, TheFileOfAnotherOpenPhotoIsRefusedUnderAnyName) {
  PutPlainPhoto(other, kSize, 30);
  // The link has another name but leads to the same file, so comparing paths as text would not be
  // enough.
  fs::create_symlink(other, folder / "link.pln");
  Open(other);
  // Opening the other photo brought its window to the front, and the commands have to reach the
  // first document.
  document->Windows().front()->Select();
  Settle();

  for (const char* name : {"other.pln", "link.pln"}) {
    choice = {folder / name};
    EXPECT_THAT(Choose(kCmdSaveAs), ElementsAre(Reports(kErrFileOfOtherDocument, name)));
    EXPECT_THAT(Choose(kCmdSaveCopy), ElementsAre(Reports(kErrFileOfOtherDocument, name)));
  }
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(other), 30));
  ExpectNothingHappened();
}

TEST_F(FileCommandsTest, SaveAsksBeforeItReplacesWhatAnotherProgramWrote) {
  LetAnotherProgramWrite(30);
  // After Cancel, the other program's picture must still be in the file.
  EXPECT_THAT(Choose(kCmdSave, {kAnswerCancel}), ElementsAre(IsAlert(kAlertChangedOnDisk)));
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), 30));
  ExpectNothingHappened();

  // Yes replaces their picture with the document's.
  Choose(kCmdSave, {kAnswerYes});
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), kNew));
}

TEST_F(FileCommandsTest, RevertBringsBackAllThatTheFileHolds) {
  // A change beside the pixels, to show that reverting brings back the resolution too.
  document->SetResolution(IntToFixed(300));
  EXPECT_THAT(Choose(kCmdRevert, {kAnswerCancel}), ElementsAre(IsAlert(kAlertRevert)));
  ExpectNothingHappened();

  // No answer is given, so the alert gets its first button, which reverts.
  EXPECT_THAT(Choose(kCmdRevert), ElementsAre(IsAlert(kAlertRevert)));
  EXPECT_TRUE(ShowsNoise(*document, kOld));
  EXPECT_EQ(document->Resolution(), IntToFixed(72));
  EXPECT_FALSE(IsEnabled(kCmdSave) || IsEnabled(kCmdUndo));
}

TEST_F(FileCommandsTest, RevertAsksAgainWhenAnotherProgramWrote) {
  LetAnotherProgramWrite(30);
  // Agreeing to revert is not enough here: the file holds another picture than the one first
  // opened, so a second question follows.
  EXPECT_THAT(Choose(kCmdRevert, {kAnswerYes, kAnswerCancel}),
              ElementsAre(IsAlert(kAlertRevert), IsAlert(kAlertChangedOnDisk)));
  ExpectNothingHappened();

  // Both questions get their first button. The document then takes on the size of their picture as
  // well as its pixels.
  Choose(kCmdRevert);
  EXPECT_EQ(document->GetBounds().Size(), (LongPoint{40, 10}));
  EXPECT_TRUE(ShowsNoise(*document, 30));
  // Reverting has to note the new state of the file, or the next save would ask about it again.
  EXPECT_FALSE(document->GetFileHandler().IsModifiedOnDisk());
}

TEST_F(FileCommandsTest, AFailedRevertChangesNothing) {
  OwnFormat().option = 7;
  // One byte short, so reading begins and then fails at the end of the file. The document must not
  // be left half replaced.
  fs::resize_file(photo, fs::file_size(photo) - 1);
  // The question whether to revert comes first, so the report is the last alert.
  EXPECT_THAT(Choose(kCmdRevert).back(), Reports(kErrEndOfFile, "photo.pln"));
  fs::remove(photo);
  EXPECT_THAT(Choose(kCmdRevert).back(), Reports(kErrNoFileToRevertTo, "photo.pln"));
  ExpectNothingHappened();
  EXPECT_EQ(OwnFormat().option, 7);
}

TEST_F(FileCommandsTest, CloseDoesWhatTheUserAnswers) {
  EXPECT_THAT(Choose(kCmdClose, {kAnswerCancel}), ElementsAre(IsAlert(kAlertSaveChanges)));
  ExpectNothingHappened();

  // The file keeps the old picture when the changes are not saved, and has the new one after a
  // yes.
  for (const auto& [answer, seedInFile] : {std::pair(kAnswerDoNotSave, kOld), std::pair(kAnswerYes, kNew)}) {
    // In the second round the document is freshly opened and needs a change, or Close would not
    // ask.
    PerformRepaint(*document, kNew);
    Choose(kCmdClose, {answer});
    EXPECT_FALSE(document);
    EXPECT_THAT(DocumentWindows(), IsEmpty());
    // Opened again from disk, which shows what closing left in the file and gives the next round
    // its document.
    document = &Open(photo);
    EXPECT_TRUE(ShowsNoise(*document, seedInFile));
  }

  EXPECT_THAT(Choose(kCmdClose), IsEmpty()) << "nothing was changed";
  EXPECT_THAT(application.Documents().All(), IsEmpty());
}

TEST_F(FileCommandsTest, TheButtonsOfTheQuestionsDoWhatTheySay) {
  const platform::Window& window = document->Windows().front()->PlatformWindow();
  // Saving on closing now leads to a second question, about the changed file.
  LetAnotherProgramWrite(30);
  platform::Script script;
  // Works the real window and buttons, while the other tests replace the alerts. Save is clicked
  // first; Escape at the question after it must cancel the closing too.
  script.Close(window).ExpectText("Save your changes to “photo.pln” before closing it?").Click("Save");
  script.ExpectText("Another program has changed").Press(platform::Key::kEscape);
  script.ChooseMenu({"File", "Revert"}).ExpectText("Go back to “photo.pln”").Click("Cancel");
  Play(script);
  ExpectNothingHappened();

  // Closing without saving leaves the other program's picture in place and does not ask about it.
  Play(script.Close(window).Click("Don’t Save"));
  EXPECT_FALSE(document);
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), 30));
}

TEST_F(FileCommandsTest, APhotoStaysOpenWhenTheSaveOnClosingFailsOrIsCancelled) {
  OwnFormat().whileWriting = [] { RaiseFailure(kErrDiskFull); };
  // The first alert gets its first button, which saves. The save then fails, and its report takes
  // the place of closing.
  EXPECT_THAT(Choose(kCmdClose), ElementsAre(IsAlert(kAlertSaveChanges), Reports(kErrDiskFull, "photo.pln")));
  ExpectNothingHappened();

  const TWeakRef<TImageDocument> untitled = &Show(NewNoiseDocument(kSize));
  // A slash can't be part of a file name, so the proposal has a hyphen in its place.
  untitled->SetTitle("AC/DC");
  PerformRepaint(*untitled, kNew);
  // The empty `choice` cancels the save dialog, which cancels the closing as well.
  EXPECT_THAT(Choose(kCmdClose), ElementsAre(IsAlert(kAlertSaveChanges)));
  EXPECT_THAT(proposals, ElementsAre(Field(&SaveChoice::path, "AC-DC")));
  EXPECT_TRUE(untitled);

  Choose(kCmdClose, {kAnswerDoNotSave});
  // With the untitled photo gone, the remaining photo's window becomes the active one.
  EXPECT_EQ(ActiveDocumentWindow(), document->Windows().front());
}

TEST_F(FileCommandsTest, OnlyTheLastWindowClosesTheDocument) {
  // New Window is a view command, so these are installed for this test.
  Install({InstallViewCommands});
  Choose(kCmdNewWindow);
  ASSERT_EQ(document->Windows().size(), 2u);
  // The document has changes, but another window still shows it, so nothing is asked.
  EXPECT_THAT(Choose(kCmdClose), IsEmpty());
  EXPECT_EQ(document->Windows().size(), 1u);
  EXPECT_THAT(Choose(kCmdClose, {kAnswerDoNotSave}), ElementsAre(IsAlert(kAlertSaveChanges)));
  EXPECT_FALSE(document);
}

TEST_F(FileCommandsTest, ExitAsksForEachPhotoUntilOneIsCancelled) {
  PutPlainPhoto(other, kSize, kOld);
  const TWeakRef<TImageDocument> second = &Open(other);
  PerformRepaint(*second, kNew);

  // The first photo is saved and closed before the second question comes up. Cancel then stops the
  // exit but does not bring the first one back.
  const std::vector<AlertRequest> alerts = Choose(kCmdQuit, {kAnswerYes, kAnswerCancel});
  ASSERT_EQ(alerts.size(), 2u);
  // The question names the photo it is about and speaks of quitting.
  EXPECT_THAT(alerts[1].texts,
              ElementsAre("your changes to “other.pln”", GetIndexedString(kTextBeforeQuitting),
                          GetIndexedString(kTextChangesAreLost), ""));
  EXPECT_FALSE(document);
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), kNew));
  EXPECT_TRUE(second && second->NeedsSaving());
}

}  // namespace
