/*
 * Compiles small sources within each test and checks what comes out, either through the lookup
 * functions or by reading the raw record field by field. A TestResources object makes its
 * resources available while it lives, so lookups have to happen within its scope. The tests that
 * walk a record pin down the order and width of its fields: a change to a writer has to be matched
 * here and in the readers.
 */
#include "foundation/resources/records.h"

#include <gmock/gmock.h>

#include "codes/foundation.h"
#include "codes/foundation/resources.h"
#include "foundation/resources/resource_reader.h"
#include "resource_compiler/testing/test_resources.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"
#include "testing/temporary_folder.h"

namespace {

using testing::Contains;
using testing::ElementsAre;

ResourceReader ReaderOf(FourCharCode type, ResourceNumber id) {
  return ResourceReader(RequireResource(type, id).content);
}

TEST(Records, ListsDoNotRunIntoEachOther) {
  // The lists and their items are out of order on purpose, and list 9001 has a hole between 1 and
  // 250. The two quoted pieces of the string are joined into one.
  const TestResources resources(R"(
    string 32767 "a \"single\"\n"  // goes on
                 "string – ü"
    text 9002 1 "second list"
    text 9001 250 "far down"
    text 9001 1 "first list")");

  EXPECT_EQ(GetString(32767), "a \"single\"\nstring – ü");
  EXPECT_EQ(GetIndexedString({9001, 1}), "first list");
  EXPECT_EQ(GetIndexedString({9001, 250}), "far down");
  EXPECT_EQ(GetIndexedString({9002, 1}), "second list");
  // These are an item of 0, one in the hole, one past the end, a negative one and an unknown list.
  // If lists were numbered through at 300 items each, 9001/301 would be 9002/1 and 9002/-50 would
  // be 9001/250; both must stay empty.
  for (const ListItem missing : {ListItem{9001, 0}, {9001, 2}, {9001, 301}, {9002, -50}, {9003, 1}}) {
    EXPECT_EQ(GetIndexedString(missing), "") << missing.list << "/" << missing.item;
  }
}

TEST(Records, OverlaysComeFirstAndHideNothingElse) {
  // Looked up before the overlay exists, to compare with what is found under it and after it.
  const auto shippedReason = LookUpErrorText(kErrGeneral, kErrorTableReasons);
  const auto shippedMemory = LookUpErrorText(kErrOutOfMemory, kErrorTableReasons);
  {
    // One statement gives its texts to two codes. The list 130 must not disturb the lookup of
    // errors, nor may other shipped errors vanish.
    const TestResources resources(R"(
      error kErrGeneral 777 { reason "Why."; recovery "How." }
      text 130 1 "a list with the number of a table")");
    EXPECT_EQ(LookUpErrorText(kErrGeneral, kErrorTableReasons), "Why.");
    EXPECT_EQ(LookUpErrorText(777, kErrorTableRecoveries), "How.");
    EXPECT_EQ(LookUpErrorText(778, kErrorTableReasons), std::nullopt);
    EXPECT_EQ(LookUpErrorText(kErrOutOfMemory, kErrorTableReasons), shippedMemory);
  }
  // The overlay went with its scope, so the shipped text is back.
  EXPECT_EQ(LookUpErrorText(kErrGeneral, kErrorTableReasons), shippedReason);
  EXPECT_EQ(FailureCodeOf([] { RequireResource(kViewResource, 9876); }), kErrResourceNotFound);
}

TEST(Records, Menus) {
  const TestResources resources(R"(
    menubar 9000 9001
    menu 9001 "&View" {
      item 70 "Closer" key="Ctrl++" help="Shows more."
      separator
      submenu 9002
      item 71 "Last" key="Shift+Alt+F12"
    }
    menu 9002 "Units" popup { item "Inches" })");

  // 9001 is 0x2329, written low byte first, and a zero ends the list.
  EXPECT_THAT(RequireResource(kMenuBarResource, 9000).content, ElementsAre(0x29, 0x23, 0, 0));
  EXPECT_EQ(RequireResource(kMenuResource, 9001).name, "&View");
  EXPECT_THAT(ResourceNumbersOfType(kPopupMenuResource), Contains(9002));

  // Text, key, modifiers, command, submenu, help.
  using Item = std::tuple<std::string, int, int, int, int, std::string>;
  std::vector<Item> items;
  ResourceReader reader = ReaderOf(kMenuResource, 9001);
  for (int count = reader.ReadInt16(); count > 0; --count) {
    // The braces matter: they evaluate their parts from left to right, so the reads follow the
    // order of the record. The comma skips the four zeros before the command.
    items.push_back({reader.ReadTerminatedText(), reader.ReadUint16(), reader.ReadUint16(),
                     (reader.Skip(4), reader.ReadInt16()), reader.ReadInt16(), reader.ReadTerminatedText()});
  }
  // The submenu line has no text and takes "Units" from menu 9002.
  EXPECT_THAT(items, ElementsAre(Item{"Closer", '+', kMenuControl, 70, 0, "Shows more."},
                                 Item{"-", 0, 0, 0, 0, ""}, Item{"Units", 0, 0, 0, 9002, ""},
                                 Item{"Last", kMenuKeyF1 + 11, kMenuShift | kMenuAlt, 71, 0, ""}));
  EXPECT_TRUE(reader.AtEnd());
}

TEST(Records, AlertsEndWithCancelAndTheDefault) {
  const TestResources resources(R"(
    alert 9000 question {
      headline "Save ^0?"
      button 1 "Save"; button 2 "Cancel"; button 3 "Discard"
      value soft
    })");

  using Item = std::tuple<std::string, std::string, int, uint32_t>;
  std::vector<Item> items;
  ResourceReader reader = ReaderOf(kAlertResource, 9000);
  reader.Skip(8);
  for (int count = reader.ReadInt16(); count > 0; --count) {
    items.push_back({reader.ReadTerminatedText(), reader.ReadTerminatedText(), reader.ReadInt16(),
                     (reader.Skip(8), reader.ReadUint32())});
  }
  // The buttons come out as 3, 2, 1: Cancel is next to last and the default is last, although the
  // source names the default first.
  EXPECT_THAT(items,
              ElementsAre(Item{"static", "", 32514, 0}, Item{"static", "Save ^0?", 0, kAlertItemHeadline},
                          Item{"useritem", "", 0, kAlertItemSoft}, Item{"button", "Discard", 3, 0},
                          Item{"button", "Cancel", 2, 0}, Item{"button", "Save", 1, kAlertItemDefault}));
}

TEST(Records, DrawingsAndColors) {
  const TemporaryFolder folder;
  const std::string svg = R"(<svg xmlns="http://www.w3.org/2000/svg" width="3" height="2">
                               <rect width="3" height="1" fill="#102030"/></svg>)";
  PutFile(folder / "bar.svg", std::vector<uint8_t>(svg.begin(), svg.end()));
  // The path of the source lies in the temporary folder, so that "bar.svg" is found beside it.
  const TestResources resources(R"(
    cursor 9000 "bar.svg" x=2 y=1
    patterns 9000 { pattern 0b10000001 2 3 4 5 6 7 0xFF }
    colors 9000 { color "#ff8001" })",
                                folder / "test.res");

  ResourceReader cursor = ReaderOf(kCursorResource, 9000);
  cursor.Skip(64);
  // The vertical part comes first: x=2 y=1 is read as {1, 2}, and the size of 3 by 2 below as a
  // bottom of 2 and a right of 3.
  EXPECT_EQ(cursor.ReadPoint(), (LongPoint{1, 2}));
  EXPECT_EQ(cursor.ReadInt16(), 9000);
  cursor.Skip(2);
  EXPECT_EQ(cursor.ReadRect(), (LongRect{0, 0, 2, 3}));
  EXPECT_EQ(cursor.ReadInt32(), 40);
  // The pixels are twice as fine as the drawing: 3 by 2 becomes 6 by 4.
  EXPECT_EQ(cursor.ReadInt32(), 6);
  EXPECT_EQ(cursor.ReadInt32(), 4);
  cursor.Skip(28);
  // Rows run from the bottom up. The bar fills the upper half of the drawing, so the two empty
  // rows come first and the two filled ones last.
  for (const uint32_t pixel : {0u, 0u, 0xFF102030, 0xFF102030}) {
    for (int h = 0; h < 6; ++h) EXPECT_EQ(cursor.ReadUint32(), pixel);
  }
  EXPECT_TRUE(cursor.AtEnd());

  EXPECT_THAT(RequireResource(kPatternListResource, 9000).content, ElementsAre(0x81, 2, 3, 4, 5, 6, 7, 0xFF));
  // Each component of 8 bits is doubled into 16, so 0x80 becomes 0x80, 0x80.
  EXPECT_THAT(RequireResource(kColorTableResource, 9000).content, ElementsAre(0xFF, 0xFF, 0x80, 0x80, 1, 1));
}

}  // namespace
