/*
 * Checks parsing and formatting with tables of entries and their expected results, then lengths
 * and resolutions with their unit names. The first tests count on a locale with a decimal point
 * and a thousands comma. The last one needs the opposite and therefore runs in a child process,
 * whose exit code carries its result.
 */
#include "framework/controls/number_text.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using Kind = ParsedNumber::Kind;

TEST(NumberText, Parses) {
  // With 2 decimals these ends mean -5.00 and 200.00.
  constexpr NumberRange kRange{-500, 20000};
  // Rounding comes before the range check: "200.005" becomes 20001 and is out of range. "0,125" is
  // 12.5 hundredths and rounds to 13, while "1,200" could be a group of thousands and is refused.
  const struct {
    const char* text;
    int decimals;
    ParsedNumber expected;
  } cases[] = {
      {" 42 ", 0, {Kind::kNumber, 42}},
      {"000", 0, {Kind::kNumber, 0}},
      {"0000000000000000000000007", 0, {Kind::kNumber, 7}},
      {"-+5", 0, {Kind::kNumber, -5}},
      {"3", 2, {Kind::kNumber, 300}},
      {".5", 2, {Kind::kNumber, 50}},
      {"0.", 2, {Kind::kNumber, 0}},
      {"1.004", 2, {Kind::kNumber, 100}},
      {"1.005", 2, {Kind::kNumber, 101}},
      {"-1.005", 2, {Kind::kNumber, -101}},
      {"12,5", 2, {Kind::kNumber, 1250}},
      {"0,125", 2, {Kind::kNumber, 13}},
      {"\u0661\u0662\u066b\u0665", 2, {Kind::kNumber, 1250}},
      {"\uff13", 0, {Kind::kNumber, 3}},
      {"200.005", 2, {Kind::kOutOfRange, 20000}},
      {"-501", 0, {Kind::kOutOfRange, -500}},
      {"99999999999999999999999", 0, {Kind::kOutOfRange, 20000}},
      {"  ", 0, {Kind::kBlank}},
      {"1.5", 0, {Kind::kNotANumber}},
      {"1.2.3", 2, {Kind::kNotANumber}},
      {"1.2,3", 2, {Kind::kNotANumber}},
      {"1,200", 2, {Kind::kNotANumber}},
      {"5\u00b2", 0, {Kind::kNotANumber}},
      {"1 2", 0, {Kind::kNotANumber}},
      {"12px", 0, {Kind::kNotANumber}},
      {"--5", 0, {Kind::kNotANumber}},
      {"+", 0, {Kind::kNotANumber}},
      {".", 2, {Kind::kNotANumber}},
  };
  for (const auto& [text, decimals, expected] : cases) {
    EXPECT_EQ(ParseFixedNumber(text, decimals, kRange), expected) << text;
  }
}

TEST(NumberText, RefusesWhatDoesNotFit32Bits) {
  constexpr NumberRange kAll{INT32_MIN, INT32_MAX};
  EXPECT_EQ(ParseFixedNumber("2147483647", 0, kAll), (ParsedNumber{Kind::kNumber, INT32_MAX}));
  EXPECT_EQ(ParseFixedNumber("2147483648", 0, kAll), (ParsedNumber{Kind::kOutOfRange, INT32_MAX}));
  // The digits kept, 2147483647, still fit; the 5 that is cut off rounds them up beyond the limit.
  EXPECT_EQ(ParseFixedNumber("214748364.75", 1, kAll), (ParsedNumber{Kind::kOutOfRange, INT32_MAX}));
}

TEST(NumberText, Formats) {
  // Covers the padding of small values, a zero that takes no plus sign, and the one value whose
  // size does not fit in 32 bits.
  const struct {
    int32_t value;
    NumberFormat format;
    const char* expected;
  } cases[] = {
      {12345, {.decimals = 2}, "123.45"},
      {12300, {.decimals = 2}, "123"},
      {12300, {.decimals = 2, .dropTrailingZeros = false}, "123.00"},
      {-5, {.decimals = 2}, "-0.05"},
      {100, {}, "100"},
      {7, {.showPlusSign = true}, "+7"},
      {0, {.decimals = 2, .showPlusSign = true}, "0"},
      {INT32_MIN, {.decimals = 1}, "-214748364.8"},
  };
  for (const auto& [value, format, expected] : cases) EXPECT_EQ(FormatFixedNumber(value, format), expected);
}

TEST(NumberText, NamesLengthsAndResolutions) {
  constexpr Fixed k72 = IntToFixed(72);
  // 324 pixels at 72 per inch are 4.5 inches: two columns of 2 inches and the half inch between
  // them.
  const PrintersUnits units{.columnWidth = IntToFixed(2), .gutter = kFixedOne / 2};
  EXPECT_EQ(FormatMeasure(1, LengthUnit::kPixels, k72), "1 pixel");
  EXPECT_EQ(FormatMeasure(72, LengthUnit::kInches, k72), "1 inch");
  // 100 / 72 is 1.3888..., rounded to three decimals.
  EXPECT_EQ(FormatMeasure(100, LengthUnit::kInches, k72), "1.389 inches");
  EXPECT_EQ(FormatMeasure(72, LengthUnit::kCentimeters, k72), "2.54 cm");
  EXPECT_EQ(FormatMeasure(72, LengthUnit::kPicas, k72), "6 picas");
  EXPECT_EQ(FormatMeasure(324, LengthUnit::kColumns, k72, units), "2 columns");
  EXPECT_EQ(FormatMeasure(0, LengthUnit::kPoints, k72), "0.1 points");
  // Without a resolution the length runs into its upper limit.
  EXPECT_EQ(FormatMeasure(5, LengthUnit::kInches, 0), "400 inches");

  EXPECT_EQ(FormatResolution(kFixedOne, ResolutionUnit::kPerInch), "1 pixel per inch");
  // 72 / 2.54 is 28.346; two blanks bring the "28" to 4 characters.
  EXPECT_EQ(FormatResolution(k72, ResolutionUnit::kPerCentimeter, 4), "  28.346 pixels per cm");
}

// The toolkit reads the locale only once, so this needs a process of its own.
TEST(NumberTextDeathTest, FollowsALocaleWithADecimalComma) {
  // This style starts the program afresh for the child, so no earlier test has made it read the
  // locale.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto inGerman = [] {
    // Must come before the first call that asks for the separators.
    setenv("LC_ALL", "de_DE.UTF-8", 1);
    EXPECT_EQ(FormatFixedNumber(-123450, {.decimals = 2}), "-1234,5");
    // Here the comma is the decimal sign, so three digits after it are no group: 1.005 rounds to
    // 101. The point is now the doubtful one, refused in "1.005" but accepted in "1.5".
    EXPECT_EQ(ParseFixedNumber("1,005", 2, {0, 999}).value, 101);
    EXPECT_EQ(ParseFixedNumber("1.5", 2, {0, 999}).value, 150);
    EXPECT_EQ(ParseFixedNumber("1.005", 2, {0, 999}).kind, ParsedNumber::Kind::kNotANumber);
    // Failures in the child do not reach the parent by themselves, so they become exit code 1,
    // which the parent compares with 0.
    std::_Exit(testing::Test::HasFailure());
  };
  EXPECT_EXIT(inGerman(), testing::ExitedWithCode(0), "");
}

}  // namespace
