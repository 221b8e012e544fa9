/*
 * Sends noise between tiles and contiguous memory and compares what arrives with a rule that gives
 * the wanted value of a point. The buffer tests load or store through planes whose steps widen,
 * turn, mirror or interleave, so a mistake in either direction changes the result. Rectangles are
 * written top, left, bottom, right, and points row first. The last two tests call the row routines
 * for bits and bytes directly.
 */
#include "pixels/flat_buffer.h"

#include <gmock/gmock.h>

#include "pixels/rows/bit_rows.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/testing/test_pixels.h"

namespace {

constexpr LongRect kBounds{10, 20, 610, 723};

TEST(FlatBuffer, WhatLiesOutside) {
  const PixelRule inside = Noise(1);
  // Pin gets the last row and column as limits, hence one less than the bounds: a point in row 700
  // takes the value from row 609.
  const PixelRule nearest = [&](LongPoint at) { return inside(LongRect{10, 20, 609, 722}.Pin(at)); };
  // The value is captured by copy because the returned rule is called after this parameter is
  // gone.
  const auto orElse = [&](uint8_t value) -> PixelRule {
    return [&, value](LongPoint at) { return kBounds.ContainsPoint(at) ? inside(at) : value; };
  };
  const struct {
    OutsideMode mode;
    PixelRule wanted;
  } modes[] = {{{}, orElse(99)}, {OutsideMode::Fill(7), orElse(7)}, {{OutsideMode::kRepeatEdge}, nearest}};

  for (int depth : {8, 16}) {
    const PixelBufferRef buffer = NewBufferOf(kBounds, inside, depth);
    // The first area sticks out by 33 rows and 40 columns on each side. The second lies wholly
    // above the buffer but straddles its right edge, and the third touches it in neither
    // direction.
    for (const LongRect& area :
         {kBounds.InsetByPoint({-33, -40}), LongRect{-9, 700, 5, 800}, LongRect{700, 0, 701, 3}}) {
      for (const auto& [mode, wanted] : modes) {
        TFlatPixelBuffer flat(area, depth);
        // This value must survive wherever kUntouched leaves a pixel alone.
        flat.Fill(99);
        flat.LoadFrom(*buffer, mode);
        const PixelBufferRef result = NewPixelBuffer(area, depth);
        flat.StoreInto(*result);
        EXPECT_TRUE(Shows(*result, wanted))
            << "depth " << depth << ", top " << area.top << ", mode " << mode.kind;
      }
    }
  }
}

TEST(FlatBuffer, StepsTurnAndMirror) {
  const LongRect bounds = LongRect::OfSize({300, 531});
  const LongRect turned = LongRect::OfSize({531, 300});
  TFlatPixelBuffer flat(bounds);
  flat.LoadFrom(*NewBufferOf(bounds, Noise(1)));
  const ConstPlane pixels = flat.Pixels();

  const struct {
    LongRect area;
    ConstPlane plane;
    LongPoint (*source)(LongPoint);
  } cases[] = {
      {bounds, pixels.Mirrored(531),
       [](LongPoint at) {
         // Column 0 of the result comes from column 530.
         return LongPoint{at.v, 530 - at.h};
       }},
      {turned, pixels.UpsideDown(300).Transposed(),
       [](LongPoint at) {
         // The top left of the result is the bottom left of the source: a quarter turn clockwise.
         return LongPoint{299 - at.h, at.v};
       }},
      {turned, pixels.Mirrored(531).Transposed(),
       [](LongPoint at) {
         // The top left of the result is the top right of the source: a quarter turn the other
         // way.
         return LongPoint{at.h, 530 - at.v};
       }},
  };
  for (const auto& turn : cases) {
    const PixelBufferRef result = NewPixelBuffer(turn.area);
    StorePlaneInPixelBuffer(*result, turn.area, turn.plane);
    EXPECT_TRUE(Shows(*result, [&](LongPoint at) { return Noise(1)(turn.source(at)); }));

    // Loading through the same steps turns it back.
    TFlatPixelBuffer back(bounds);
    // With the same offset from the first pixel and the same steps, a pixel lands at the address
    // it was stored from.
    const Plane reversed{back.Pixels().data + (turn.plane.data - pixels.data), turn.plane.rowStep,
                         turn.plane.columnStep};
    LoadPlaneFromPixelBuffer(*result, turn.area, reversed);
    EXPECT_TRUE(std::equal(pixels.data, pixels.Row(300), back.Pixels().data));
  }
}

TEST(FlatBuffer, SplitsInterleavedSamplesAndSwapsTheirBytes) {
  const uint8_t samples[] = {0, 0, 0x34, 0x12, 0, 0, 0x81, 0x80};
  const LongRect area{0, 0, 1, 2};
  const PixelBufferRef second = NewPixelBuffer(area, 16);
  // Starts at the second of two interleaved samples, so the four bytes used per column give 0x1234
  // and 0x8081.
  StorePlaneInPixelBuffer(*second, area, ConstPlane{samples + 2, 8, 4}, SampleOrder::kLowByteFirst);

  MapTable table{};
  table[0x12] = 10;
  table[0x13] = 20;
  table[0x80] = 255;
  second->MapThroughTable(table);
  std::array<uint8_t, 4> bytes;
  // An 8-bit level stands for 257 times itself in 16 bits. The first result is 10 * 257 + 34 * 10
  // = 2910, or 0x0B5E; the second is 255 * 257 - 255 = 65280, or 0xFF00, since entry 0x81 is 0.
  LoadPlaneFromPixelBuffer(*second, area, Plane{bytes.data(), 4, 2});
  // 0x1234 is 34/257 of the way from entry 0x12 to the next; 0x8081 is 1/257 past entry 0x80.
  EXPECT_THAT(bytes, testing::ElementsAre(0x0B, 0x5E, 0xFF, 0x00));
}

TEST(FlatBuffer, BlankTilesAreNotStored) {
  TFlatPixelBuffer flat(kBounds);
  flat.Fill(255);
  const PixelBufferRef buffer = NewPixelBuffer(kBounds);
  flat.StoreInto(*buffer);
  EXPECT_TRUE(buffer->IsFilledWith(255));
}

TEST(BitRows, CopyingLeavesTheNeighboursAlone) {
  const LongRect bounds{0, 3, 13, 24};
  TFlatPixelBuffer flat(bounds, 1);
  flat.LoadFrom(*NewBufferOf(bounds, Noise(1), 1));

  const LongRect canvas{0, 0, 30, 30};
  const LongRect place = LongRect::At({2, 5}, bounds.Size());
  TFlatPixelBuffer copy(canvas, 1);
  copy.LoadFrom(*NewBufferOf(canvas, Noise(2), 1));
  // The 21 columns go to columns 5 to 25, so the first and last byte of each row also hold bits of
  // neighbours that must stay.
  rows::CopyBitRows(flat.Bits(), copy.Bits().From(place.TopLeft()), place.Size());

  const PixelBufferRef result = NewPixelBuffer(canvas, 1);
  copy.StoreInto(*result);
  EXPECT_TRUE(Shows(*result, [&](LongPoint at) {
    return place.ContainsPoint(at) ? Noise(1)(at - place.TopLeft() + bounds.TopLeft()) : Noise(2)(at);
  }));
}

TEST(ByteRows, ReplicatesAPattern) {
  std::array<uint8_t, 15> pixels{1, 2, 0, 0, 0, 3, 4};
  // Neither 3 rows nor 5 columns is a multiple of 2, so the pattern is cut off at the bottom and
  // at the right.
  rows::ReplicateTile({pixels.data(), 5}, {3, 5}, {2, 2});
  EXPECT_THAT(pixels, testing::ElementsAre(1, 2, 1, 2, 1, 3, 4, 3, 4, 3, 1, 2, 1, 2, 1));
}

}  // namespace
