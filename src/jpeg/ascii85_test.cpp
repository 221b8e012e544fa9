/*
 * Checks the encoder and decoder against known text in both directions, and then the decoder alone
 * on blanks and damaged input. The encoder gets single bytes, so its state must survive between
 * calls.
 */
#include "jpeg/ascii85.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

namespace jpeg {
namespace {

using namespace std::string_literals;

std::vector<uint8_t> BytesOf(std::string_view text) {
  return {text.begin(), text.end()};
}

// A byte at a time, so that groups and lines must carry over.
std::string Encoded(std::string_view bytes) {
  std::string text;
  Ascii85Encoder encoder([&](auto piece) { text.append(piece.begin(), piece.end()); });
  for (const uint8_t byte : bytes) encoder.Write({&byte, 1});
  encoder.Finish();
  return text;
}

// The long cases test the line break: after 63 characters the next group still joins the line,
// after 64 it starts a new one. A single zero byte becomes "!!" and not 'z'.
TEST(Ascii85, CodesBothWays) {
  const struct {
    std::string bytes, text;
  } cases[] = {{"", "~>"},
               {"\0\0\0\0"s, "z~>"},
               {"\0"s, "!!~>"},
               {"Hello, world", "87cURD_*#TDfTZ)~>"},
               {"Hello", "87cURDZ~>"},
               {"\xFF\xFF\xFF\xFF\xFF\xFF\xFF", "s8W-!s8W*~>"},
               {std::string(4 * 63, 0).append("HellHell"), std::string(63, 'z').append("87cUR\n87cUR~>")},
               {std::string(4 * 64, 0).append("Hell"), std::string(64, 'z').append("\n87cUR~>")}};
  for (const auto& [bytes, text] : cases) {
    EXPECT_EQ(Encoded(bytes), text);
    // What follows the end mark must be neither decoded nor counted as used.
    const Ascii85Data data = DecodeAscii85(BytesOf(text + "\nendstream"));
    EXPECT_EQ(data.bytes, BytesOf(bytes));
    EXPECT_EQ(data.textUsed, text.size());
    EXPECT_FALSE(data.damaged);
  }
}

TEST(Ascii85, SkipsBlanksAndKeepsWhatPrecedesDamage) {
  // The first text has no end mark, which is no damage. The others have a 'z' within a group, a
  // lone last digit, a broken or cut end mark, a foreign character, and a group too large for 32
  // bits. "Hell" is complete before each of these and must survive.
  const struct {
    std::string text, bytes;
    bool damaged;
  } cases[] = {{"8 7\tc\r\nURD Z", "Hello", false}, {"87cURDzZ~>", "Hell", true}, {"87cURD~>", "Hell", true},
               {"87cUR~x", "Hell", true},           {"87cUR~", "Hell", true},     {"87cUR{", "Hell", true},
               {"87cURuuuuu~>", "Hell", true}};
  for (const auto& [text, bytes, damaged] : cases) {
    const Ascii85Data data = DecodeAscii85(BytesOf(text));
    EXPECT_EQ(data.bytes, BytesOf(bytes)) << text;
    EXPECT_EQ(data.damaged, damaged) << text;
  }
}

}  // namespace
}  // namespace jpeg
