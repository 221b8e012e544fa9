/*
 * Appends various data to real files and checks which of it counts as a further picture, both with
 * restart markers and with progressive scans.
 */
#include "jpeg/trailer.h"

#include <gtest/gtest.h>

#include <string>

#include "jpeg/testing/picture.h"
#include "jpeg/testing/reference_tools.h"

namespace jpeg {
namespace {

TEST(Trailer, OnlyAFilmOrAPictureAsGoodCounts) {
  for (const char* options : {"-restart 1B", "-progressive"}) {
    std::vector<uint8_t> file = Cjpeg(MakePhoto(100, 60), options);
    // A segment of length 8 holding a start and an end marker, inserted behind the file's own
    // start marker. Its inner end must not pass for the picture's.
    const std::vector<uint8_t> thumbnail = {0xFF, 0xE1, 0, 8, 0xFF, 0xD8, 0xFF, 0xD9, 'x', 'y'};
    file.insert(file.begin() + 2, thumbnail.begin(), thumbnail.end());
    const auto countsWith = [&](const auto& more) {
      std::vector<uint8_t> longer = file;
      longer.insert(longer.end(), more.begin(), more.end());
      return HasFurtherPicture(longer);
    };
    EXPECT_FALSE(countsWith(std::string()));
    EXPECT_FALSE(countsWith(std::string(500, '\0') + "\xFF\xFF\r\n the phone's own notes"));
    EXPECT_FALSE(countsWith(Cjpeg(MakePhoto(50, 30), "")));
    EXPECT_FALSE(countsWith(Cjpeg(MakePhoto(100, 60, 1), "")));
    EXPECT_TRUE(countsWith(std::string(500, '\0') + "ftypmp42"));
    EXPECT_TRUE(countsWith(file));
    // No shortened file reaches its end marker, so none has a trailer.
    for (size_t size = 0; size < file.size(); ++size)
      EXPECT_FALSE(HasFurtherPicture(std::span(file).first(size))) << size;
  }
}

}  // namespace
}  // namespace jpeg
