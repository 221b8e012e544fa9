/*
 * Checks that image resources survive being cut up, written to a file and joined again, and which
 * segment wins when several give a resolution or resources. The segments are built byte by byte
 * from strings, whose `s` suffix keeps the zeros inside.
 */
#include "jpeg/image_resources.h"

#include <gtest/gtest.h>

#include <string>

#include "jpeg/testing/picture.h"

namespace jpeg {
namespace {

using namespace std::string_literals;

Segment SegmentOf(uint8_t marker, const std::string& data) {
  return {marker, {data.begin(), data.end()}};
}

// Exactly 14 bytes, the least that is accepted: units at offset 7, density at 8 and 9.
Segment Jfif(char units, int density) {
  return SegmentOf(kApp0, "JFIF\0\1\2"s + units + char(density >> 8) + char(density) + "\0\1\0\0"s);
}

TEST(ImageResources, TravelThroughAFileInPieces) {
  const std::vector<uint8_t> section = MakeNoise(64001, 1, 1).samples;
  const std::vector<Segment> segments = BuildImageResourceSegments(section);
  ASSERT_EQ(segments.size(), 3u);
  // A full piece: 14 bytes of signature and 32000 of data.
  EXPECT_EQ(segments[1].data.size(), 32014u);
  EXPECT_EQ(segments[2], SegmentOf(kApp13, "Marrowick 3.0\0"s + char(section.back())));

  const auto file = Encode(MakePhoto(8, 8), {.densityH = 300, .segments = segments});
  const EmbeddedResources found = FindEmbeddedResources(ReadHeader(file).segments);
  EXPECT_EQ(found.imageResources, section);
  EXPECT_EQ(found.resolution, 300 << 16);
}

TEST(ImageResources, ComeFromTheSegmentThatCounts) {
  // Its density, at offsets 10 and 11, is 0x0064 = 100.
  const Segment companion = SegmentOf(kApp13, "Ruvix\0\0\0\0\0\0\x64\0\0"s);
  // The resolution 0x00488000 is 72.5 in 16.16; the four dots fill the skipped bytes.
  const Segment old = SegmentOf(kApp13, "Orvek_Marrowick2.5:\0\x48\x80\0....old"s);
  const Segment current = SegmentOf(kApp13, "Marrowick 3.0\0new"s);
  // The old form overrides the JFIF density but is ignored once resources were found. The last
  // case has a fitting signature under the wrong marker and a JFIF segment that is too short.
  const struct {
    std::vector<Segment> segments;
    int32_t resolution;
    std::string resources;
  } cases[] = {{{Jfif(0, 1)}, 0, ""},
               {{Jfif(2, 118)}, 19642450, ""},  // 299.72
               {{Jfif(1, 40000)}, 0, ""},
               {{Jfif(0, 1), companion}, 100 << 16, ""},
               {{Jfif(1, 72), companion}, 72 << 16, ""},
               {{Jfif(1, 300), old, current}, 0x488000, "oldnew"},
               {{current, old, current}, 0, "newnew"},
               {{SegmentOf(kApp1, "Marrowick 3.0\0new"s), SegmentOf(kApp0, "JFIF\0"s)}, 0, ""}};
  for (const auto& [segments, resolution, resources] : cases) {
    const EmbeddedResources found = FindEmbeddedResources(segments);
    EXPECT_EQ(found.resolution, resolution);
    EXPECT_EQ(std::string(found.imageResources.begin(), found.imageResources.end()), resources);
  }
}

}  // namespace
}  // namespace jpeg
