/*
 * Runs whole starts and saves against real files in a temporary folder, with three sections that
 * log each read. kFile is the reference: it is compared byte for byte with what is saved, and the
 * other tests cut it, alter it or flip its bits. Damage must end in one alert, a renamed file and
 * defaults for what couldn't be read, not in a failed start.
 */
#include "foundation/preferences/preferences.h"

#include <gmock/gmock.h>

#include <random>

#include "codes/foundation.h"
#include "codes/foundation/preferences.h"
#include "foundation/files/paths.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/testing/hostile_disk.h"
#include "foundation/testing/recorded_alerts.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

using Bytes = std::vector<uint8_t>;
using testing::ElementsAre;

// Stores a number and a text, and notes what is done with it.
class Section : public TPreferenceSection {
public:
  Section(std::string& log, FourCharCode code, int16_t version, int16_t oldestReadable = 0)
      : TPreferenceSection(code, version, oldestReadable), log_(log) {}

  void Read(TByteReader* reader) override {
    // Logged before anything can fail. The blank code of `unstored` shows as a space.
    log_ += FourCharCodeText(Code())[0];
    if (failsToStart) RaiseFailure(kErrOutOfMemory);
    number = reader ? reader->ReadShort() : -1;
    text = reader ? reader->ReadCountedString() : "default";
    // Stays 0 when defaults are set, because ReadFrom then gets no version.
    versionRead = StoredVersion();
  }
  void Write(TByteWriter& writer) override {
    writer.WriteShort(number);
    writer.WriteCountedString(text);
  }

  bool HasDefaults() const { return number == -1 && text == "default"; }

  int16_t number = 0;
  std::string text;
  int16_t versionRead = 0;
  bool failsToStart = false;

private:
  std::string& log_;
};

// clang-format off
const Bytes kFile = {
    'w', 'i', 'n', 'L', 0, 24, 1, 2, 0,
    'a', 't', 'o', 'r',  3, 0,  48, 0, 0, 0,  3, 0, 0, 0,
    'f', 'e', 'r', 'p', 13, 0,  40, 0, 0, 0,  5, 0, 0, 0,
    0, 0, 0,
    2, 1, 2, 'a', 'b', 0, 0, 0,
    7, 0, 0,
};
// clang-format on

class PreferencesTest : public testing::Test {
protected:
  // The module keeps pointers to the sections below, so it must drop them before they are
  // destroyed.
  ~PreferencesTest() override { ForgetPreferenceSections(); }

  void Start() {
    // A test may start several times, and the checks count the alerts of the latest start.
    alerts.shown.clear();
    // `general` is given last but its body comes first, so directory and bodies differ in order.
    LoadPreferencesAtStartup({&rotation, &unstored, &general}, file);
  }
  void StartWith(const Bytes& bytes) {
    PutFile(file, bytes);
    Start();
  }
  void ExpectDamageWasHandled(const Bytes& bytes) {
    ASSERT_EQ(alerts.shown.size(), 1u);
    EXPECT_EQ(alerts.shown[0].value, kErrPreferencesDamaged);
    // One damaged body leaves the other section intact, so only one of them needs to have defaults
    // here.
    EXPECT_TRUE(general.HasDefaults() || rotation.HasDefaults());
    // The exact list also shows that no file is left under the original name.
    ASSERT_THAT(ListFolder(folder.Path()), ElementsAre(folder / "preferences.damaged"));
    EXPECT_EQ(BytesOfFile(folder / "preferences.damaged"), bytes);
  }

  const TemporaryFolder folder;
  // Built from `folder`, so it must be declared after it.
  std::filesystem::path file = folder / "preferences";
  RecordedAlerts alerts;
  std::string log;
  Section rotation{log, "rota"_code, 3, 2};
  Section unstored{log, kBlankCode, 1};
  Section general{log, "pref"_code, 13};
};

TEST_F(PreferencesTest, TheFileIsExactToTheByte) {
  Start();
  EXPECT_TRUE(general.HasDefaults() && alerts.shown.empty());
  general.number = 0x0102;
  general.text = "ab";
  rotation.number = 7;
  rotation.text = "";
  SavePreferencesFile();
  EXPECT_EQ(BytesOfFile(file), kFile);

  // Wiped so that the values checked below can only come from the file.
  general.number = rotation.number = 0;
  Start();
  EXPECT_EQ(general.number, 0x0102);
  EXPECT_EQ(general.text, "ab");
  EXPECT_EQ(rotation.number, 7);
}

TEST_F(PreferencesTest, TheGeneralOnesAreReadFirstAndAStartThatFailsSavesNothing) {
  Start();
  EXPECT_EQ(log, "pr ");
  // This section is read last, after the others have loaded. It fails once in ReadSection and
  // again when its defaults are set, and the second failure ends the start.
  unstored.failsToStart = true;
  const auto failure = Protect([&] { StartWith(kFile); });
  ASSERT_TRUE(failure);
  EXPECT_EQ(failure->message, FailureMessage(kTextReadingPreferences));
  SavePreferencesFile();
  EXPECT_EQ(BytesOfFile(file), kFile);
}

TEST_F(PreferencesTest, AVersionOutOfRangeMeansDefaultsForThatSectionOnly) {
  for (const uint8_t version : {1, 2, 3, 4}) {
    Bytes bytes = kFile;
    // Byte 13 is the low byte of rotation's version: 9 for the header and 4 for the code.
    bytes[13] = version;
    StartWith(bytes);
    // Rotation reads versions 2 to 3; for 1 and 4 it gets defaults and the version 0.
    EXPECT_EQ(rotation.versionRead, version == 2 || version == 3 ? version : 0);
    EXPECT_EQ(general.text, "ab");
    EXPECT_TRUE(alerts.shown.empty());
  }
}

TEST_F(PreferencesTest, ReadsTheOtherFormsOfTheHeader) {
  // In turn: big-endian numbers, another version without an order byte (so the body begins at 22,
  // not 23), and a foreign signature saved by its version. These bodies aren't aligned to 4, which
  // reading doesn't require.
  const Bytes forms[] = {
      {'w', 'i', 'n', 'L', 0, 24, 0, 0, 1, 'r', 'o', 't', 'a', 0, 3, 0, 0, 0, 23, 0, 0, 0, 3, 0, 7, 0},
      {'w', 'i', 'n', 'L', 0, 23, 1, 0, 'a', 't', 'o', 'r', 3, 0, 22, 0, 0, 0, 3, 0, 0, 0, 7, 0, 0},
      {'o', 't', 'h', 'r', 0, 24, 1, 1, 0, 'a', 't', 'o', 'r', 3, 0, 23, 0, 0, 0, 3, 0, 0, 0, 7, 0, 0},
  };
  for (const Bytes& bytes : forms) {
    StartWith(bytes);
    EXPECT_EQ(rotation.number, 7);
    // A section absent from the directory gets defaults, and that is no damage.
    EXPECT_TRUE(general.HasDefaults() && alerts.shown.empty());
  }
}

TEST_F(PreferencesTest, AFileCutAtAnyLengthIsSetAsideWithOneAlert) {
  for (size_t length = 0; length < kFile.size(); ++length) {
    SCOPED_TRACE(length);
    const Bytes bytes(kFile.begin(), kFile.begin() + length);
    StartWith(bytes);
    ExpectDamageWasHandled(bytes);
    // Rotation's body ends at byte 51, the end of the file, so any cut fails before a section is
    // read. Even an intact body of `general` is then unused.
    EXPECT_TRUE(general.HasDefaults() && rotation.HasDefaults());
  }
  // After a damaged start saving is allowed again and writes a sound file.
  SavePreferencesFile();
  Start();
  EXPECT_TRUE(alerts.shown.empty());
}

TEST_F(PreferencesTest, NoiseIsSetAsideWithOneAlert) {
  std::mt19937 random(1);
  // Noise from the first byte, after the order byte, and after the count of sections.
  for (const size_t soundBytes : {0, 7, 9}) {
    Bytes bytes(kFile.begin(), kFile.begin() + soundBytes);
    while (bytes.size() < 500) bytes.push_back(static_cast<uint8_t>(random() & 0x7F));
    StartWith(bytes);
    ExpectDamageWasHandled(bytes);
    EXPECT_TRUE(general.HasDefaults() && rotation.HasDefaults());
  }
}

TEST_F(PreferencesTest, DamageInOneSectionCostsNoOther) {
  Bytes bytes = kFile;
  // The last byte is the length of rotation's text; 1 promises a character beyond the end of the
  // body.
  bytes.back() = 1;
  StartWith(bytes);
  ExpectDamageWasHandled(bytes);
  EXPECT_TRUE(rotation.HasDefaults());
  EXPECT_EQ(general.text, "ab");

  bytes = kFile;
  bytes[42] = 200;  // the length of the first section's text
  StartWith(bytes);
  ExpectDamageWasHandled(bytes);
  EXPECT_TRUE(general.HasDefaults());
  // Rotation has a reader of its own, so the failure before it doesn't shift its position.
  EXPECT_EQ(rotation.number, 7);
}

// The format has no checksum, so a flipped bit may also just be another value.
TEST_F(PreferencesTest, NoFlippedBitStopsTheStart) {
  for (size_t bit = 0; bit < 8 * kFile.size(); ++bit) {
    SCOPED_TRACE(bit);
    Bytes bytes = kFile;
    // % binds tighter than <<, so this flips bit 0 to 7 of the byte.
    bytes[bit / 8] ^= 1 << bit % 8;
    ASSERT_EQ(FailureCodeOf([&] { StartWith(bytes); }), std::nullopt);
    if (!alerts.shown.empty()) ExpectDamageWasHandled(bytes);
  }
}

TEST_F(PreferencesTest, AFullDiskKeepsTheEarlierPreferences) {
  const SmallVolume volume(64 * 1024);
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  file = volume / "preferences";
  StartWith(kFile);
  // Filled after the start, so only the save runs out of space.
  volume.Fill();
  general.text = "changed";
  SavePreferencesFile();
  EXPECT_EQ(BytesOfFile(file), kFile);
}

}  // namespace
