/*
 * Pins down the exact text of rounded numbers, escaped strings and hex lines.
 */
#include "print/postscript/postscript_output.h"

#include <gtest/gtest.h>

#include "print/postscript/rows/postscript_rows.h"

namespace {

TEST(PostScriptOutput, NumbersHaveAtMostFourDecimals) {
  // Among these are a carry into the whole part, decimals that begin with a zero, and a tiny
  // negative number that must lose its sign.
  const std::pair<double, const char*> cases[] = {
      {1, "1"},        {1.5, "1.5"},        {-0.5, "-0.5"}, {0.00004, "0"},
      {-0.00004, "0"}, {10.00996, "10.01"}, {0.99996, "1"}, {2'160'000.25, "2160000.25"}};
  for (const auto& [value, text] : cases) EXPECT_EQ(PostScriptReal(value), text);
}

TEST(PostScriptOutput, StringsAreEscaped) {
  EXPECT_EQ(PostScriptString("a(È\\)\n"), R"((a\(\310\\\)\012))");
}

TEST(PostScriptOutput, HexLinesHold32Bytes) {
  std::string fullLine;
  for (int i = 0; i < 32; ++i) fullLine += "4A";
  EXPECT_EQ(rows::EncodeHexLines(std::vector<uint8_t>(33, 0x4A), "%"), "%" + fullLine + "\r\n%4A\r\n");
}

}  // namespace
