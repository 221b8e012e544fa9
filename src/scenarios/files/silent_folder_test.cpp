// A folder on the network whose computer is switched off while the program works with it.

#include <gmock/gmock.h>

#include "app/testing/program_fixture.h"
#include "document/image/image_document.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/file_replacement.h"
#include "foundation/settings/settings.h"
#include "foundation/testing/hostile_disk.h"

namespace {

using platform::Key;
using platform::KeyFor;
using platform::Script;

// Opens a photo from a small volume, makes that volume fall silent, and checks that the program
// can still open, save and exit. The order matters: the photo must be in memory before the silence
// begins, and the program has to end while it lasts. A test is skipped where the volume cannot be
// set up or silenced.
constexpr LongPoint kWide = {40, 60};
constexpr LongPoint kTall = {60, 40};
constexpr platform::Modifiers kWithControl{.control = true};

// A base of its own, listed before ProgramFixture, so that the volume is there before the program
// and goes only after it.
struct WithShare {
  const SmallVolume share{1 << 20};
};

class SilentFolderTest : protected WithShare, public ProgramFixture {
protected:
  void SetUp() override {
    if (!share.Refusal().empty()) GTEST_SKIP() << share.Refusal();
    const std::vector<uint8_t> photo = jpeg::Encode(jpeg::MakePhoto(kWide.h, kWide.v));
    ReplaceFileContents(share / "away.jpg", photo);
    ReplaceFileContents(home.Path() / "near.jpg", photo);
  }

  LongPoint SavedSize(const char* name) const { return OpenPhoto(home.Path() / name)->GetBounds().Size(); }
};

TEST_F(SilentFolderTest, KeepsNobodyFromOpeningSavingAndLeaving) {
  const std::vector<std::string> turn = {"Orientation", "Turn Right"};
  Start({"-u", share / "away.jpg"});
  Play(Script().ChooseMenu(turn));
  // Makes the dialogs start in the folder that is about to fall silent.
  WriteAppSettingString("LastFolder", share.Path().native());
  const SilentVolume silent(share);
  if (!silent.Refusal().empty()) GTEST_SKIP() << silent.Refusal();

  // Another photo is opened, changed and saved.
  Play(Script()
           .Press(KeyFor('o'), kWithControl)
           .ExpectText("Waiting for this folder")
           .Type((home.Path() / "near.jpg\n").native())
           .ExpectText("near.jpg – ")
           .ChooseMenu(turn)
           .ChooseMenu({"File", "Save"})
           .Type("saved\n")
           .ExpectText("Save as JPEG")
           .Click("Save")
           .ExpectText("saved.jpg – "));
  // {60, 40} shows that the turn is in the file and not only on the screen.
  EXPECT_EQ(SavedSize("saved.jpg"), kTall);

  // So is the one from there, in another folder.
  Play(Script()
           .ChooseMenu({"Window", "1 away.jpg"})
           .ChooseMenu({"File", "Save As"})
           .ExpectText("Waiting for this folder")
           .Press(Key::kReturn)
           .ExpectText("Waiting for this folder")
           .Click("Name")
           .Press(KeyFor('a'), kWithControl)
           .Type((home.Path() / "rescued.jpg\n").native())
           .ExpectText("Save as JPEG")
           .Click("Save")
           .ExpectText("rescued.jpg – "));
  // The pixels came from memory, as their own folder no longer answers.
  EXPECT_EQ(SavedSize("rescued.jpg"), kTall);

  Play(Script().ChooseMenu({"File", "Exit"}));
  EXPECT_TRUE(platform::IsQuitting());
  EXPECT_THAT(reportedAlerts, testing::IsEmpty());
  // Ends the program here, since silent goes out of scope when the test returns and leaving would
  // then no longer be tried with a dead folder.
  End();
}

}  // namespace
