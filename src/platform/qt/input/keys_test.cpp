/*
 * Checks that LatinQtKey replaces letters of other scripts by their place on the keyboard and
 * leaves other keys alone.
 */
#include "platform/qt/input/keys.h"

#include <gtest/gtest.h>

namespace platform::qt {
namespace {

TEST(Keys, OtherScriptsHaveTheLettersOfALatinKeyboardForCaptions) {
  constexpr uint32_t kKeyOfA = 38, kKeyOfLeftBracket = 34;
  EXPECT_EQ(LatinQtKey(U'Ф', kKeyOfA), 'A');
  EXPECT_EQ(LatinQtKey(U'Α', kKeyOfA), 'A') << "a Greek one";
  EXPECT_EQ(LatinQtKey('Q', kKeyOfA), 'Q') << "on a French keyboard";
  // The row from 24 has ten letters and ends at 33, so 34 lies just outside.
  EXPECT_EQ(LatinQtKey(U'Х', kKeyOfLeftBracket), U'Х');
  EXPECT_EQ(LatinQtKey('1', 10), '1');
}

}  // namespace
}  // namespace platform::qt
