/*
 * Checks the text, naming and calendar helpers through their public functions, often with small
 * tables of input and expected output. The cases sit at the edges: malformed UTF-8, characters
 * outside the code page, saturating numbers, names already taken and sizes next to a change of
 * unit. Each test builds its own data, so their order does not matter.
 */
#include "foundation/text/text.h"

#include <gmock/gmock.h>

#include <numeric>

#include "foundation/text/calendar.h"
#include "foundation/text/names.h"

namespace {

using Names = std::vector<std::string>;

TEST(TextTest, EveryByteOfTheCodePageSurvivesUtf8) {
  std::vector<uint8_t> bytes(256);
  std::iota(bytes.begin(), bytes.end(), 0);
  EXPECT_EQ(ToWindows1252(FromWindows1252(bytes)), bytes);
  EXPECT_THAT(ToWindows1252("€’Ÿÿ😀\u0080"), testing::ElementsAre(0x80, 0x92, 0x9F, 0xFF, '?', '?'));
}

TEST(TextTest, StrayBytesBecomeCharactersOfTheirOwn) {
  // C0 AF is overlong, ED B0 80 a surrogate and F5 80 80 80 would be 0x140000, above the last code
  // point. Each of their bytes must come out singly.
  const std::pair<const char*, const char*> cases[] = {
      {"aé€😀", "aé€😀"},   {"caf\xE9!", "café!"},   {"\xE2\x82", "â‚"},
      {"\xC0\xAF", "À¯"}, {"\xED\xB0\x80", "í°€"}, {"\xF5\x80\x80\x80\xFF", "õ€€€ÿ"},
  };
  for (const auto& [text, valid] : cases) EXPECT_EQ(MakeValidUtf8(text), valid);
  EXPECT_EQ(FirstCharacters("aé€😀", 3), "aé€");
}

TEST(TextTest, ComparesWithoutCaseBeyondAscii) {
  EXPECT_TRUE(EqualIgnoringCase("Été à Αθήνα", "ÉTÉ À ΑΘΉΝΑ"));
  // Plain byte order would put "B" before "a".
  EXPECT_LT(CompareIgnoringCase("apple", "Banana"), 0);
}

TEST(TextTest, ParsesAsMuchOfANumberAsThereIs) {
  const std::pair<const char*, int64_t> cases[] = {
      {" \t-12x", -12}, {"+7", 7}, {"", 0}, {"--3", 0}, {"99999999999999999999", INT64_MAX}};
  for (const auto& [text, value] : cases) EXPECT_EQ(ParseLong(text), value) << text;
}

TEST(NamesTest, ANumberGoesToItsPlace) {
  EXPECT_EQ(InsertNumberInTemplate("ab<<<cd>>>ef", 12), "ab12ef");
  EXPECT_EQ(InsertNumberInTemplate("ab<<<cd", 12), "ab12");
  EXPECT_EQ(InsertNumberInTemplate("Layer ", 12), "Layer 12");
  EXPECT_EQ(ReplaceNumberPlaceholder("Layer ", 12), "Layer ");
}

TEST(NamesTest, TemplatesGiveNamesThatAreNotTaken) {
  // Only 1 and 7 count for "Layer ": the expected 8 shows that a trailing letter or another case
  // makes no match.
  const Names taken = {"Layer 1", "Layer 7", "Layer 9b", "layer 20", "Untitled-2"};
  EXPECT_EQ(MakeUniqueFromTemplate("Layer ", taken, 1, Numbering::kFirstFree), "Layer 2");
  EXPECT_EQ(MakeUniqueFromTemplate("Layer ", taken, 1, Numbering::kAfterHighest), "Layer 8");
  EXPECT_EQ(MakeUniqueFromTemplate("Layer ", taken, 0, Numbering::kAfterHighest), "Layer 0");
  EXPECT_EQ(NextUniqueUntitledName(taken), "Untitled-3");

  // The template keeps 30 characters so that its digit fits into 31, and the shortened name must
  // still be recognised as number 1.
  const Names shortened = {"A template that is far too lon1"};
  EXPECT_EQ(
      MakeUniqueFromTemplate("A template that is far too long ", shortened, 1, Numbering::kAfterHighest),
      "A template that is far too lon2");
}

TEST(NamesTest, CopiesAreCountedNotStacked) {
  const Names taken = {"Beach", "Beach copy", "Beach copy 5"};
  // A number without "copy" before it belongs to the name, as in "Beach 2024". The last case
  // counts characters, not bytes: 26 and " copy" make 31.
  const std::pair<const char*, const char*> cases[] = {
      {"Beach", "Beach copy 2"},
      {"Beach copy", "Beach copy 2"},
      {"Beach copy 5", "Beach copy 6"},
      {"Beach 2024", "Beach 2024 copy"},
      {"copy", "copy copy"},
      {"Ääääääääää Öööööööööö Üüüüüüüüüü", "Ääääääääää Öööööööööö Üüüü copy"},
  };
  for (const auto& [name, copy] : cases) EXPECT_EQ(MakeUniqueNumberedName(name, taken), copy);
}

TEST(NamesTest, MemorySizesHaveThreeDigitsOrMore) {
  // Sizes round up to kilobytes: 1'047'552 is exactly 1023 KB, and one byte more would make 1024,
  // so megabytes begin there.
  const std::pair<int64_t, const char*> cases[] = {{0, "0 KB"},
                                                   {1023, "1 KB"},
                                                   {1'047'552, "1023 KB"},
                                                   {1'047'553, "1.00 MB"},
                                                   {16'000'000, "15.3 MB"},
                                                   {int64_t{8} << 30, "8192.0 MB"}};
  for (const auto& [bytes, text] : cases) EXPECT_EQ(FormatMemorySize(bytes), text);
}

TEST(CalendarTest, EveryNumberHasTwoDigits) {
  // Months count from 0 and years from 1900, so 11 and 126 mean December 2026; -1 leaves daylight
  // saving to mktime.
  std::tm local{
      .tm_sec = 7, .tm_min = 6, .tm_hour = 5, .tm_mday = 6, .tm_mon = 11, .tm_year = 126, .tm_isdst = -1};
  const std::time_t time = std::mktime(&local);
  EXPECT_EQ(FormatCalendarDate(time) + " " + FormatCalendarTime(time), "Sun Dec 06 2026 05:06:07");
}

}  // namespace
