/*
 * Compiles small sources in temporary folders and checks the words of refusals, the text of
 * drawings and which jobs are built again. Put writes a source into one folder and Compile makes
 * templates from it in the other. Both folders last for a whole test, so a later Compile meets the
 * records of an earlier one.
 */
#include "template_compiler/compiler.h"

#include <gmock/gmock.h>

#include "platform/folders.h"
#include "platform/font.h"
#include "template_compiler/typefaces.h"
#include "testing/temporary_folder.h"

namespace template_compiler {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

class TemplateCompiler : public testing::Test {
protected:
  TemplateCompiler() {
    platform::SetFontFolder(platform::ProgramFolder() / kFontFolderName);
    // The same label for both papers: 25.4 by 50.8 millimetres is 72 by 144 points, just the size
    // of the face that Put draws, while 1 by 3 inches is 72 by 216 points.
    WriteText(sources_ / "paper.dat",
              "[Labels]\nOne,a,25.4,50.8,1,1,0,0,0,0,0,0,0,0,A,P\nOne,a,1,3,1,1,0,0,0,0,0,0,0,0,U,P\n");
  }

  // The body starts in line 2.
  void Put(const std::string& file, const std::string& body, const std::string& title = "Mine",
           const std::string& root = "data-kind='Labels' data-stock='Labels/One'") {
    WriteText(sources_ / file, "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 144 72' " + root +
                                   "><title>" + title +
                                   "</title><rect data-face='front' width='144' height='72' fill='none'/>\n" +
                                   body + "</svg>");
  }
  // The version stays the same, so only a change in the sources can make a job stale.
  int Compile() { return CompileFolder(sources_.Path(), output_.Path(), "1"); }
  // Answers an empty string if nothing is refused, and the expected words then aren't found.
  std::string Refusal() {
    try {
      Compile();
    } catch (const SourceError& error) {
      return error.what();
    }
    return {};
  }

  platform::FontsWithoutDisplay fonts_;
  TemporaryFolder sources_;
  TemporaryFolder output_;
};

TEST_F(TemplateCompiler, RefusesWithFileAndLine) {
  const std::string font = " x='9' y='40' font-size='9' font-family='Quicksand' font-weight='bold'";
  // The last two cases turn on the rectangle around a window, not on its shape. A circle of radius
  // 35 fits a face 72 high, but its square, turned by 30 degrees, reaches 35 * (0.866 + 0.5) =
  // 47.8 from the middle. The circles at 20 and 42 are 31.1 apart and don't touch, yet the second
  // one's square starts at 27, inside the first circle.
  const std::pair<std::string, std::string> cases[] = {
      {"<rect clip-path='url(#a)'/>", "clip-path"},
      {"<rect style='fill: red; opacity: .5'/>", "opacity"},
      {"<linearGradient/>", "linearGradient"},
      {"<use href='#nothing'/>", "#nothing"},
      {"<rect data-foto=''/>", "data-foto"},
      {"<rect></g>", ""},
      {"<text font-size='9' font-family='Quicksand'>a</text>", "not shipped"},
      {"<text" + font + ">a &lt; b</text>", "neither"},
      {"<text" + font + "><tspan>a</tspan></text>", "plain words"},
      {"<text" + font + ">" + std::string(40, 'M') + "</text>", "leave their face"},
      {"<circle data-photo='" + std::string(64, 'a') + "' r='9'/>", "63"},
      {"<circle data-photo='a' transform='translate(36 36) rotate(30)' r='35'/>", "leaves its face"},
      {"<circle data-photo='a' cx='20' cy='20' r='15'/><circle data-photo='b' cx='42' cy='42' r='15'/>",
       "reaches into"},
  };
  for (const auto& [body, words] : cases) {
    Put("bad.svg", body);
    EXPECT_THAT(Refusal(), testing::AllOf(HasSubstr("bad.svg:2: error: "), HasSubstr(words))) << body;
  }
  Put("bad.svg", "", "Mine", "data-kind='Labels' data-stock='Labels/Other'");
  EXPECT_THAT(Refusal(), HasSubstr("paper.dat"));
  Put("bad.svg", "", "Mine", "data-kind='Calendar/Month'");
  EXPECT_THAT(Refusal(), HasSubstr("two sources"));
}

TEST_F(TemplateCompiler, ResolvesReferencesAndPlacesWords) {
  // With a height of 72, y 20 becomes 52 and y 24 becomes 48. Size 6.2 at scale 2 is 12.4, written
  // as 12; rotate(-10) comes out as 10, and the line break with its indent as one carriage return.
  Put("a.svg",
      "<defs><path id='mark' d='M0 0H4V4Z'/></defs><use href='#mark' x='10' y='20' fill='red'/>"
      "<g font-family='Quicksand' font-weight='700' fill='#010203' transform='translate(72 36) rotate(-10) "
      "scale(2)'>"
      "<text font-size='6.2' text-anchor='end'>Say\n  \"hi\"</text></g>");
  Compile();
  EXPECT_THAT(
      ReadText(output_ / "a4/Labels/Mine.qn"),
      testing::AllOf(HasSubstr("QN1 144 72\n"),
                     HasSubstr("m 10 52\nl 14 52\nl 14 48\nl 10 52\nrgb 255 0 0\nfill\n"),
                     HasSubstr("rgb 1 2 3\ntext \"Quicksand-Bold\" 12 10 72 36 right \"Say\r\"hi\"\"\n")));
  // The wider label has the face in its middle.
  EXPECT_THAT(ReadText(output_ / "letter/Labels/Mine.qn"), HasSubstr("clip 36 0 144 72\n"));
}

TEST_F(TemplateCompiler, BuildsOnlyWhatHasChangedAndClearsAwayTheRest) {
  Put("a.svg", "", "A");
  Put("b.svg", "", "B");
  EXPECT_EQ(Compile(), 2);
  EXPECT_EQ(Compile(), 0);

  // The twin changes the fingerprint of A's job, and the new title takes b.svg to a job C that has
  // no record yet, which makes two builds. B's record is left without a job, so its files go.
  Put("a.letter.svg", "<rect width='9' height='9' fill='#070809'/>", "A");
  Put("b.svg", "", "C");
  EXPECT_EQ(Compile(), 2);
  EXPECT_THAT(ReadText(output_ / "letter/Labels/A.qn"), HasSubstr("rgb 7 8 9"));
  EXPECT_THAT(ReadText(output_ / "a4/Labels/A.qn"), testing::Not(HasSubstr("rgb 7 8 9")));
  EXPECT_FALSE(fs::exists(output_ / "a4/Labels/B.jpg"));
  EXPECT_TRUE(fs::exists(output_ / "a4/Labels/C.jpg"));
}

}  // namespace
}  // namespace template_compiler
