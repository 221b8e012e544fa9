/*
 * Runs short drawings through RecordArtworkPages and, where the result should be visible, through
 * RasterPort at one pixel per point. The painted pixels are compared as rows of letters or as raw
 * planes. Drawings with a mistake must fail with kErrDamagedTemplate.
 */
#include <gmock/gmock.h>

#include "codes/formats/artwork.h"
#include "formats/artwork/drawing/raster_port.h"
#include "testing/expect_failure.h"

namespace {

using testing::ElementsAre;

TRecordedArtwork Recorded(std::vector<std::string_view> files) {
  return RecordArtworkPages(files);
}

// A row of letters for each row of a 4 x 2 page: '.' is clear, 'r' red and 'k' black.
std::string Painted(std::vector<std::string_view> files) {
  const TRecordedArtwork artwork = Recorded(files);
  // Top, left, bottom, right: as many pixels as the page has points, so that whole coordinates
  // fall on pixel edges.
  const LongRect pixels = {0, 0, 2, 4};
  const RasterPort::Planes planes = RasterPort(artwork.shapes, artwork.Page(), pixels).Paint(pixels);
  std::string rows;
  // Index 4 begins the lower row. Any red at all counts as 'r', so these cases can use just black
  // and pure red.
  for (size_t at = 0; at < 8; ++at)
    rows += std::string(at == 4 ? "/" : "") + (planes[3][at] < 128 ? '.' : planes[0][at] ? 'r' : 'k');
  return rows;
}

TEST(Drawing, PaintsWhatItsStatementsSay) {
  const std::string all = "m 0 0\nl 4 0\nl 4 2\nl 0 2\n";
  // Heights count upward in a drawing, so this square is the lower left pixel, the first letter
  // after the slash.
  const std::string corner = "m 0 0\nl 1 0\nl 1 1\nl 0 1\nh\n";
  // With eofill the corner lies inside two outlines and stays clear. The second clip replaces the
  // first instead of narrowing it. A stroke of width 0.01 drops its path, so the fill after it
  // finds nothing to paint.
  const std::pair<std::string, std::string> cases[] = {
      {corner + "fill", "..../k..."},
      {all + corner + "fill", "kkkk/kkkk"},
      {all + corner + "rgb 255 0 0\r\neofill", "rrrr/.rrr"},
      {all + "fill\n" + corner + "erase", "kkkk/.kkk"},
      {"clip 0 0 1 1\nclip 2 1 2 1\n" + all + "fill", "..kk/...."},
      {"shape 7\n" + corner + "end\nuse 7 1 1\nuse 7 3 0\nfill", ".k../...k"},
      {"m 0 1.5\nl 4 1.5\nstroke", "kkkk/...."},
      {"width 0.01\n" + all + "stroke\nfill\ntext \"A\" 9 0 0 0 left \"never painted\"", "..../...."},
  };
  for (const auto& [body, rows] : cases) EXPECT_EQ(Painted({"QN1 4 2\n" + body}), rows) << body;
  // The second file paints in black and without a clip, since colour and clip start afresh, but
  // its corner is placed on the first file's page of 4 by 2.
  EXPECT_EQ(Painted({"QN1 4 2\nrgb 255 0 0\nclip 3 0 1 2\n" + all + "fill", "QN1 9 9\n" + corner + "fill"}),
            "...r/k..r");
}

// Half a pixel is covered, yet its red stays 200: the white beneath has no coverage and so no
// weight in the mix.
TEST(Drawing, AnEdgeKeepsItsColourAndBarePaperIsWhite) {
  const TRecordedArtwork artwork = Recorded({"QN1 2 1\nrgb 200 0 0\nm 0 0\nl 0.5 0\nl 0.5 1\nl 0 1\nfill"});
  const LongRect pixels = {0, 0, 1, 2};
  const RasterPort::Planes planes = RasterPort(artwork.shapes, artwork.Page(), pixels).Paint(pixels);
  EXPECT_THAT(planes, ElementsAre(ElementsAre(200, 255), ElementsAre(0, 255), ElementsAre(0, 255),
                                  ElementsAre(testing::AnyOf(127, 128), 0)));
}

TEST(Drawing, RefusesAllThatIsNotExactlyRight) {
  // The shape has 2001 segments. Using it 1000 times passes the limit of 2,000,000, and 11 times
  // gives about 22,000 steps, more than the 20,000 that a stroke may start from.
  std::string manySegments = "shape 1\nm 0 0\n";
  for (int count = 0; count < 2000; ++count) manySegments += "l 1 1\n";
  manySegments += "end\n";
  std::string longStroke = manySegments;
  for (int count = 0; count < 11; ++count) longStroke += "use 1 0 0\n";
  for (int count = 0; count < 1000; ++count) manySegments += "use 1 0 0\n";
  // In the last case the control points lie 32767 + 65534 + 32767 = 131,068 points apart in all,
  // while a page with a longer side of 4 allows 80,000.
  for (const std::string& body : std::vector<std::string>{
           "blur", "m 32768 0\nfill", "m nan 0\nfill", "m 1\nfill", "m 1 2 3\nfill", "l 1 1\nfill",
           "m 0 0\nl 1 1", "rgb 256 0 0", "use 1 0 0", "end", "shape 1\nshape 2\nend\nend", "shape 1",
           "tag 0 <photo", "text \"A\" 9 0 0 0 left \"cut", "text \"A\" 9 0 0 0 up \"a\"",
           manySegments + "fill", longStroke + "stroke", "m 0 0\nc 32767 0 -32767 0 0 0\nfill"})
    EXPECT_EQ(FailureCodeOf([&] { Recorded({"QN1 4 2\n" + body}); }), kErrDamagedTemplate)
        << body.substr(0, 40);
  for (const std::string_view file : {"", "QN2 4 2", "QN1 4", "QN1 0 2"})
    EXPECT_EQ(FailureCodeOf([&] { Recorded({file}); }), kErrDamagedTemplate) << file;
}

}  // namespace
