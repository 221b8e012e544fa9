#include "pixels/coding/deflate.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <random>

namespace {

// More pieces than are made at once, of noise and of one value, and some of them empty.
TEST(Deflate, PiecesMakeOneStream) {
  const auto piece = [](int index) {
    std::vector<uint8_t> bytes(index % 5 == 3 ? 0 : 3000 + index, uint8_t(index));
    if (index % 2 == 0) std::ranges::generate(bytes, std::minstd_rand(index + 1));
    return bytes;
  };
  for (const int count : {0, 1, 4, 70}) {
    std::vector<uint8_t> plain, packed;
    for (int index = 0; index < count; ++index) std::ranges::copy(piece(index), std::back_inserter(plain));
    DeflateInParallel(count, piece,
                      [&](auto bytes) { std::ranges::copy(bytes, std::back_inserter(packed)); });

    std::vector<uint8_t> unpacked(plain.size() + 1);
    uLongf size = unpacked.size();
    ASSERT_EQ(uncompress(unpacked.data(), &size, packed.data(), packed.size()), Z_OK) << count;
    unpacked.resize(size);
    EXPECT_EQ(unpacked, plain) << count;
  }
}

}  // namespace
