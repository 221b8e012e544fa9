/*
 * Checks the stored layout of the general preferences byte by byte, their way through the section
 * and back, and the signals on a change. Store and Load drive the same section object that the
 * program uses, on little-endian bytes in memory.
 */
#include "shell/preferences_record.h"

#include <gmock/gmock.h>

#include "foundation/preferences/preference_section.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"
#include "platform/host.h"

namespace {

using testing::ElementsAre;

// Offsets in the section.
constexpr size_t kInterpolation = 2;
// Three shorts and ten flags of one byte come before it: 6 + 10.
constexpr size_t kRulerUnit = 16;
constexpr size_t kFirstAcquisitionText = 556;
// A text takes 256 bytes, its count and room for 255 characters.
constexpr size_t kScreen = kFirstAcquisitionText + 5 * 256;
constexpr size_t kGrid = kScreen + 12;

class Preferences : public testing::Test {
protected:
  Preferences() { InstallGeneralPreferences(features); }

  static TPreferenceSection& GeneralSection() { return GetFeatures().SectionWithCode("pref"_code); }
  // Leaves the defaults in force after writing, so that a later Load can't pass on values that
  // were merely left over.
  static std::vector<uint8_t> Store(const PreferencesRecord& record) {
    ApplyPreferences(record);
    std::vector<uint8_t> bytes;
    TByteWriter writer(bytes, ByteOrder::kLittleEndian);
    GeneralSection().Write(writer);
    ApplyPreferences({});
    return bytes;
  }
  static void Load(const std::vector<uint8_t>& bytes) {
    TByteReader reader(bytes, ByteOrder::kLittleEndian);
    GeneralSection().Read(&reader);
  }

  // The host is declared first, so it is there before the features and outlives them.
  platform::Host host;
  Features features;
};

TEST_F(Preferences, TheSectionHasItsLayoutAndReadsBack) {
  PreferencesRecord record{.rulerUnit = RulerUnit::kPoints,
                           .scratchVolume2 = "/mnt/größer",
                           .flatOption = true,
                           .acquisitionTexts = {"1", "2", "3", "4", "5"},
                           .grid = {.shown = true, .color1 = {0x1111, 0x2222, 0x3333}, .size = 16}};
  const auto bytes = Store(record);
  ASSERT_EQ(bytes.size(), kGrid + 12);
  EXPECT_EQ(bytes[kRulerUnit], 3);
  // The fifth text lies in the fourth place, and the 1 steps over its count.
  EXPECT_EQ(bytes[kFirstAcquisitionText + 3 * 256 + 1], '5');
  EXPECT_THAT(std::vector(bytes.begin() + kGrid, bytes.end()),
              ElementsAre(1, 0, 0x11, 0x22, 0x33, 0, 204, 204, 204, 16, 0, 1));

  Load(bytes);
  // The option was written as true, but reading switches it off.
  record.flatOption = false;
  EXPECT_EQ(GetPreferences(), record);
}

TEST_F(Preferences, AScratchVolumeOfAnyPathIsKept) {
  // One path has letters beyond ASCII and one is longer than 255 bytes, so both need the settings.
  // The plain one comes last, to show that the long path before it isn't read back.
  for (const std::string& path :
       {std::string("/media/Фото"), "/" + std::string(300, 'x'), std::string("/mnt")}) {
    Load(Store({.scratchVolume1 = path}));
    EXPECT_EQ(GetPreferences().scratchVolume1, path);
  }
}

TEST_F(Preferences, ImpossibleValuesAreNoticed) {
  auto bytes = Store({});
  // 77 is pinned to the last interpolation and a grid size of 0 becomes 8. Both happen to be the
  // defaults, so the whole record can be compared.
  bytes[kInterpolation] = 77;
  bytes[kGrid + 9] = 0;
  Load(bytes);
  EXPECT_EQ(GetPreferences(), PreferencesRecord());
}

TEST_F(Preferences, ListenersHearOnlyOfWhatChanged) {
  std::vector<std::string> heard;
  const Connection display =
      GetPreferencesSignals().displayChanged.Connect([&] { heard.push_back("display"); });
  const Connection units = GetPreferencesSignals().unitsChanged.Connect([&] { heard.push_back("units"); });

  // The beep belongs to neither signal. The third call repeats the traditional points of the
  // second, so it is heard for the display alone.
  ApplyPreferences({.beepWhenDone = true});
  ApplyPreferences({.traditionalPoints = true});
  ApplyPreferences({.fastCmyk = false, .traditionalPoints = true});
  EXPECT_THAT(heard, ElementsAre("units", "display"));
}

}  // namespace
