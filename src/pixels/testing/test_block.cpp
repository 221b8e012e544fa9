/*
 * Lays samples out in one byte vector with marked gaps between them, and checks a result by
 * building the wanted block in the same layout and comparing all bytes, gaps included.
 */
#include "pixels/testing/test_block.h"

#include <algorithm>

namespace {

constexpr uint8_t kGap = 0xA5;

}  // namespace

// The steps are worked out in the order in which the members are declared, since each needs the
// one before. Four samples at every third byte give a row step of 4 * 3 + 5 = 17.
TestBlock::TestBlock(LongPoint size, const PixelRule& rule, Layout layout)
    : size_(size),
      layout_(layout),
      columnStep_(layout == Layout::kEveryThirdByte ? 3 : 1),
      rowStep_(size.h * columnStep_ + (layout == Layout::kPacked ? 0 : 5)),
      bytes_(size.v * rowStep_, kGap) {
  for (int v = 0; v < size.v; ++v) {
    for (int h = 0; h < size.h; ++h) Samples()[{v, h}] = rule({v, h});
  }
}

TestBlock::TestBlock(const std::vector<uint8_t>& samples)
    : TestBlock({1, static_cast<int>(samples.size())}, [&](LongPoint at) { return samples[at.h]; }) {}

testing::AssertionResult TestBlock::Shows(const PixelRule& rule) const {
  const TestBlock wanted(size_, rule, layout_);
  if (wanted.bytes_ == bytes_) return testing::AssertionSuccess();
  const auto [found, instead] = std::ranges::mismatch(bytes_, wanted.bytes_);
  const auto offset = found - bytes_.begin();
  return testing::AssertionFailure() << int{*found} << " instead of " << int{*instead} << " in row "
                                     << offset / rowStep_ << ", byte " << offset % rowStep_;
}

std::vector<uint8_t> TestBlock::FirstRow() const {
  std::vector<uint8_t> row;
  for (int h = 0; h < size_.h; ++h) row.push_back(Samples()[{0, h}]);
  return row;
}
