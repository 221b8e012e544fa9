/*
 * Checks run-length packing and the sample conversions, by fixed bytes and by converting there and
 * back. PackedRow packs one row and compares the sizes reported along the way, while
 * PlainlyPackedRow forms the same packets slowly, as a second opinion for random rows. The later
 * tests feed one conversion's output to the next, so a failure early in a test can cause more
 * below it.
 */
#include "pixels/rows/file_rows.h"

#include <gtest/gtest.h>

#include <random>

#include "pixels/rows/packbits_rows.h"

namespace {

using FileBytes = std::vector<uint8_t>;

FileBytes PackedRow(const FileBytes& row) {
  const LongPoint size{1, static_cast<int>(row.size())};
  FileBytes packed(rows::MostPackedBytes(size.h));
  uint16_t measured = 0, written = 0;
  // The buffer has the largest size a row can need, and is then cut to what was written.
  packed.resize(rows::PackRows({row.data(), size.h}, size, packed.data(), {&written, 1}));
  rows::MeasurePackedRows({row.data(), size.h}, size, {&measured, 1});
  EXPECT_EQ(measured, packed.size());
  EXPECT_EQ(written, packed.size());
  return packed;
}

// The rule of the packets, a byte at a time.
FileBytes PlainlyPackedRow(const FileBytes& row) {
  FileBytes packed;
  for (auto start = row.begin(); start != row.end();) {
    const auto limit = start + std::min<ptrdiff_t>(row.end() - start, 128);
    // Finds where a literal packet must end. A pair stops it only if a third equal byte follows or
    // the pair ends the range: 1, 1, 2 stays one literal, but 1, 2, 2 becomes a literal 1 and a
    // run of 2. If the end is the start itself, a run comes first.
    auto end = std::search_n(start, limit, 3, *start) == start ? start : std::adjacent_find(start, limit);
    while (end != limit && end + 2 != limit && end[2] != end[0]) end = std::adjacent_find(end + 2, limit);
    if (end == start) {
      end = std::find_if(start, limit, [&](uint8_t byte) { return byte != *start; });
      // A run of 4 is stored as 1 - 4 = -3, which is the byte 253. A literal stores its length
      // less one.
      packed.insert(packed.end(), {static_cast<uint8_t>(1 - (end - start)), *start});
    } else {
      packed.push_back(end - start - 1);
      packed.insert(packed.end(), start, end);
    }
    start = end;
  }
  return packed;
}

TEST(PackBitsRows, PacketsAreFormedAsFilesHaveThem) {
  const std::pair<FileBytes, FileBytes> cases[] = {{{1, 1, 1, 1}, {253, 1}},
                                                   {{1, 2}, {1, 1, 2}},
                                                   {{1, 1, 2}, {2, 1, 1, 2}},
                                                   {{1, 2, 2, 2}, {0, 1, 254, 2}},
                                                   {{1, 1}, {255, 1}},
                                                   {{1, 2, 2}, {0, 1, 255, 2}},
                                                   {FileBytes(200, 7), {129, 7, 185, 7}},
                                                   {FileBytes(129, 7), {129, 7, 0, 7}}};
  for (const auto& [row, packed] : cases) EXPECT_EQ(PackedRow(row), packed);
}

TEST(PackBitsRows, AnyRowComesBackAndKeepsItsBounds) {
  std::mt19937 random(1);
  for (int turn = 0; turn < 600; ++turn) {
    FileBytes row(1 + random() % 400);
    // The value goes up by one with a chance from 1 to 100 percent, depending on the turn, so the
    // rows range from long runs to no repeats at all.
    for (uint8_t value = 0; uint8_t & byte : row) byte = value += random() % 100 < 1u + turn % 100;
    const FileBytes packed = PackedRow(row);
    ASSERT_EQ(packed, PlainlyPackedRow(row));
    EXPECT_GE(std::ssize(packed), rows::FewestPackedBytes(row.size()));
    FileBytes back(row.size());
    EXPECT_EQ(rows::UnpackBytes(packed, back), packed.size());
    ASSERT_EQ(back, row);

    // Words take two bytes each, so an odd last byte is dropped; a row of one byte becomes empty.
    row.resize(row.size() / 2 * 2);
    back.assign(row.size(), 0);
    FileBytes words(rows::MostPackedBytes(row.size()));
    words.resize(rows::PackWords(row, words.data()));
    EXPECT_EQ(rows::UnpackWords(words, back), words.size());
    ASSERT_EQ(back, row);
  }
}

TEST(PackBitsRows, ADamagedRowLeavesTheOthersWhole) {
  const std::tuple<FileBytes, bool, FileBytes> cases[] = {{{128, 254, 5, 128}, true, {5, 5, 5}},
                                                          {{0, 5, 254, 6}, false, {5, 0, 0}},
                                                          {{2, 5}, false, {0, 0, 0}},
                                                          {{254, 5, 0, 6}, false, {5, 5, 5}}};
  for (auto [packed, isSound, expected] : cases) {
    // The sizes tell where the second row starts, so its three nines must arrive whatever the
    // first row holds. A packet that doesn't fit or lacks bytes leaves zeros from its place on,
    // and bytes left over after a full row keep the pixels but still count as damage. The 77s show
    // whether a place was written.
    const uint16_t sizes[] = {static_cast<uint16_t>(packed.size()), 2};
    packed.insert(packed.end(), {254, 9});
    expected.insert(expected.end(), 3, 9);
    FileBytes pixels(6, 77);
    EXPECT_EQ(rows::UnpackRows(packed, sizes, {pixels.data(), 3}, {2, 3}), isSound);
    EXPECT_EQ(pixels, expected);
  }
}

TEST(FileRows, SmallSamplesCountFromTheTopBits) {
  const FileBytes stored = {0x1B, 0xE0};
  FileBytes samples(6), back(2, 0xFF);
  rows::ExpandSmallSamples({stored.data()}, {.bits = 2}, rows::SampleRange::kAsStored, {samples.data()},
                           {1, 6});
  // 0x1B is 00 01 10 11 in bits, and 0xE0 starts with 11 10.
  EXPECT_EQ(samples, (FileBytes{0, 1, 2, 3, 3, 2}));
  rows::PackSmallSamples({samples.data()}, 2, {back.data()}, {1, 6});
  EXPECT_EQ(back, stored);
  rows::ExpandSmallSamples({stored.data()}, {.bits = 4, .first = 1, .step = 2},
                           rows::SampleRange::kStretchedTo255, {back.data()}, {1, 2});
  // The half bytes are 1, B, E and 0. Starting at 1 with step 2 takes B and 0, and 11 * 17 is
  // 0xBB.
  EXPECT_EQ(back, (FileBytes{0xBB, 0}));
}

TEST(FileRows, FiveBitColoursAndDifferencesComeBack) {
  const FileBytes words = {0x7F, 0xFF, 0x04, 0x43};
  FileBytes pixels(6), back(4);
  const Plane red{pixels.data(), 0, 3};
  rows::ExpandRGB555({&words[0], 0, 2}, {&words[1], 0, 2}, {red, red.Shifted(1), red.Shifted(2)}, {1, 2});
  // The second word, 0x0443, holds 1, 2 and 3 in its five-bit fields.
  EXPECT_EQ(pixels, (FileBytes{255, 255, 255, 8, 16, 24}));
  rows::DifferenceRows(red, {1, 2}, 3);
  // 8 - 255 is -247, which wraps to 9. The first pixel has none before it and stays.
  EXPECT_EQ(pixels, (FileBytes{255, 255, 255, 9, 17, 25}));
  rows::AccumulateRows(red, {1, 2}, 3);
  rows::PackRGB555({red, red.Shifted(1), red.Shifted(2)}, {&back[0], 0, 2}, {&back[1], 0, 2}, {1, 2});
  EXPECT_EQ(back, words);
}

}  // namespace
