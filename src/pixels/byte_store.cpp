/*
 * Keeps a byte array in pages of a tile array. Read and Write let ForEachPage check the range and
 * cut it at page borders, then copy part by part; Fill only notes a value for each page.
 */
#include "pixels/byte_store.h"

#include <algorithm>

#include "core/failure.h"
#include "pixels/store/page_memory.h"

namespace {

constexpr TileShape kWholePage{kPageSize / 1024, 1024, 1024};

int PageCount(size_t size) {
  return static_cast<int>((size + kPageSize - 1) / kPageSize);
}

// Calls `move(page, offset in the page, the bytes that belong there)`.
template <typename Byte, typename Move>
void ForEachPage(size_t storeSize, size_t offset, std::span<Byte> bytes, Move move) {
  // The subtraction runs only once the offset is known to be inside, so neither test can wrap
  // around. An empty range at the very end passes.
  if (offset > storeSize || bytes.size() > storeSize - offset) RaiseFailure(kErrBadParameter);
  while (!bytes.empty()) {
    const size_t count = std::min(bytes.size(), kPageSize - offset % kPageSize);
    move(static_cast<int>(offset / kPageSize), offset % kPageSize, bytes.first(count));
    offset += count;
    bytes = bytes.subspan(count);
  }
}

}  // namespace

TByteStore::TByteStore(size_t size) : size_(size), pages_(PageCount(size)) {}

void TByteStore::Read(size_t offset, std::span<uint8_t> bytes) const {
  ForEachPage(size_, offset, bytes, [this](int page, size_t start, std::span<uint8_t> part) {
    const TileContents contents = pages_.Get(page);
    // A page without memory stands for one repeated value, or for zeros if none was set.
    if (contents.page) {
      std::copy_n(TPagePin(contents.page, TileAccess::kRead).Bytes() + start, part.size(), part.begin());
    } else {
      std::ranges::fill(part, contents.value.value_or(0));
    }
  });
}

void TByteStore::Write(size_t offset, std::span<const uint8_t> bytes) {
  ForEachPage(size_, offset, bytes, [this](int page, size_t start, std::span<const uint8_t> part) {
    // The part may cover only some of the page, so the access is kChange and the other bytes stay.
    std::ranges::copy(part, pages_.PinForWriting(page, kWholePage, TileAccess::kChange).Bytes() + start);
  });
}

void TByteStore::Fill(uint8_t value) {
  for (int page = 0; page < PageCount(size_); ++page) pages_.Set(page, {.value = value});
}
