/*
 * Tests of Font: its widths, its line breaks, what it draws, and the list of installed faces. Each
 * test keeps a FontsWithoutDisplay alive while it uses fonts, as there is no window. Two tests
 * point fontconfig at a settings file of their own, which has to happen before the toolkit starts.
 */
#include "platform/font.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "testing/printers.h"
#include "testing/temporary_folder.h"

namespace platform {
namespace {

// Has letter pairs that are often kerned, a possible ligature, digits, a dash and umlauts, so that
// a change in shaping or in reading UTF-8 shows in its width.
constexpr std::string_view kSample = "Waffle AVATAR, 1917 – Größe";

// In device pixels.
LongRect InkBounds(const Image& image) {
  // Any pixel that is not pure white counts, the faint edges of smoothed letters included.
  Region ink;
  for (int32_t v = 0; v < image.DeviceSize().v; ++v) {
    for (int32_t h = 0; h < image.DeviceSize().h; ++h) {
      if (image.At({v, h}) != kWhitePixel) ink |= LongRect::At({v, h}, {1, 1});
    }
  }
  return ink.Bounds();
}

// The numbers are exact, so another face, other shaping or other rounding fails here. An unknown
// face must measure like the interface's, and digits must be equally wide.
void ExpectTheWidthsThatLayoutsRelyOn() {
  EXPECT_EQ(Font().Width(kSample), 174);
  EXPECT_EQ(Font({.weight = FontWeight::kSemibold}).Width(kSample), 179);
  EXPECT_EQ(Font({.weight = FontWeight::kBold}).Width(kSample), 184);
  EXPECT_EQ(Font({.narrow = true}).Width(kSample), 140);
  EXPECT_EQ(Font({.face = "No Such Face"}).Width(kSample), Font().Width(kSample));
  EXPECT_EQ(Font().Width("1111"), Font().Width("8080"));
  EXPECT_EQ(Font().Metrics().LineSpacing(), look::kLineHeight);
  EXPECT_EQ(Font({.size = look::kSmallFontSize}).Metrics().LineSpacing(), look::kSmallLineHeight);
  EXPECT_THAT(InstalledFaces(), testing::Contains(kInterfaceFace));
}

TEST(Font, HasTheWidthsThatLayoutsRelyOn) {
  const FontsWithoutDisplay toolkit;
  ExpectTheWidthsThatLayoutsRelyOn();
}

// The system's font settings are read once, so this test says most in a process of its own.
TEST(Font, NeedsNoInstalledFont) {
  const TemporaryFolder folder;
  const std::filesystem::path settings = folder.Path() / "fonts.conf";
  // Names a cache but no folder with fonts, so the widths can only come from the face that is
  // built in.
  std::ofstream(settings) << "<fontconfig><cachedir>" << folder.Path().string() << "</cachedir></fontconfig>";

  setenv("FONTCONFIG_FILE", settings.c_str(), 1);
  const FontsWithoutDisplay toolkit;
  ExpectTheWidthsThatLayoutsRelyOn();
  unsetenv("FONTCONFIG_FILE");
}

// So does this one.
TEST(Font, ThatWasInstalledMeanwhileIsListed) {
  const TemporaryFolder folder;
  const std::filesystem::path installed = folder.Path() / "fonts";
  const std::filesystem::path settings = folder.Path() / "fonts.conf";
  std::filesystem::create_directory(installed);
  std::ofstream(settings) << "<fontconfig><dir>" << installed.string() << "</dir><cachedir>"
                          << folder.Path().string() << "</cachedir></fontconfig>";
  setenv("FONTCONFIG_FILE", settings.c_str(), 1);
  const FontsWithoutDisplay toolkit;
  constexpr const char* kFace = "Quicksand";
  // This call also reads the list for the first time, so the later one has to notice the change.
  // If the face is there already, the test could prove nothing.
  if (std::ranges::count(InstalledFaces(), kFace) > 0) GTEST_SKIP() << "the system's fonts were read before";

  // Folders are looked at again when their seconds differ.
  std::this_thread::sleep_for(std::chrono::seconds(1));
  // Needs Quicksand-Bold.ttf somewhere below /usr/share/fonts; without it nothing is copied and
  // the next expectation fails.
  for (const auto& file : std::filesystem::recursive_directory_iterator("/usr/share/fonts")) {
    if (file.path().filename() == "Quicksand-Bold.ttf") std::filesystem::copy(file, installed);
  }
  EXPECT_THAT(InstalledFaces(), testing::Contains(kFace));
  ExpectTheWidthsThatLayoutsRelyOn();
  unsetenv("FONTCONFIG_FILE");
}

TEST(Font, DrawsAsWideAsItMeasuresAtEveryRatio) {
  const FontsWithoutDisplay toolkit;
  for (const double ratio : {1.0, 1.5, 2.0}) {
    Image image({30, 300}, ratio, kWhitePixel);
    const Font font;
    font.Draw(image, image.DeviceBounds(), {20, 10}, kSample, kBlackPixel);
    // Back in logical pixels, the same bounds hold at every ratio. At 1.5 the text should end near
    // device column 276, which is 184, or 10 + 174. The tolerance of 1 leaves room for rounding
    // and for the blank edge of a letter.
    const LongRect ink = image.ToLogical(InkBounds(image));
    EXPECT_NEAR(ink.left, 10, 1);
    EXPECT_NEAR(ink.right, 10 + font.Width(kSample), 1);
  }
}

TEST(Font, WrapsAtLineEndsBetweenWordsAndInsideLongWords) {
  using testing::ElementsAre;
  const FontsWithoutDisplay toolkit;
  const Font font;
  EXPECT_THAT(font.Wrap("", 100), ElementsAre(""));
  EXPECT_THAT(font.Wrap("one\n\nthree", 100), ElementsAre("one", "", "three"));
  // The width is exactly that of the first two words: a line that just fits is kept, and the blank
  // after it does not count.
  EXPECT_THAT(font.Wrap("Größe und Höhe", font.Width("Größe und")), ElementsAre("Größe und", "Höhe"));
  EXPECT_THAT(font.Wrap("0000000", font.Width("000")), ElementsAre("000", "000", "0"));
  // Each text, from 2 to 58 bytes long, must fit into its own measured width. Adding up the widths
  // of single words could come out wider and break the line too early.
  for (std::string text = "To"; text.size() < 60; text += " fit") {
    EXPECT_THAT(font.Wrap(text, font.Width(text)), ElementsAre(text));
  }
}

TEST(Font, DrawsOnlyInsideTheClip) {
  const FontsWithoutDisplay toolkit;
  Image image({30, 300}, 1.5, kWhitePixel);
  // In device pixels, top and left first. The baseline is at row 30 and the text runs from column
  // 15 to about 276, so it would pass this clip on both sides.
  const LongRect clip{20, 31, 27, 101};
  Font().Draw(image, clip, {20, 10}, kSample, kBlackPixel);
  // Without this, drawing nothing at all could pass the check below.
  EXPECT_FALSE(InkBounds(image).IsEmpty());
  EXPECT_TRUE(clip.ContainsRect(InkBounds(image)));
}

}  // namespace
}  // namespace platform
