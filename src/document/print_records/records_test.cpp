/*
 * Tests the records kept with a document: halftone screens, the print record and the image
 * caption. Most tests write a record to bytes, or build the bytes by hand, then read them and
 * compare, so they pin the stored layout as well as the values. The screen preferences are shared
 * by the whole process, so the test that changes them puts the defaults back.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

#include "codes/foundation.h"
#include "document/print_records/image_caption.h"
#include "document/print_records/print_record.h"
#include "document/print_records/print_settings.h"
#include "foundation/preferences/preference_section.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"
#include "testing/expect_failure.h"

namespace {

using namespace std::string_literals;
using Bytes = std::vector<uint8_t>;
using Inks = HalftoneScreenSet::Inks;
using testing::ElementsAre;
using testing::Pair;

// The writer gets no byte order, so the bytes come in its default one, which a reader made without
// an order matches.
template <typename Record>
Bytes Stored(Record& record) {
  Bytes bytes;
  TByteWriter writer(bytes);
  record.Write(writer);
  return bytes;
}

Bytes BytesOf(const std::string& text) {
  return {text.begin(), text.end()};
}

// Frequencies and angles in tenths.
std::vector<std::pair<long, long>> Rulings(const FourScreens& screens) {
  std::vector<std::pair<long, long>> rulings;
  for (const HalftoneScreen& screen : screens) {
    // Rounding to tenths lets computed values be compared as whole numbers: 47.4 lines at 108.4
    // degrees is the pair 474, 1084.
    rulings.emplace_back(std::lround(FixedToReal(screen.frequency) * 10),
                         std::lround(FixedToReal(screen.angle) * 10));
  }
  return rulings;
}

TEST(HalftoneScreens, AutomaticScreens) {
  EXPECT_THAT(Rulings(HalftoneScreenSet(Inks::kProcess).screens),
              ElementsAre(Pair(474, 1084), Pair(474, 1616), Pair(500, 900), Pair(530, 450)));
  // The same four screens as for process inks, with the last one moved to the front.
  EXPECT_THAT(Rulings(HalftoneScreenSet(Inks::kDuotone).screens),
              ElementsAre(Pair(530, 450), Pair(474, 1084), Pair(474, 1616), Pair(500, 900)));

  // The requested frequency is not kept exactly: 133 at a resolution of 2400 becomes 141.4 on the
  // last screen.
  FourScreens screens;
  ComputeAutoScreens({.resolution = IntToFixed(2400), .frequency = IntToFixed(133)}, screens);
  EXPECT_THAT(Rulings(screens).back(), Pair(1414, 450));

  for (const auto& [resolution, frequency] : {std::pair{100, 25}, {300, 53}, {1200, 120}}) {
    screens[0].SetDefaultForResolution(IntToFixed(resolution));
    EXPECT_EQ(screens[0].frequency, IntToFixed(frequency));
  }
}

TEST(HalftoneScreens, CustomTextsFollowAllFixedParts) {
  HalftoneScreenSet set(Inks::kProcess);
  set.flags = {.printerDefault = false, .accurate = true};
  set.screens[1] = {.shape = DotShape::kCustom, .spotFunction = "{pop}"};
  set.screens[3] = {.shape = DotShape::kCustom, .spotFunction = "{mul }"};
  const Bytes bytes = Stored(set);
  // The first three screens take 18 bytes each, which makes 54. The fourth starts with 53 and 45
  // as fixed-point numbers around its unit. Its shape is FFFA, or -6, the negated length of "{mul
  // }". The texts come after the last screen, in the order of the screens.
  EXPECT_EQ(Bytes(bytes.begin() + 54, bytes.end()),
            BytesOf("\0\x35\0\0\0\1\0\x2D\0\0\xFF\xFA\0\0\0\0\1\0{pop}{mul }"s));

  // Starts from other screens than the stored ones, so that equality can't come from the defaults.
  HalftoneScreenSet read(Inks::kDuotone);
  TByteReader reader(bytes);
  read.Read(reader);
  EXPECT_EQ(read, set);
}

TEST(HalftoneScreens, OldAndOddRecords) {
  const auto read = [](int16_t unit, int16_t degrees, int16_t shape) {
    Bytes bytes;
    TByteWriter writer(bytes);
    // An ink takes 16 bytes here: the frequency 60, the unit, the angle, the shape and two zeros.
    for (int ink = 0; ink < 4; ++ink)
      writer.WriteShortArray(std::array<int16_t, 8>{60, 0, unit, degrees, 0, shape});
    TByteReader reader(bytes);
    HalftoneScreenSet set(Inks::kProcess);
    set.Read(reader, 3);
    return set;
  };
  // A unit of 3 is read as per inch and does not fail.
  EXPECT_EQ(read(3, 45, 3).screens[3].unit, DensityUnit::kPerInch);
  EXPECT_EQ(read(1, 45, 3).screens[3].shape, DotShape::kSquare);
  EXPECT_FALSE(read(1, 45, 3).flags.printerDefault);
  // Shape 5 in these records turns into the printer's default and leaves a diamond as the shape.
  EXPECT_TRUE(read(1, 45, 5).flags.printerDefault);
  EXPECT_EQ(read(1, 45, 5).screens[0].shape, DotShape::kDiamond);
  EXPECT_EQ(FailureCodeOf([&] { read(1, 181, 0); }), kErrDamagedData);
  EXPECT_EQ(FailureCodeOf([&] { read(1, 45, 7); }), kErrDamagedData);
  // A negative shape announces a text, here of 32768 bytes. That length doesn't fit in 16 signed
  // bits, and the 64 bytes given run out before it.
  EXPECT_EQ(FailureCodeOf([&] { read(1, 45, -32768); }), kErrEndOfFile);
}

TEST(HalftoneScreens, OnlyASpotFunctionThatComputesReachesPostScript) {
  const auto postScriptOf = [](const HalftoneScreen& screen) {
    Bytes bytes;
    TByteWriter writer(bytes);
    screen.WriteSpotFunction(writer);
    return std::string(bytes.begin(), bytes.end());
  };
  // Covers a leading blank, a brace right after a word, a number without a leading zero and a
  // nested procedure. The text must come out unchanged.
  const std::string harmless = " {dup 0 lt{-.5 mul}if\n add}";
  EXPECT_EQ(postScriptOf({.shape = DotShape::kCustom, .spotFunction = harmless}),
            "3473408 65536 div 2949120 65536 div\n" + harmless + "\n");
  // Refused texts must give the same output as a default screen. Among them are a word outside the
  // braces, a second procedure, braces that don't balance, "e", which has the letters of a number
  // but is none, and a comment sign.
  for (const char* text :
       {"", "pop", "{(a) deletefile}", "{pop} {pop}", "{{pop}", "{pop}}", "}{", "{e}", "{1%\n}"}) {
    EXPECT_EQ(postScriptOf({.shape = DotShape::kCustom, .spotFunction = text}), postScriptOf({})) << text;
  }
}

TEST(HalftoneScreens, NewDocumentsTakeTheRememberedOnes) {
  Features features;
  InstallScreenPreferences(features);
  TPreferenceSection& section = features.SectionWithCode("scrn"_code);
  GetScreenPreferences().grayScreen.screen.shape = DotShape::kLine;
  const Bytes stored = Stored(section);
  // Without a reader the section returns to its defaults, so the line shape seen later must come
  // from the stored bytes.
  section.ReadFrom(nullptr);
  EXPECT_EQ(PrintSettings().grayScreen.screen.shape, DotShape::kDiamond);

  TByteReader reader(stored);
  section.ReadFrom(&reader, section.Version());
  EXPECT_EQ(PrintSettings().grayScreen.screen.shape, DotShape::kLine);
  EXPECT_EQ(reader.Remaining(), 0);
  // Puts the defaults back for the tests that follow.
  section.ReadFrom(nullptr);
}

TEST(PrintRecord, KeepsEveryByteOfASoundRecordAndNoneOfAnother) {
  Bytes bytes(PrintRecord::kStoredSize);
  // The bytes differ from each other, so a field that is skipped or swapped shows up in the
  // comparison.
  std::iota(bytes.begin(), bytes.end(), 0);
  const PrintRecord record = PrintRecord::FromBytes(bytes);
  EXPECT_EQ(record.ToBytes(), bytes);
  // The number of copies lies at bytes 68 and 69, low byte first.
  EXPECT_EQ(record.copies, 69 << 8 | 68);

  EXPECT_EQ(PrintRecord::FromBytes(std::span(bytes).first(123)), PrintRecord());
  // These two bytes are pageWidth120, and a width of zero describes no page.
  bytes[28] = bytes[29] = 0;
  EXPECT_EQ(PrintRecord::FromBytes(bytes), PrintRecord());
}

TEST(ImageCaption, DatasetsAreSortedCutAndKept) {
  // In order: a dataset of another record, an unknown one, a keyword, the urgency, a headline of
  // 300 letters, a text in the code page and a keyword that claims 7 bytes but has 3. The "5" has
  // its own literal because \1 followed by 5 would be one octal escape.
  const Bytes file = BytesOf(
      "\x1C\1\x78\0\1x"
      "\x1C\2\xC8\0\2??"
      "\x1C\2\x19\0\3sea"
      "\x1C\2\x0A\0\1"
      "5"
      "\x1C\2\x69\1\x2C"s +
      std::string(300, 'h') + "\x1C\2\x78\0\3\xE9t\xE9\x1C\2\x19\0\7cut"s);
  TImageCaption caption;
  TByteReader reader(file);
  caption.Read(reader);
  EXPECT_EQ(caption.text, "été");
  // The other record and the damaged keyword are gone and the headline is cut to 255. The rest
  // follows the order of Write: version, table, urgency, keywords, unknown datasets. No mark
  // appears, as the texts fit the code page.
  EXPECT_EQ(Stored(caption),
            BytesOf("\x1C\2\0\0\2\0\2\x1C\2\x78\0\3\xE9t\xE9\x1C\2\x69\0\xFF"s + std::string(255, 'h') +
                    "\x1C\2\x0A\0\1"
                    "5\x1C\2\x19\0\3sea\x1C\2\xC8\0\2??"s));
}

TEST(ImageCaption, OtherScriptsAreKeptAsUtf8AndCutBetweenLetters) {
  TImageCaption caption;
  for (int i = 0; i < 20000; ++i) caption.text += "ж";
  // 29 characters but 42 bytes, so it survives a limit of 32 only if characters are counted.
  caption.city = "Petropavlovsk / Петропавловск";
  caption.keywords = {"café"};
  const Bytes file = Stored(caption);
  TImageCaption read;
  TByteReader reader(file);
  read.Read(reader);
  // The text has 40000 bytes. The largest even number within 32767 is 32766, or 16383 whole
  // letters.
  caption.text.resize(32766);
  EXPECT_EQ(read, caption);
}

TEST(ImageCaption, UnknownDatasetsKeepTheMarkOfTheirCoding) {
  // Both letters would fit the code page, but dataset 116 has no field and is kept as UTF-8 bytes.
  // The caption must therefore stay UTF-8, with the mark written once.
  const Bytes file = BytesOf("\x1C\1\x5A\0\3\x1B%G\x1C\2\0\0\2\0\2\x1C\2\x78\0\2é\x1C\2\x74\0\2©"s);
  TImageCaption caption;
  TByteReader reader(file);
  caption.Read(reader);
  EXPECT_EQ(caption.text, "é");
  EXPECT_EQ(Stored(caption), file);
}

TEST(ImageCaption, AHugeTextDoesNotSpoilWhatFollows) {
  TImageCaption caption;
  // Without the cut, the 16-bit length would wrap from 70000 to 4464, and the reader would look
  // for the next dataset in the middle of the text.
  caption.text.assign(70000, 't');
  caption.city = "Ulm";
  const Bytes file = Stored(caption);
  TImageCaption read;
  TByteReader reader(file);
  read.Read(reader);
  EXPECT_EQ(read.text.size(), 32767u);
  EXPECT_EQ(read.city, "Ulm");
}

}  // namespace
