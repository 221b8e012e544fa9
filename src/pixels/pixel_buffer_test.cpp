/*
 * Checks tile grids, pixel buffers, the iterators over tiles and bands, and channel sets. The
 * pixel tests fill a buffer from a rule that gives a value for each point, edit it, and compare
 * the whole buffer with the rule expected afterwards, so a stray write outside the edited
 * rectangle fails as surely as a wrong value inside. The tests on clones and uniform tiles also
 * compare the memory in use before and after an edit.
 */
#include "pixels/pixel_buffer.h"

#include <gmock/gmock.h>

#include "pixels/channel_set.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/testing/test_pixels.h"
#include "pixels/tile_iterator.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"

namespace {

// Several tiles each way at every depth, away from the origin; the patch cuts through tiles and bytes.
constexpr LongRect kBufferBounds{-30, -45, 800, 1300};
constexpr LongRect kPatch{-3, 6, 790, 1251};

// The rules are captured by value, so the result outlives the temporaries that callers pass in.
PixelRule Patched(PixelRule inside, PixelRule outside) {
  return [=](LongPoint at) { return kPatch.ContainsPoint(at) ? inside(at) : outside(at); };
}

PixelRule Inverted(PixelRule rule) {
  return [=](LongPoint at) -> uint8_t { return 255 - rule(at); };
}

// This is a total for the current virtual memory, not for one buffer. Compare two readings, and
// make or free no other stored pixels between them.
int64_t StoredBytes() {
  return TVirtualMemory::Current()->GetVMUsage().used;
}

// Sizes are rows, then columns. The expected tiles stay just under 65536 bytes at each depth: 248
// * 264 = 65472, 180 * 182 * 2 = 65520 and 682 * 768 / 8 = 65472. Across 6000 columns, 23 tiles of
// 264 are needed, the last one narrower.
TEST(TileGrid, TilesSpanTheWidthEvenly) {
  const struct {
    LongPoint size;
    int depth;
    LongPoint tile;
  } cases[] = {
      {{1, 1}, 8, {1, 1}},           {{4000, 6000}, 8, {248, 264}},
      {{4000, 383}, 8, {170, 383}},  {{4000, 6000}, 16, {180, 182}},
      {{4000, 6000}, 1, {682, 768}},
  };
  for (const auto& [size, depth, tile] : cases) {
    EXPECT_EQ(TileGrid::For(LongRect::OfSize(size), depth).tileSize, tile);
  }
}

TEST(PixelBuffer, RefusesImpossibleSizes) {
  EXPECT_EQ(FailureCodeOf([] { NewPixelBuffer({0, 0, 0, 10}); }), kErrGeneral);
  // 3.6 billion bytes at about 65536 a tile make some 55000 tiles, past the limit of 32767.
  EXPECT_EQ(FailureCodeOf([] { NewPixelBuffer({0, 0, 60000, 60000}); }), kErrOutOfMemory);
}

TEST(PixelBuffer, CopiesBetweenAllDepthsAndGrids) {
  for (int fromDepth : {1, 8, 16}) {
    // The source reaches 7 rows and 13 columns further out on every side, so its tiles do not line
    // up with those of the destination.
    const PixelBufferRef source = NewBufferOf(kBufferBounds.InsetByPoint({-7, -13}), Noise(1), fromDepth);
    // A one-bit source keeps only the half a value lies in: 100 becomes 0 and 200 becomes 255,
    // which the inverted copy then swaps.
    const PixelRule stored = [=](LongPoint at) -> uint8_t {
      return fromDepth == 1 ? (Noise(1)(at) < 128 ? 0 : 255) : Noise(1)(at);
    };
    for (int toDepth : {1, 8, 16}) {
      SCOPED_TRACE(testing::Message() << fromDepth << " to " << toDepth);
      const PixelBufferRef destination = NewBufferOf(kBufferBounds, Noise(2), toDepth);
      source->CopyToRect(*destination, kPatch, {.invert = Invert::kYes});
      EXPECT_TRUE(Shows(*destination, Patched(Inverted(stored), Noise(2))));
    }
  }
}

TEST(PixelBuffer, FillsAndExchangesOnlyTheRectangle) {
  for (int depth : {1, 8, 16}) {
    const PixelRule black = [](LongPoint) { return 0; };
    const PixelBufferRef a = NewBufferOf(kBufferBounds, Noise(1), depth);
    const PixelBufferRef b = NewBufferOf(kBufferBounds, Noise(2), depth);
    // A set bit counts as black, so one-bit buffers need 255 where the deeper ones need 0.
    b->FillRect(kPatch, depth == 1 ? 255 : 0);
    a->ExchangePixels(*b, kPatch);
    EXPECT_TRUE(Shows(*a, Patched(black, Noise(1)))) << depth;
    EXPECT_TRUE(Shows(*b, Patched(Noise(1), Noise(2)))) << depth;
  }
}

TEST(PixelBuffer, MovesPixelsOntoItself) {
  const PixelBufferRef buffer = NewBufferOf(kBufferBounds, Noise(1));
  // The pixel at {0, 0} comes from {-5, 9}. Source and destination overlap, so a copy that read
  // back what it had just written would fail. The area read, {-8, 15, 785, 1260}, still lies
  // inside the buffer.
  buffer->CopyOffsetTo({5, -9}, *buffer, kPatch);
  EXPECT_TRUE(Shows(*buffer, Patched(
                                 [](LongPoint at) {
                                   return Noise(1)(at - LongPoint{5, -9});
                                 },
                                 Noise(1))));
}

TEST(PixelBuffer, ACloneCostsOnlyTheTilesThatChange) {
  const PixelBufferRef original = NewBufferOf(kBufferBounds, Noise(1));
  const int64_t before = StoredBytes();
  const PixelBufferRef clone = original->Clone();
  EXPECT_EQ(StoredBytes(), before);

  clone->InvertRect({0, 0, 1, 1});
  // One changed pixel gives the clone its own copy of one tile, which is one page; the other tiles
  // stay shared.
  EXPECT_EQ(StoredBytes(), before + static_cast<int64_t>(kPageSize));
  EXPECT_EQ(clone->GetPixel({0, 0}), 255 - Noise(1)({0, 0}));
  EXPECT_TRUE(Shows(*original, Noise(1)));
}

TEST(PixelBuffer, AMovedBufferIsTheSamePixels) {
  const PixelBufferRef original = NewConstantPixelBuffer(kBufferBounds, 8, 1);
  const uint64_t unchanged = original->ChangeCount();
  // The moved buffer is a temporary and gone after this statement, yet its pixel at {100, 200}
  // remains as {0, 0} of the original, because both use the same tiles.
  NewMovedPixelBuffer(*original, {100, 200})->FillRect({100, 200, 101, 201}, 9);
  EXPECT_EQ(original->GetContentBounds(1), (LongRect{0, 0, 1, 1}));
  EXPECT_NE(original->ChangeCount(), unchanged);
}

TEST(PixelBuffer, UniformTilesCostNothingWhateverIsDoneToThem) {
  const int64_t before = StoredBytes();
  const PixelBufferRef huge = NewConstantPixelBuffer({0, 0, 30000, 30000}, 8, 10);
  MapTable table{};
  // 10 inverted is 245, the one entry that is not 0, so 77 comes out only if the inversion ran
  // once and before the table.
  table[245] = 77;
  huge->InvertAll();
  huge->MapThroughTable(table);
  const PixelBufferRef part = huge->CloneRect({11, 13, 20000, 20001});
  EXPECT_TRUE(part->IsFilledWith(77));
  EXPECT_EQ(part->GetPixel({500, 500}), 77);
  EXPECT_EQ(StoredBytes(), before);
}

TEST(PixelBuffer, AnswersFollowEveryEdit) {
  const PixelBufferRef mask = NewConstantPixelBuffer(kBufferBounds, 8, 0);
  EXPECT_TRUE(mask->GetContentBounds(0).IsEmpty());
  mask->FillRect({-5, 900, -4, 903}, 127);
  EXPECT_TRUE(mask->IsRectBelowHalf(kBufferBounds));
  mask->FillRect({700, 20, 702, 21}, 128);
  EXPECT_FALSE(mask->IsRectBelowHalf(kBufferBounds));
  EXPECT_EQ(mask->GetContentBounds(0), (LongRect{-5, 20, 702, 903}));
}

TEST(PixelBuffer, UndoKeepsOnlyTheTilesThatAStrokeTouched) {
  ChannelSet image;
  image[0] = NewBufferOf(kBufferBounds, Noise(1));
  ChannelSet saved = ChannelSet::AllocateLike(1, {300, 300, 800, 1300}, image);
  for (const LongRect& dab : {LongRect{310, 310, 320, 320}, LongRect{315, 315, 330, 900}}) {
    // Tiles must be saved before they are painted. The second dab overlaps the first, whose tiles
    // are already defined in `saved` and so are not replaced by painted pixels.
    saved.FillUndefinedFrom(image, dab);
    image[0]->FillRect(dab, 0);
  }
  EXPECT_FALSE(saved[0]->IsTileDefined({799, 1299}));
  // Undefined tiles read as zeros, so the check below would fail if the restore copied them too.
  image.CopyFrom(saved, kBufferBounds);
  EXPECT_TRUE(Shows(*image[0], Noise(1)));
}

TEST(TileIterator, PiecesLieOnOneTileOfEveryBuffer) {
  const PixelBufferRef a = NewPixelBuffer({0, 0, 512, 512});
  const PixelBufferRef b = NewMovedPixelBuffer(*a, {0, 100});
  // Columns before 100 drop out because the second buffer starts there. The first buffer cuts at
  // row 256 and column 256; the next cut of the second, at column 356, lies beyond the rectangle.
  // The null entry is passed over.
  const TTileIterator pieces({a.Get(), nullptr, b.Get()}, {250, 0, 260, 300});
  EXPECT_THAT(std::vector(pieces.begin(), pieces.end()),
              testing::ElementsAre(LongRect{250, 100, 256, 256}, LongRect{250, 256, 256, 300},
                                   LongRect{256, 100, 260, 256}, LongRect{256, 256, 260, 300}));
}

TEST(TileIterator, BandsEndAtEveryRowOfTiles) {
  const PixelBufferRef buffer = NewPixelBuffer({0, 0, 512, 512});
  std::vector<int> heights;
  // From row 6 the bands end at 206, at the tile edge 256, at 456 and at 500.
  for (const LongRect& band : TBandIterator(*buffer, {6, 0, 500, 512}, 200)) heights.push_back(band.Height());
  EXPECT_THAT(heights, testing::ElementsAre(200, 50, 200, 44));
}

TEST(ChannelSet, MasksMoveLikeTheChannelsAndTheTransparencyStays) {
  constexpr ChannelMask kStart = 0b1011 | ChannelMaskBit(kLayerMaskSlot) | ChannelMaskBit(kTransparencySlot);
  // Slot 2 is empty in kStart, so the loop also covers inserting at and removing a channel that is
  // absent.
  for (int slot : {0, 2, 3, kLayerMaskSlot}) {
    ChannelSet inserted = ChannelSet::Allocate(kStart, kBufferBounds);
    ChannelSet removed = inserted;
    inserted.InsertAt(slot, NewPixelBuffer(kBufferBounds));
    removed.RemoveAt(slot);
    EXPECT_EQ(inserted.PresenceMask(), MaskInsertChannel(slot, true, kStart));
    EXPECT_EQ(removed.PresenceMask(), MaskRemoveChannel(slot, kStart));
    EXPECT_EQ(inserted[kTransparencySlot], removed[kTransparencySlot]);
  }
  // Bit 1 drops out, bit 0 stays and bit 3 moves down to bit 2.
  EXPECT_EQ(MaskRemoveChannel(1, 0b1011), 0b101u);
}

}  // namespace
