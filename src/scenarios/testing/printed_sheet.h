/*
 * Turns one page of a PDF into pixels, so that a test can measure a print in millimetres. The
 * constructor lets qpdf check the file and pdftoppm draw it, and loads the pixels, since the
 * folder with the picture goes away when it returns. The expectations turn pixels back into
 * millimetres.
 */
#pragma once

#include <gmock/gmock.h>

#include <fstream>

#include "app/testing/program_process.h"
#include "graphics/colors/color_spec.h"
#include "testing/temporary_folder.h"

// A page at five pixels to the millimetre.
class PrintedSheet {
public:
  // 127 pixels to the inch are 127 / 25.4 = 5 to the millimetre, so an A4 page becomes 1050 by
  // 1485.
  explicit PrintedSheet(const std::filesystem::path& pdf, int page = 1) {
    const TemporaryFolder folder;
    ProgramProcess tools({"-c", "qpdf --check \"$0\" >&2 && pdftoppm -r 127 -f $2 -singlefile \"$0\" \"$1\"",
                          pdf, folder / "page", std::to_string(page)},
                         "/bin/sh");
    EXPECT_EQ(tools.WaitForExit(), 0) << tools.ErrorOutput();
    std::ifstream file(folder / "page.ppm", std::ios::binary);
    // The header reads like "P6 1050 1485 255", width first. get() skips the single white space
    // after it, or all colours would shift by a byte.
    std::string word;
    (file >> word >> size_.h >> size_.v >> word).get();
    pixels_.resize(size_t(size_.v * size_.h));
    file.read(reinterpret_cast<char*>(pixels_.data()), std::ssize(pixels_) * 3);
  }

  // All in millimetres from the top left corner.
  void ExpectSize(double height, double width) const {
    ExpectRect(LongRect::OfSize(size_), {0, 0, height, width});
  }
  // The ink has to come within half a millimetre of each side of the rectangle; staying well
  // inside it fails too.
  void ExpectInkWithin(const BasicRect<double>& rect) const {
    // Starts inside out, so that the first inked pixel sets all four sides.
    LongRect ink = {size_.v, size_.h, 0, 0};
    for (int32_t i = 0; i < std::ssize(pixels_); ++i) {
      if (pixels_[size_t(i)] != RGB8{255, 255, 255})
        ink = ink.Union(LongRect::At({i / size_.h, i % size_.h}, {1, 1}));
    }
    ExpectRect(ink, rect);
  }
  // At (10, 20) on a sheet 1050 wide this reads pixel 50 * 1050 + 100 = 52600. The distance across
  // must be less than the width of the sheet.
  RGB8 At(double down, double across) const {
    return pixels_.at(size_t(int(down * kPerMillimeter) * size_.h + int(across * kPerMillimeter)));
  }

private:
  static constexpr double kPerMillimeter = 5;

  static void ExpectRect(const LongRect& pixels, const BasicRect<double>& rect) {
    const auto near = [](double millimeters) { return testing::DoubleNear(millimeters, 0.5); };
    EXPECT_THAT((std::array{pixels.top / kPerMillimeter, pixels.left / kPerMillimeter,
                            pixels.bottom / kPerMillimeter, pixels.right / kPerMillimeter}),
                testing::ElementsAre(near(rect.top), near(rect.left), near(rect.bottom), near(rect.right)));
  }

  LongPoint size_;
  std::vector<RGB8> pixels_;
};
