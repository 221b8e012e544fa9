/*
 * Tests the reading of a paper table, and the turning and converting of a sheet, on one text in
 * which sound rows stand beside rows that each break one rule.
 */
#include "formats/paper/paper_file.h"

#include <gmock/gmock.h>

#include "print/job/printer_page.h"

namespace {

// Mixes both kinds of line end and both cases of the letters. The row "Short" has 15 fields where
// 16 are needed.
constexpr std::string_view kPaperText =
    "Early,before any group,1,1,1,1,0,0,0,0,1,1,0,0,A,P\n"
    "[Zoo]\r\n"
    "B,Metric,25.4,50.8,2,7,1,2,3,4,60,30,0,0,A,P\r\n"
    "A one,Two (of them),10,20,1,2,0,0,0,0,20,10,0,0,a,l\n"
    "Short,too few,1,1,1,1,0,0,0,0,1,1,0,A,P\n"
    "Odd,no such way,1,1,1,1,0,0,0,0,1,1,0,0,A,X\n"
    "Word,no number,1,wide,1,1,0,0,0,0,1,1,0,0,A,P\n"
    "None,no columns,1,1,0,1,0,0,0,0,1,1,0,0,A,P\n"
    "; a remark\n\n"
    "[Abroad]\n"
    "LL30,Address,1,2.75,3,10,0.5,0.5,0,0,2.75,1,0,0,u,p\n";

TEST(PaperFile, KeepsTheSoundRowsOfOneRegionAndAllGroups) {
  using testing::ElementsAre, testing::Field;
  const PaperTable a4 = ReadPaperTable(kPaperText, PaperRegion::kA4);
  // "Abroad" is listed although its only row is for Letter, and comes first although it is second
  // in the text.
  EXPECT_THAT(a4.groups, ElementsAre("Abroad", "Zoo"));
  EXPECT_THAT(a4.rows, ElementsAre(Field(&PaperRow::name, "A one"), Field(&PaperRow::name, "B")));
  EXPECT_TRUE(a4.Find("Zoo", "A one", "Two (of them)"));
  EXPECT_FALSE(a4.Find("Zoo", "B", "Another"));
  EXPECT_THAT(ReadPaperTable(kPaperText, PaperRegion::kLetter).rows,
              ElementsAre(Field(&PaperRow::labelWidth, 2.75)));
}

TEST(PaperFile, ASheetTurnsWithItsMarginsAndComesToInches) {
  const PaperRow row = *ReadPaperTable(kPaperText, PaperRegion::kA4).Find("Zoo", "B");
  const PaperRow turned = row.SwapPaperOrientation(SheetOrientation::kLandscape);
  // The left margin of 3 has come to the top and the bottom margin of 2 to the left; counts,
  // pitches and label sides have changed places.
  EXPECT_EQ(turned, (PaperRow{"Zoo", "B", "Metric", 50.8, 25.4, 7, 2, 3, 4, 2, 1, 30, 60, PaperRegion::kA4,
                              SheetOrientation::kLandscape}));
  EXPECT_EQ(turned.SwapPaperOrientation(SheetOrientation::kLandscape), turned);
  EXPECT_EQ(turned.SwapPaperOrientation(SheetOrientation::kPortrait), row);
  const platform::Paper paper = {platform::kA4Size, {.top = 100, .left = 300, .bottom = 200, .right = 400}};
  const PrinterPage page = PrinterPage::For(paper, {2540, 2540}, PageOrientation::kLandscape);
  // The paper begins 300 above and 200 to the left of the page: here too the left margin has come
  // to the top and the bottom one to the left.
  EXPECT_EQ(page.paperRect.TopLeft(), LongPoint(-300, -200)) << "the printer turns its margins another way";
  // The second conversion must not divide again.
  EXPECT_DOUBLE_EQ(row.InInches().InInches().labelHeight, 1);
}

}  // namespace
