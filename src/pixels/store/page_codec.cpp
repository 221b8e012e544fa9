/*
 * Packs a page by run-length coding and unpacks it again. The packer walks the page run by run,
 * gathers words outside long runs as literals and flushes them before each repeat record. The
 * unpacker takes records from the front of its input and shrinks both spans as it goes.
 */
#include "pixels/store/page_codec.h"

#include <cstring>

namespace {

constexpr size_t kWord = 4;
// A repeat record takes two words, so a run of two would save nothing over literals.
constexpr size_t kShortestRun = 3;

int32_t WordAt(std::span<const uint8_t> bytes, size_t index) {
  int32_t word;
  std::memcpy(&word, &bytes[index * kWord], kWord);
  return word;
}

size_t RunLengthAt(std::span<const uint8_t> page, size_t index) {
  const size_t words = page.size() / kWord;
  size_t end = index + 1;
  while (end < words && WordAt(page, end) == WordAt(page, index)) ++end;
  return end - index;
}

}  // namespace

std::optional<std::vector<uint8_t>> CompressPage(std::span<const uint8_t> page) {
  const size_t words = page.size() / kWord;
  const size_t worthwhile = page.size() * 4 / 5;
  std::vector<uint8_t> packed;

  const auto addRecord = [&](int32_t count, size_t firstWord, size_t wordCount) {
    if (packed.size() + (1 + wordCount) * kWord >= worthwhile) return false;
    const auto* header = reinterpret_cast<const uint8_t*>(&count);
    const auto body = page.subspan(firstWord * kWord, wordCount * kWord);
    packed.insert(packed.end(), header, header + kWord);
    packed.insert(packed.end(), body.begin(), body.end());
    return true;
  };
  const auto addLiterals = [&](size_t first, size_t end) {
    return first == end || addRecord(static_cast<int32_t>(end - first - 1), first, end - first);
  };

  size_t literalsStart = 0;
  for (size_t index = 0; index < words;) {
    const size_t run = RunLengthAt(page, index);
    if (run >= kShortestRun) {
      // Pending literals go out first to keep the order. A run of 5 is stored as -4, which expands
      // to 1 - (-4) = 5 words.
      if (!addLiterals(literalsStart, index) || !addRecord(1 - static_cast<int32_t>(run), index, 1))
        return {};
      literalsStart = index + run;
    }
    index += run;
  }
  if (!addLiterals(literalsStart, words)) return {};
  return packed;
}

bool ExpandPage(std::span<const uint8_t> packed, std::span<uint8_t> page) {
  while (packed.size() >= 2 * kWord) {
    // In 64 bits, 1 - count cannot overflow even for the smallest 32-bit count.
    const int64_t count = WordAt(packed, 0);
    packed = packed.subspan(kWord);
    const size_t made = (count < 0 ? 1 - count : count + 1) * kWord;
    const size_t used = count < 0 ? kWord : made;
    if (made > page.size() || used > packed.size()) return false;

    // Literals take one pass, as `used` equals `made`; a repeated word is copied once per four
    // bytes.
    for (size_t done = 0; done < made; done += used) std::memcpy(&page[done], packed.data(), used);
    packed = packed.subspan(used);
    page = page.subspan(made);
  }
  return packed.empty() && page.empty();
}
