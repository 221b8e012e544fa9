/*
 * Drives the file dialog with scripted clicks and keys and checks the paths, type and options that
 * come back. A dialog case fills a temporary folder, adjusts the shared request and hands a script
 * to Choose, which runs the dialog and leaves the whole answer in choice for further checks. The
 * folder where a dialog ended is remembered in the settings, so a later Choose in the same test
 * can start somewhere else than the first. Smaller cases check ForceExtension and FileSizeText
 * directly, and the last one goes through the functions for settings files that sit on top of the
 * dialog.
 */
#include "framework/files/file_dialog.h"

#include <gmock/gmock.h>

#include <fstream>
#include <optional>

#include "codes/foundation/files.h"
#include "foundation/files/paths.h"
#include "foundation/settings/settings.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/testing/hostile_disk.h"
#include "framework/files/settings_files.h"
#include "framework/testing/application_fixture.h"
#include "testing/temporary_folder.h"

namespace {

namespace fs = std::filesystem;
using platform::ChooserMode;
using platform::Key;
using platform::KeyFor;
using platform::Script;
using testing::ElementsAre;

// The extra "(photo)" checks that extensions are read from the last bracket only. The upper-case
// "*.TIF" below has to match scan.tif as well, and still gives new names a lower-case ending.
const FileTypeItem kJpeg = FileTypeItem::FromText("JPEG (photo) (*.jpg; *.jpe)");
const FileTypeItem kTiff = FileTypeItem::FromText("TIFF (*.TIF)");

TEST(FileTypeItemTest, ForcesItsExtensionWithoutLosingAPartOfTheName) {
  // "1.5.2024" has the extension ".2024", which isn't one of the type's, so ".jpg" is added and
  // the date stays whole. "picture." already ends in a dot and gets no second one. "a.jpeg" counts
  // as included although the type lists only jpg and jpe. In "/ x.jpg/a" the blank belongs to a
  // folder and must stay, as only the last part is trimmed.
  const std::pair<const char*, const char*> cases[] = {
      {"picture", "picture.jpg"}, {"picture.", "picture.jpg"},    {"picture.JPE", "picture.JPE"},
      {"a.jpeg", "a.jpeg"},       {"1.5.2024", "1.5.2024.jpg"},   {"picture.png", "picture.png.jpg"},
      {"  a b .jpg ", "a b.jpg"}, {"/ x.jpg/a", "/ x.jpg/a.jpg"}, {"a.jpg.jpg", "a.jpg.jpg"},
  };
  for (const auto& [typed, saved] : cases) EXPECT_EQ(ForceExtension(typed, kJpeg), saved);
}

TEST(FileSizeTextTest, ChoosesTheUnit) {
  EXPECT_EQ(FileSizeText(900), "900 bytes");
  // Kilobytes are rounded to the nearest: 1535 is just below 1.5 times 1024 and gives 1, while
  // 1536 is exactly that and gives 2.
  EXPECT_EQ(FileSizeText(1535), "1 KB");
  EXPECT_EQ(FileSizeText(1536), "2 KB");
  EXPECT_EQ(FileSizeText(1572864), "1.4 MB");
  // One byte less than 5 GB still shows in megabytes, cut to 5119.9 and not rounded up to 5120.0.
  // The shift needs int64_t, since 5 << 30 doesn't fit a 32-bit int.
  EXPECT_EQ(FileSizeText((int64_t{5} << 30) - 1), "5119.9 MB");
}

class FileDialogTest : public ApplicationFixture {
protected:
  FileDialogTest() {
    // With an empty request.path the dialog starts in the remembered folder, so this setting is
    // what brings a case into the temporary folder.
    WriteAppSettingString("LastFolder", folder.Path().native());
    fs::create_directory(folder / "Trip");
  }

  // A name may contain a folder, as in "Trip/b.jpg", but that folder must exist already, because
  // ofstream creates none.
  void Put(std::initializer_list<const char*> names) {
    for (const char* name : names) std::ofstream(folder / name) << "old";
  }

  // The chosen paths as seen from the folder; none after Cancel.
  std::vector<fs::path> Choose(Script& script) {
    // A cancelled dialog fails before it assigns anything, so without this the previous answer
    // would pass for the new one.
    choice = {};
    script.Run([&] {
      const auto failure = Protect([&] { choice = RunFileDialog(request); });
      // Cancelling arrives as a failure and is a valid end here. Another failure makes the test
      // fail instead of looking like an empty choice.
      EXPECT_TRUE(!failure || failure->IsCancel());
    });
    std::vector<fs::path> names;
    for (const fs::path& path : choice.paths) names.push_back(path.lexically_relative(folder.Path()));
    return names;
  }

  TemporaryFolder folder;
  FileDialogRequest request{.title = "Choose", .types = {kJpeg, kTiff}};
  platform::FileChoice choice;
};

TEST_F(FileDialogTest, ListsFoldersThenFilesOfTheTypeAsPeopleCount) {
  // By name, "b 9" comes before "b 10" because numbers count as numbers, case is ignored, and "Ä"
  // sorts with "a". The text file, the hidden one and the link that leads nowhere must not show up
  // at all, and scan.tif only after the type is changed.
  Put({"b 10.jpg", "B 9.JPG", "b.jpeg", "Älpli.jpg", "notes.txt", ".hidden.jpg", "scan.tif"});
  fs::create_symlink("nowhere", folder / "gone.jpg");
  const auto expectRows = [](std::vector<std::string> rows) {
    // The rows are captured by value, because the check runs while the dialog is open, long after
    // expectRows has returned.
    return [rows] {
      const auto texts = platform::DialogTexts();
      const auto first = std::ranges::find(texts, rows.front());
      const auto isFile = [](const std::string& text) {
        return fs::path(text).extension().native().size() > 3;
      };
      // The list is cut out of all the dialog's texts: it begins at the first expected row and
      // goes on while the texts have an extension of at least three letters after the dot. The
      // first row is exempt from that test, as "Trip" has no extension.
      std::vector<std::string> shown(first, std::find_if_not(first + 1, texts.end(), isFile));
      EXPECT_EQ(shown, rows);
    };
  };
  Choose(Script()
             .Do(expectRows({"Trip", "Älpli.jpg", "b.jpeg", "B 9.JPG", "b 10.jpg"}))
             .Click("Type")
             .Click(kTiff.text)
             .Do(expectRows({"Trip", "scan.tif"}))
             .Press(Key::kEscape));
  EXPECT_TRUE(choice.paths.empty());
}

TEST_F(FileDialogTest, MovesAmongFoldersAndRemembersTheLast) {
  Put({"a.jpg", "Trip/b.jpg"});
  EXPECT_THAT(Choose(Script().Click("Trip").Click("Open").Click("b.jpg").Click("Open")),
              ElementsAre("Trip/b.jpg"));
  // No path is set, so this dialog opens in Trip, where the last one ended, and must go up to
  // reach a.jpg.
  EXPECT_THAT(Choose(Script().ExpectText("b.jpg").Click("Up").Click("a.jpg").Press(Key::kReturn)),
              ElementsAre("a.jpg"));
  // The typed path ends in a slash and only moves the dialog into Trip. The "../a.jpg" after it is
  // then taken relative to Trip, which leads back to the file in the folder above.
  EXPECT_THAT(Choose(Script()
                         .Press(Key::kDown)
                         .Press(Key::kReturn)
                         .Press(Key::kBackspace)
                         .Click("Home")
                         .Click("Name")
                         .Type(folder.Path().native() + "/Trip/\n")
                         .Type("../a.jpg\n")),
              ElementsAre("a.jpg"));
}

TEST_F(FileDialogTest, AsksForTheHelpOfItsKind) {
  std::vector<int32_t> topics;
  const auto connection =
      application.Hooks().helpRequested.Connect([&](int32_t topic) { topics.push_back(topic); });
  for (const ChooserMode mode : {ChooserMode::kOpenSeveral, ChooserMode::kSave}) {
    request.mode = mode;
    Choose(Script().Press(Key::kF1).Press(Key::kEscape));
  }
  EXPECT_THAT(topics, ElementsAre(1610, 1620));
}

TEST_F(FileDialogTest, AnswersSeveralFilesWithTheirExactNames) {
  // The comma and blank would break an answer passed on as one separated text, and the byte \xe9
  // alone isn't valid UTF-8, so names must come back byte for byte. The answer follows the list's
  // order, though z.jpg was clicked first.
  Put({"a, b.jpg", "caf\xe9.jpg", "z.jpg"});
  request.mode = ChooserMode::kOpenSeveral;
  EXPECT_THAT(Choose(Script().Click("z.jpg").Press(KeyFor('a'), {.control = true}).Press(Key::kReturn)),
              ElementsAre("a, b.jpg", "caf\xe9.jpg", "z.jpg"));
}

TEST_F(FileDialogTest, ANameWithoutItsExtensionFindsThePhoto) {
  Put({"Beach.JPG", "beach.png", "lake", "lake.jpg", "Trip/b.jpe"});
  // A fixed start for each round: without it, a choice after "Trip/b" could begin in Trip, where
  // "beach" isn't found.
  request.path = folder / "";
  for (const ChooserMode mode : {ChooserMode::kOpenOne, ChooserMode::kOpenSeveral}) {
    request.mode = mode;
    // beach.png matches the typed letters better, but it isn't of the chosen type, so Beach.JPG is
    // the answer.
    EXPECT_THAT(Choose(Script().Type("beach\n")), ElementsAre("Beach.JPG"));
    EXPECT_THAT(Choose(Script().Type("Trip/b\n")), ElementsAre("Trip/b.jpe"));
  }
  // A file with exactly the typed name wins over the one found by adding an extension.
  EXPECT_THAT(Choose(Script().Type("lake\n")), ElementsAre("lake"));
}

TEST_F(FileDialogTest, OneFileMustExistAndBeOfAType) {
  Put({"photo.xyz", "scan.TIF"});
  EXPECT_THAT(Choose(Script()
                         .Type("lost.jpg\n")
                         .ExpectText("no file called “lost.jpg”")
                         .Click("OK")
                         .Type("photo.xyz\n")
                         .Click("Choose Another")
                         .Type("scan.TIF\n")),
              ElementsAre("scan.TIF"));
  // The request started with type 0, JPEG. The answer moved to 1 because TIFF is the type that
  // includes scan.TIF.
  EXPECT_EQ(choice.type, 1u);
  EXPECT_THAT(Choose(Script().Type("photo.xyz\n").ExpectText("right type").Click("Cancel")), ElementsAre());
}

// Makes each picture a moment after it was asked for.
class SlowPictures : public platform::ChooserPictures {
public:
  // Gives one of four answers: nothing while the picture isn't made yet, an empty preview for a
  // file that has gone, text without an image for "bad", and otherwise a black square with its
  // text.
  std::optional<platform::ChooserPreview> Find(const fs::path& file, int side) override {
    if (!made_.contains({file, side})) return std::nullopt;
    if (!fs::exists(file)) return platform::ChooserPreview();
    if (file.stem() == "bad") return platform::ChooserPreview{{}, {}, {"3 bytes"}};
    return platform::ChooserPreview{
        platform::Image({side, side}, 1, platform::kBlackPixel), {9, 9}, {"fine"}};
  }

  // A file that is asked for again before its picture is made is recorded again, so asked counts
  // requests and not files.
  void Ask(const void*, std::span<const fs::path> files, int side) override {
    for (const fs::path& file : files) {
      if (made_.contains({file, side})) continue;
      asked.push_back(file.stem());
      platform::Post([this, file, side] {
        // Recorded before the signal goes out, so that a listener that calls Find at once gets the
        // picture and not another "not yet".
        made_.insert({file, side});
        changed.Emit(file);
      });
    }
  }

  std::vector<std::string> asked;

private:
  std::set<std::pair<fs::path, int>> made_;
};

TEST_F(FileDialogTest, PicturesAreMadeForWhatIsInSightAndAFileWithoutOneSaysSo) {
  for (int number = 100; number < 400; ++number) Put({(std::to_string(number) + ".jpg").c_str()});
  Put({"bad.jpg"});
  SlowPictures pictures;
  request.pictures = &pictures;
  size_t askedAtFirst = 0;
  Choose(Script()
             .WaitUntil([&] { return pictures.asked.size() > 8; })
             .Do([&] {
               // Noted at this moment because later clicks scroll the list and add requests. The
               // first is "100", the top row by name.
               askedAtFirst = pictures.asked.size();
               EXPECT_EQ(pictures.asked.front(), "100");
             })
             .Click("399.jpg")
             .ExpectText("fine")
             .Do([&] { EXPECT_THAT(pictures.asked, testing::Contains("398")); })
             .Click("bad.jpg")
             .ExpectText("No preview")
             .ExpectText("3 bytes")
             .Click("Name")
             .Type("lost")
             .ExpectText("Click a photo")
             .Press(Key::kEscape));
  // The folder holds 301 files. The bounds are loose, since the number of rows in sight depends on
  // the window, but asking for the whole folder would exceed both.
  EXPECT_LT(askedAtFirst, 100u);
  EXPECT_LT(pictures.asked.size(), 200u);
}

TEST_F(FileDialogTest, PhotosAreSortedByDateForAsLongAsTheUserLikes) {
  Put({"a.jpg", "b.jpg", "c.jpg"});
  const auto now = fs::file_time_type::clock::now();
  // b.jpg is dated now, c.jpg a day earlier and a.jpg two days earlier, so newest first reads
  // "bca" and can't be mistaken for "abc", the order by name.
  for (int days = 0; const char* name : {"b.jpg", "c.jpg", "a.jpg"})
    fs::last_write_time(folder / name, now - std::chrono::days(days++));
  SlowPictures pictures;
  request.pictures = &pictures;
  const auto expectOrder = [](const std::string& wanted) {
    return [wanted] {
      std::string order;
      for (const std::string& text : platform::DialogTexts()) {
        if (text.ends_with(".jpg")) order += text[0];
      }
      return order == wanted;
    };
  };
  Choose(Script()
             .WaitUntil(expectOrder("abc"))
             .Click("Sorted by name")
             .Click("Newest first")
             .WaitUntil(expectOrder("bca"))
             .Press(Key::kEscape));
  // Nothing is clicked this time: the order chosen in the previous dialog has to be in force from
  // the start.
  Choose(Script().WaitUntil(expectOrder("bca")).Press(Key::kEscape));
}

TEST_F(FileDialogTest, AFolderThatNeverAnswersKeepsNobodyFromAnother) {
  const SilentVolume silent;
  // Such a volume can't be set up on every system. The test is then skipped, with the reason,
  // rather than failed.
  if (!silent.Refusal().empty()) GTEST_SKIP() << silent.Refusal();
  Put({"a.jpg"});
  // Replaces the folder set by the fixture, so that the dialog opens right in the one that doesn't
  // answer.
  WriteAppSettingString("LastFolder", silent.Path().native());
  EXPECT_THAT(Choose(Script()
                         .ExpectText("Waiting for this folder")
                         .Type("photo\n")
                         .ExpectText("Waiting for this folder")
                         .Click("Home")
                         .ExpectNoText("Waiting for this folder")
                         .Click("Name")
                         .Type(folder.Path().native() + "/a.jpg\n")),
              ElementsAre("a.jpg"));
}

TEST_F(FileDialogTest, AChoiceInAFolderThatStoppedAnsweringGivesWayToAnother) {
  for (const ChooserMode mode : {ChooserMode::kOpenOne, ChooserMode::kSave}) {
    const SmallVolume share(1 << 16);
    if (!share.Refusal().empty()) GTEST_SKIP() << share.Refusal();
    std::ofstream(share / "b.jpg") << "old";
    request.mode = mode;
    request.path = share / "b.jpg";
    Put({"a.jpg"});
    // Stays empty until the script fills it, so the volume still answers while b.jpg is listed and
    // clicked, and falls silent just before Return. Being declared after share, it is destroyed
    // before it.
    std::optional<SilentVolume> silent;
    EXPECT_THAT(Choose(Script()
                           .Click("b.jpg")
                           .Do([&] { silent.emplace(share); })
                           .Press(Key::kReturn)
                           .ExpectText("Waiting for this folder")
                           .ExpectGreyed(mode == ChooserMode::kSave ? "Save" : "Open")
                           .Click("Home")
                           .ExpectNoText("Waiting for this folder")
                           .Click("Name")
                           .Press(KeyFor('a'), {.control = true})
                           .Type((folder / (mode == ChooserMode::kSave ? "new\n" : "a\n")).native())),
                ElementsAre(mode == ChooserMode::kSave ? "new.jpg" : "a.jpg"));
  }
}

TEST_F(FileDialogTest, ReplacingIsAskedOnceAndAboutTheNameThatIsSaved) {
  Put({"beach", "beach.jpg", "lake"});
  request.mode = ChooserMode::kSave;
  // A file "lake" exists, but the name that is saved is lake.jpg, which is free, so no question
  // may appear.
  EXPECT_THAT(Choose(Script().Type("lake\n")), ElementsAre("lake.jpg"));
  EXPECT_THAT(reportedAlerts, testing::IsEmpty());
  EXPECT_THAT(Choose(Script()
                         .Type("beach\n")
                         .ExpectText("beach.jpg”?")
                         .Press(Key::kReturn)
                         .Click("Save")
                         .Click("Replace")),
              ElementsAre("beach.jpg"));
  // Return in the first alert doesn't replace, so Save asks a second time. Replace then settles it
  // without a third alert.
  EXPECT_EQ(reportedAlerts.size(), 2u);
}

TEST_F(FileDialogTest, TheNameFollowsTheTypeAndGoesAlongIntoANewFolder) {
  request.mode = ChooserMode::kSave;
  request.path = folder / "Trip/beach.jpg";
  // "Small" is never clicked, yet is answered true below, because its function holds for type 1,
  // TIFF, which the script picks. "Quick" has no function and is true because of the click.
  request.options = {{"Small", false, [](size_t type) { return type == 1; }}, {"Quick"}};
  // In "v1.2" the ".2" is part of the name: changing the type gives v1.2.tif. The refused folder
  // name ".." leaves the dialog usable, and the second attempt creates Best inside Trip and moves
  // there with the name kept.
  EXPECT_THAT(Choose(Script()
                         .Type("v1.2")
                         .Click("Type")
                         .Click(kTiff.text)
                         .Click("Quick")
                         .Click("New Folder")
                         .Type("..\n")
                         .ExpectText("is taken")
                         .Click("OK")
                         .Click("New Folder")
                         .Type("Best\n")
                         .Click("Save")),
              ElementsAre("Trip/Best/v1.2.tif"));
  EXPECT_THAT(choice.options, ElementsAre(true, true));
}

TEST_F(FileDialogTest, ATypedEndingChoosesItsTypeAlsoInFrontOfTheOneThatTheFieldKeeps) {
  Put({"scan.tif.jpg"});
  request.mode = ChooserMode::kSave;
  request.path = folder / "card.jpg";
  request.options = {{"Small", false, [](size_t type) { return type == 0; }}};
  const auto expectSaved = [&](Script& script, const char* name, size_t type) {
    EXPECT_THAT(Choose(script), ElementsAre(name));
    EXPECT_EQ(choice.type, type) << name;
    EXPECT_THAT(choice.options, ElementsAre(type == 0)) << name;
  };
  // Typing replaces only "card" and leaves the field's ".jpg" behind it, so the field reads
  // "new.tif.jpg". The typed ending has to win over the kept one.
  expectSaved(Script().Type("new.tif\n"), "new.tif", 1);
  // With everything selected first, the field holds just "new.tif", and the result must be the
  // same.
  expectSaved(Script().Press(KeyFor('a'), {.control = true}).Type("new.tif\n"), "new.tif", 1);
  expectSaved(Script().Type("new.jpg\n"), "new.jpg", 0);
  // No type includes png, so it remains part of the name. The same goes for "tiffany", which only
  // begins like a known ending.
  expectSaved(Script().Type("new.png\n"), "new.png.jpg", 0);
  expectSaved(Script().Type("for.tiffany\n"), "for.tiffany.jpg", 0);
  // The same double ending as above, but from an existing file that was clicked and not typed, so
  // its name is kept whole.
  expectSaved(Script().Click("scan.tif.jpg").Click("Save").Click("Replace"), "scan.tif.jpg", 0);
  // The proposal has the ending of the type that was picked, also in another folder.
  expectSaved(Script()
                  .Click("Type")
                  .Click(kTiff.text)
                  .Click("Name")
                  .Press(KeyFor('a'), {.control = true})
                  .Type("Trip\n")
                  .Click("Save"),
              "Trip/card.tif", 1);
}

TEST_F(FileDialogTest, APlaceWhereNothingCanBeSavedIsRefusedAtOnce) {
  // The superuser may write regardless of permission bits, so without this Trip would accept the
  // file when the tests run as root.
  const WithoutPrivileges ordinaryUser;
  fs::permissions(folder / "Trip", fs::perms::owner_read | fs::perms::owner_exec);
  fs::create_directory(folder / "odd.jpg");
  request.mode = ChooserMode::kSave;
  // "1/5" is read as a file "5" in a folder "1", which doesn't exist. "odd" becomes odd.jpg, which
  // is a folder here and so is refused without an offer to replace it. After each alert the dialog
  // is still open for another name.
  EXPECT_THAT(Choose(Script()
                         .Type("1/5\n")
                         .ExpectText("There is no folder")
                         .Click("OK")
                         .Type("Trip/a\n")
                         .ExpectText("You can’t save in")
                         .Click("OK")
                         .Type(".jpg\n")
                         .ExpectText("needs a name")
                         .Click("OK")
                         .Type("*\n")
                         .ExpectText("needs a name")
                         .Click("OK")
                         .Type("odd\n")
                         .ExpectText("is taken")
                         .Click("OK")
                         .Close()),
              ElementsAre());
}

TEST_F(FileDialogTest, SettingsFilesAreWrittenWholeOrNotAtAllAndReadBack) {
  const auto write = [](Script& script, const std::function<void(TByteWriter&)>& body) {
    bool written = false;
    script.Run([&] { written = ChooseAndWriteFile("My best curves.x", "7QSC"_code, {}, body); });
    return written;
  };
  EXPECT_TRUE(write(Script().Click("Save"), [](TByteWriter& writer) { writer.WriteShort(7); }));
  // The body fails after Replace was confirmed. The file from the first write must survive this,
  // which the 7 read back below proves.
  EXPECT_FALSE(write(Script().Click("Save").Click("Replace").ExpectText("Mybestcu.ocv").Click("OK"),
                     [](TByteWriter&) { RaiseFailure(kErrDiskFull); }));

  reportedAlerts.clear();
  const auto read = [](TByteReader& reader, const ChosenSettingsFile& file) {
    EXPECT_EQ(reader.ReadShort(), 7);
    EXPECT_EQ(file.type, "7QSC"_code);
  };
  // The curves type comes second, so the answered type has to follow from the file's extension and
  // not from the first entry.
  const std::vector<FourCharCode> types = {"7QLS"_code, "7QSC"_code};
  Script().Type("Mybestcu.ocv\n").Run([&] { EXPECT_TRUE(ChooseAndReadFile(types, {}, read)); });
  Script().Click("Cancel").Run([&] { EXPECT_FALSE(ChooseAndReadFile(types, {}, read)); });
  EXPECT_THAT(reportedAlerts, testing::IsEmpty());
}

}  // namespace
