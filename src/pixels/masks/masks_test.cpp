/*
 * Renders masks from shapes, buffers and the wand into small tiles and compares them with areas,
 * rules or a simple search. The images are mostly made from rules or short rows, so a wanted value
 * can be worked out by hand. One test repeats its work under a small memory budget, and the last
 * two check products and row routines against direct arithmetic.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <numbers>
#include <numeric>
#include <set>

#include "core/failure.h"
#include "core/scope_guard.h"
#include "pixels/flat_buffer.h"
#include "pixels/masks/mask_arithmetic.h"
#include "pixels/masks/polygon_shape.h"
#include "pixels/masks/rows/selection_rows.h"
#include "pixels/masks/wand.h"
#include "pixels/neighbourhood/blur.h"
#include "pixels/testing/test_block.h"
#include "testing/temporary_folder.h"

namespace {

using testing::ElementsAre;

// With small tiles, so that small masks have many.
PixelBufferRef Rendered(const TMaskSource& source, const LongRect& bounds) {
  const auto mask = MakeCounted<TPixelBuffer>(TileGrid{bounds, 8, {16, 16}, 16});
  // A pixel that the source fails to define keeps this value and shows up in the comparison.
  mask->Fill(77);
  source.RenderInto(*mask);
  return mask;
}

std::vector<uint8_t> PixelsOf(const TPixelBuffer& mask) {
  std::vector<uint8_t> pixels(mask.Bounds().Height() * mask.Bounds().Width());
  // The row step is the width, so the vector holds the rows without gaps.
  LoadPlaneFromPixelBuffer(mask, mask.Bounds(), Plane{pixels.data(), mask.Bounds().Width()});
  return pixels;
}

PixelRule Inside(const LongRect& rect, uint8_t value = 255) {
  return [=](LongPoint at) -> uint8_t { return rect.ContainsPoint(at) ? value : 0; };
}

// One row of pixels for each slot.
SampledImage ImageOfRows(ImageMode mode, const std::map<int, std::vector<uint8_t>>& channels) {
  // Marks all slots before the layer mask's; TColorRange drops those that have no channel.
  SampledImage image{.mode = mode, .tested = ChannelMaskOfFirst(kLayerMaskSlot)};
  for (const auto& [slot, row] : channels) {
    image.bounds = {0, 0, 1, static_cast<int>(row.size())};
    image.channels[slot] = NewBufferOf(image.bounds, [&row = row](LongPoint at) { return row[at.h]; });
  }
  return image;
}

std::vector<uint8_t> WandAtFirstPixel(const SampledImage& image, const WandOptions& options) {
  return PixelsOf(*Rendered(*NewWandMask(image, {0, 0, 1, 1}, options), image.bounds));
}

TEST(MasksTest, ShapesCoverTheirArea) {
  const auto triangle = MakeCounted<TPolygonShape>();
  // Outline points are in 1/32 of a pixel. The base is 3200 / 32 = 100 pixels long and the height
  // 2560 / 32 = 80.
  triangle->ReplacePoints(0, std::vector<LongPoint>{{64, 45}, {64, 3245}, {2624, 500}});
  // The ellipse takes whole pixels, but the rectangle takes 1/32. It covers each pixel it touches:
  // rows 1.25 to 80.3 become 1 to 81, which is 80 rows, and likewise 100 columns.
  const struct {
    ShapeRef shape;
    double area;
  } cases[] = {{triangle, 100 * 80 / 2},
               {MakeCounted<TEllipseShape>(LongRect{3, 5, 84, 105}), std::numbers::pi * 81 * 100 / 4},
               {MakeCounted<TRectShape>(LongRect{40, 40, 2570, 3210}), 80 * 100}};
  for (const auto& [shape, area] : cases) {
    for (const AntiAlias antiAlias : {AntiAlias::kNo, AntiAlias::kYes}) {
      const PixelBufferRef mask = Rendered(*NewFeatheredShapeSource(shape, antiAlias, 0), {0, 0, 96, 112});
      const std::vector<uint8_t> pixels = PixelsOf(*mask);
      // The sum of the coverage is the area in pixels.
      EXPECT_NEAR(std::accumulate(pixels.begin(), pixels.end(), 0) / 255.0, area, 12);
      EXPECT_TRUE(shape->GetBounds().ContainsRect(mask->GetContentBounds(0)));
      // This tile lies inside all three shapes and must be uniform, not merely full of equal
      // pixels.
      EXPECT_EQ(mask->GetTileFillValue({32, 32}), 255);
      const bool isSoft = antiAlias == AntiAlias::kYes && shape != cases[2].shape;
      // More than two values means partly covered pixels. The rectangle has none, even with
      // smoothing.
      EXPECT_EQ(std::set(pixels.begin(), pixels.end()).size() > 2, isSoft);
    }
  }
}

TEST(MasksTest, AnOutlineIsAsSmoothInALargePhoto) {
  for (const int width : {100, 30000}) {
    // Its right edge crosses the last column on the way down.
    const auto wedge = MakeCounted<TPolygonShape>();
    // Over 20 rows the right edge moves by 32 units, one pixel, so the coverage of the last column
    // grows by about 1/20 per row. At a width of 30000 the same slope has coordinates up to
    // 960000.
    const std::vector<LongPoint> corners = {{0, 0}, {0, 32 * width - 32}, {640, 32 * width}, {640, 0}};
    wedge->ReplacePoints(0, corners);
    const PixelBufferRef mask =
        Rendered(*NewFeatheredShapeSource(wedge, AntiAlias::kYes, 0), {0, 0, 20, width});
    std::set<uint8_t> shades;
    for (int32_t row = 0; row < 20; ++row) shades.insert(mask->GetPixel({row, width - 1}));
    // Twenty rows could give twenty shades; an edge that moves in coarse steps would give few.
    EXPECT_GT(shades.size(), 10u) << width;
  }
}

TEST(MasksTest, AFeatherIsTheSameInAnyPartAndKeepsToItsBounds) {
  const MaskSourceRef source = NewFeatheredShapeSource(MakeCounted<TEllipseShape>(LongRect{0, 0, 50, 70}),
                                                       AntiAlias::kYes, IntToFixed(4));
  const PixelBufferRef whole = Rendered(*source, {-30, -30, 80, 100});
  EXPECT_TRUE(source->GetSourceBounds().ContainsRect(whole->GetContentBounds(0)));
  EXPECT_EQ(whole->GetPixel({25, 35}), 255);
  // The top of the ellipse is at row 0, so the blur leaves about half there. The curve and the
  // pixel's own half width account for the margin.
  EXPECT_NEAR(whole->GetPixel({0, 35}), 128, 15);
  // This part cuts through the ellipse, so its pixels depend on parts of the shape outside the
  // rendered area.
  EXPECT_TRUE(Shows(*Rendered(*source, {-5, 60, 20, 90}), [&](LongPoint at) { return whole->GetPixel(at); }));

  // A polygon without points has empty bounds, and the feather must not widen them into an area.
  const MaskSourceRef empty =
      NewFeatheredShapeSource(MakeCounted<TPolygonShape>(), AntiAlias::kYes, IntToFixed(4));
  EXPECT_TRUE(empty->GetSourceBounds().IsEmpty());
  EXPECT_TRUE(Rendered(*empty, {0, 0, 9, 9})->IsFilledWith(0));
}

TEST(MasksTest, EveryEditOfAnOutlineStaysInsideWhatItAnnounces) {
  constexpr int kZoom = -2;
  const auto lasso = MakeCounted<TTrackedPolygonShape>();
  // This picture lives through all edits and is updated just where the outline announces a change.
  // Anything drawn or erased outside the announced part leaves it different from a fresh drawing.
  MaskPort shown({0, 0, 60, 60}, {kZoom, kZoom});
  const Connection redrawing = lasso->changed.Connect([&](const LongRect& part) {
    const LongRect area = lasso->GetZoomedOutlineBounds(kZoom, part);
    MaskPort fresh(area, shown.Zoom());
    lasso->DrawOutline(fresh, area);
    // Copying also clears pixels where a line has gone, which merely adding the new drawing would
    // not.
    shown.CombineWith(fresh.Bitmap(), area, MaskPort::Combine::kCopy);
  });
  const std::function<void()> edits[] = {
      [&] {
        lasso->AddPoint({300, 300});
      },
      [&] {
        lasso->AddTailPoint({320, 320});
      },
      [&] {
        lasso->ReplacePoints(5, std::vector<LongPoint>{{400, 3000}, {2000, 3300}, {3000, 1500}});
      },
      [&] {
        // Both coordinates are 1/32 short of a whole pixel, 64 and 104, where bounds that are
        // rounded too tightly would miss something.
        lasso->AddTailPoint({2047, 3327});
      },
      [&] {
        lasso->SetLastPoint({3500, 700});
      },
      [&] {
        // The same place as the last point, so the new segment has no length.
        lasso->AddTailPoint({3500, 700});
      },
      [&] {
        EXPECT_TRUE(lasso->RemoveTailPoint({3500, 700}));
      },
      [&] { lasso->ReplacePoints(9, {}); },
      [&] { EXPECT_FALSE(lasso->RemoveLastPoint()); },
      [&] {
        lasso->AddPoint({3000, 3000});
      },
      [&] { lasso->Close(); },
  };
  for (const auto& edit : edits) {
    edit();
    // Drawn from nothing after each edit, as the measure for the picture that was updated in
    // parts.
    MaskPort whole(shown.Bounds(), shown.Zoom());
    lasso->DrawOutline(whole, whole.Bounds());
    EXPECT_TRUE(Shows(*NewBufferOf(shown.Bounds(), [&](LongPoint at) { return shown.IsSet(at); }),
                      [&](LongPoint at) { return whole.IsSet(at); }))
        << "edit " << &edit - edits;
  }
  EXPECT_EQ(lasso->PointCount(), 3);
}

TEST(MasksTest, BuffersBecomeMasks) {
  // The buffer holds 215 in the inner rectangle and 255 around it, so its inverse is 40 inside and
  // 0 outside.
  const MaskSourceRef inverse = NewBufferMaskSource(NewBufferOf({0, 0, 9, 9},
                                                                [](LongPoint at) -> uint8_t {
                                                                  return 255 - Inside({2, 3, 5, 9}, 40)(at);
                                                                }),
                                                    Invert::kYes);
  EXPECT_EQ(inverse->GetSourceBounds(), (LongRect{2, 3, 5, 9}));
  // The mask is larger than the buffer. Beyond column 9 and row 9 it must be 0, not an inverted 0.
  EXPECT_TRUE(Shows(*Rendered(*inverse, {0, 0, 20, 20}), Inside({2, 3, 5, 9}, 40)));
}

TEST(MasksTest, TheWandFindsItsWayThroughAMazeOfTiles) {
  const LongRect bounds{-3, -5, 90, 100};
  const PixelRule maze = [](LongPoint at) -> uint8_t {
    // Open pixels are 10 and walls 200. The starting point is open whatever the noise says there.
    return at == LongPoint{40, 40} || Noise(8)(at) < 165 ? 10 : 200;
  };
  SampledImage image{.mode = ImageMode::kGreyscale, .bounds = bounds, .tested = 1};
  image.channels[0] = NewBufferOf(bounds, maze);

  std::set<std::pair<int, int>> connected;
  // A plain search through the four neighbours serves as the measure. Points may be put on the
  // list repeatedly; the failed insertion drops them the second time, which also ends the search.
  for (std::vector<LongPoint> open{{40, 40}}; !open.empty();) {
    const LongPoint at = open.back();
    open.pop_back();
    if (!bounds.ContainsPoint(at) || maze(at) != 10 || !connected.insert({at.v, at.h}).second) continue;
    open.insert(open.end(), {{at.v - 1, at.h}, {at.v + 1, at.h}, {at.v, at.h - 1}, {at.v, at.h + 1}});
  }
  // The image has 93 * 105 = 9765 pixels. A small pocket around the start would not lead the wand
  // through many tiles.
  ASSERT_GT(connected.size(), 3000u);

  const MaskSourceRef near = NewWandMask(image, {40, 40, 41, 41}, {});
  const MaskSourceRef all = NewWandMask(image, {40, 40, 41, 41}, {.isContiguous = false});
  // Both masks are rendered after this, so they must not depend on the channel any more.
  image.channels[0]->Fill(0);
  EXPECT_TRUE(Shows(*Rendered(*near, bounds), [&](LongPoint at) {
    return connected.contains({at.v, at.h}) ? 255 : 0;
  }));
  EXPECT_TRUE(Shows(*Rendered(*all, bounds), [&](LongPoint at) { return maze(at) == 10 ? 255 : 0; }));
  // The sample lies below the image and so contains no pixel of it.
  EXPECT_THROW(NewWandMask(image, {200, 0, 201, 1}, {}), Failure);
}

TEST(MasksTest, TheWandJudgesEachKindOfImage) {
  SampledImage indexed = ImageOfRows(ImageMode::kIndexed, {{0, {1, 200, 2, 1}}});
  // Index 2 is the one colour that is not black. Index 200 is far from the sampled 1 but looks the
  // same, so it belongs to the mask.
  indexed.colorTable[0][2] = 99;
  // In the first case 120, 120, 120 is 20 levels lighter in each channel and still fits. The pixel
  // 120, 80, 100 also stays within 20 per channel, but red and green now differ by 40, which is 20
  // when halved and more than the 10 allowed. The last pixel is 21 levels off.
  const struct {
    const char* name;
    SampledImage image;
    std::vector<uint8_t> mask;
  } cases[] = {
      {"lighter, but not another hue",
       ImageOfRows(ImageMode::kRGB,
                   {{0, {100, 120, 120, 121}}, {1, {100, 120, 80, 121}}, {2, {100, 120, 100, 121}}}),
       {255, 255, 0, 0}},
      {"black for colour",
       ImageOfRows(ImageMode::kCMYK,
                   {{0, {100, 255, 100}}, {1, {100, 255, 100}}, {2, {100, 255, 100}}, {3, {255, 100, 100}}}),
       {255, 255, 0}},
      {"through the colour table", indexed, {255, 255, 0, 255}},
      {"an extra channel",
       ImageOfRows(ImageMode::kGreyscale, {{0, {5, 5, 5}}, {1, {50, 70, 71}}}),
       {255, 255, 0}},
      {"what can be seen",
       ImageOfRows(ImageMode::kGreyscale, {{0, {5, 5, 5}}, {kTransparencySlot, {255, 1, 0}}}),
       {255, 255, 0}},
      {"what is clear",
       ImageOfRows(ImageMode::kGreyscale, {{0, {5, 200, 5}}, {kTransparencySlot, {0, 0, 1}}}),
       {255, 255, 0}},
  };
  // For CMYK, 100 * 255 / 255 and 255 * 100 / 255 are both 100, while 100 * 100 / 255 is about 39
  // and too far away. The extra channel accepts 70, which is 20 from the sampled 50, but not 71.
  for (const auto& [name, image, mask] : cases) {
    // In the last case the sampled pixel is clear, so its colour is not compared: 200 is accepted
    // because it is clear too, and an opacity of 1 is not.
    EXPECT_EQ(WandAtFirstPixel(image, {.tolerance = 20, .isContiguous = false}), mask) << name;
  }
}

TEST(MasksTest, TheWandSoftensItsEdgeAlsoAcrossTiles) {
  const LongRect bounds{0, 0, 48, 48};
  // The patch fills one tile of the rendered mask, so its softened edge lies entirely in the
  // neighbouring tiles.
  const LongRect patch{16, 16, 32, 32};
  SampledImage image{.mode = ImageMode::kGreyscale, .bounds = bounds, .tested = 1};
  image.channels[0] = NewBufferOf(bounds, [&](LongPoint at) -> uint8_t {
    return patch.ContainsPoint(at) ? 0 : at.v < 16 ? 20 : 250;
  });
  const PixelBufferRef mask =
      Rendered(*NewWandMask(image, {20, 20, 21, 21}, {.antiAlias = AntiAlias::kYes}), bounds);
  // The similarities are 117 above and 2 elsewhere, and their mean is below 64.
  EXPECT_EQ(mask->GetPixel({16, 16}), 255);
  // The value above the patch is 20 levels from the sampled 0, which leaves 236/256 of full
  // similarity, or 235 of 255.
  EXPECT_EQ(mask->GetPixel({15, 20}), 235);
  // To the right, 250 leaves 6/256. That is cut to the similarity 2 before it is scaled up, hence
  // 4.
  EXPECT_EQ(mask->GetPixel({20, 32}), 4);
  // The soft edge is one pixel wide, although pixels further out are just as similar.
  EXPECT_EQ(mask->GetContentBounds(0), patch.InsetByPoint({-1, -1}));
}

TEST(MasksTest, GrowingASelectionIgnoresItsOddPixels) {
  std::vector<uint8_t> row(24, 50);
  // Pixel 3 lies inside the selection. Pixels 20 and 21 lie beyond it and part the last two pixels
  // from the rest.
  row[3] = row[20] = row[21] = 200;
  const SampledImage image = ImageOfRows(ImageMode::kGreyscale, {{0, row}});
  // A weak selection must give the same sample as a full one.
  for (const uint8_t strength : {255, 9}) {
    const PixelBufferRef selection = NewBufferOf(image.bounds, Inside({0, 0, 1, 15}, strength));
    // Of the 15 selected pixels one may be ignored at each end, which removes the single 200 and
    // leaves a range of just 50.
    const MaskSourceRef grown =
        NewSimilarMaskFromSelection(image, image.bounds, selection.Get(), {.trimPercent = 10});
    // Columns 22 and 23 have the right value but cannot be reached past the odd pair, so they stay
    // 0.
    EXPECT_TRUE(Shows(*Rendered(*grown, image.bounds),
                      [](LongPoint at) { return at.h < 20 && at.h != 3 ? 255 : 0; }));
  }
}

TEST(MasksTest, WandAndFeatherGiveTheSameInLittleMemory) {
  const auto selectAndFeather = [] {
    SampledImage image{.mode = ImageMode::kGreyscale, .bounds = {0, 0, 1200, 1500}, .tested = 1};
    // The first nine rows are all 100, so the sample has one value. With a tolerance of 100 the
    // wand then accepts noise from 0 to 200.
    image.channels[0] =
        NewBufferOf(image.bounds, [noise = Noise(1)](LongPoint at) { return at.v < 9 ? 100 : noise(at); });
    const PixelBufferRef mask = NewPixelBuffer(image.bounds);
    NewWandMask(image, {0, 0, 9, 9}, {.tolerance = 100, .antiAlias = AntiAlias::kYes})->RenderInto(*mask);
    GaussianBlur({*mask, 0}, *mask, image.bounds, {IntToFixed(80)});
    return PixelsOf(*mask);
  };
  const std::vector<uint8_t> expected = selectAndFeather();
  // The far corner must have received something, or two empty masks would pass as equal.
  EXPECT_GT(expected.back(), 0);

  const TemporaryFolder scratch;
  // Declared after the folder, so it runs before the folder is removed and the memory no longer
  // uses it by then.
  const ScopeExit restore([] { InitVirtualMemory(ConfiguredVirtualMemory()); });
  // The budget is 2 MiB. The image and the mask take 1.8 million bytes each, so they do not fit
  // together.
  InitVirtualMemory({.budget = 2 << 20, .scratchFolders = {scratch.Path()}});
  EXPECT_TRUE(selectAndFeather() == expected);
}

TEST(MasksTest, ProductsAreTheSameForUniformTiles) {
  const LongRect bounds{0, 0, 3, 3};
  const PixelRule operands[] = {Everywhere(0), Everywhere(255), Noise(1), Noise(2)};
  for (int i = 0; i < 4 * 4 * 8; ++i) {
    // The number i encodes a case: its three low bits are the inversions, the next two choose the
    // second operand and the top two the first. For example, 45 is 255 times 255 with the first
    // operand and the result inverted, which gives 255.
    const PixelRule& first = operands[i / 32];
    const PixelRule& second = operands[i / 8 % 4];
    const rows::Inversions inversions{(i & 1) != 0, (i & 2) != 0, (i & 4) != 0};
    const auto bufferOf = [&](const PixelRule& rule) {
      // The first two rules are constant and become uniform buffers, which take the shortcuts of
      // MultiplyChannels; noise takes the full way.
      return &rule < operands + 2 ? NewConstantPixelBuffer(bounds, 8, rule({})) : NewBufferOf(bounds, rule);
    };
    const PixelBufferRef result = bufferOf(second);
    // The second operand is also the result, so the operands must be read before they are
    // overwritten.
    MultiplyChannels(*bufferOf(first), *result, *result, bounds, inversions);
    ASSERT_TRUE(Shows(*result, [&](LongPoint at) {
      // An exclusive or with 255 inverts a byte and one with 0 leaves it; the multiplication binds
      // first.
      return P(first(at) ^ 255 * inversions.first, second(at) ^ 255 * inversions.second) ^
             255 * inversions.result;
    })) << i;
  }
}

TEST(MasksTest, RowRoutines) {
  const TestBlock other({10, 100, 255, 0});
  const ConstPlane b = other.Samples();
  constexpr LongPoint kSize{1, 4};
  // Each routine starts from 200, 0, 5, 130. Subtracting 10, 100, 255, 0 stops at 0 and gives 190,
  // 0, 0, 130. The decay by 60 carries 200 on as 140 and 80; the next step would be 20, so the 130
  // already there wins.
  const struct {
    std::function<void(Plane)> change;
    std::vector<uint8_t> row;
  } cases[] = {
      {[&](Plane to) { rows::SubtractMask(b, to, kSize); }, {190, 0, 0, 130}},
      {[&](Plane to) { rows::SubtractInverseMask(b, to, kSize); }, {0, 0, 5, 0}},
      {[&](Plane to) { rows::DecayMaxAlongLines(to, kSize, 60); }, {200, 140, 80, 130}},
      {[&](Plane to) { rows::ChannelExcess(to, b, b, to, kSize); }, {231, 0, 0, 194}},
      {[&](Plane to) { rows::ChannelDeficit(to, b, b, to, kSize); }, {0, 161, 250, 0}},
      {[&](Plane to) {
         rows::PropagateNearest(TestBlock({2, 0, 3, 3}).Samples(), to, kSize, rows::Distances::kKeep);
       },
       {200, 200, 5, 130}},
  };
  for (const auto& test : cases) {
    // The routines write in place, so each case needs a new block.
    TestBlock block({200, 0, 5, 130});
    test.change(block.Samples());
    EXPECT_EQ(block.FirstRow(), test.row) << &test - cases;
  }

  using enum rows::MaskBlock;
  const auto kindOf = [](uint8_t first, uint8_t second) {
    return rows::ClassifyMaskBlock(TestBlock({first, second}).Samples(), {1, 2});
  };
  // The border between the halves lies between 127 and 128, and a pair on either side of it is
  // mixed.
  EXPECT_THAT(
      (std::array{kindOf(0, 0), kindOf(0, 127), kindOf(127, 128), kindOf(128, 255), kindOf(255, 255)}),
      ElementsAre(kEmpty, kBelowHalf, kMixed, kAboveHalf, kFull));

  rows::Histogram counts{};
  rows::AccumulateLuminanceHistogram(std::array{b, b, b, b}, kSize, {b, 10}, counts);
  // The block is its own mask, and 10 is not above the threshold of 10, so just the pixels 100 and
  // 255 count. The fourth plane darkens the other three: 100 by 100, and 255 by 255, which stays
  // 255.
  EXPECT_EQ(counts[P(100, 100)] + counts[255], 2);
  EXPECT_EQ(counts[0], 0);
}

}  // namespace
