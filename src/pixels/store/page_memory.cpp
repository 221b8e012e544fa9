#include "pixels/store/page_memory.h"

#include <sys/mman.h>
#include <tbb/parallel_for.h>

#include <algorithm>
#include <functional>

#include "core/failure.h"

namespace {

constexpr size_t kHugePageSize = 2 * 1024 * 1024;
constexpr size_t kBlocksPerMapping = 512;
constexpr size_t kBlocksPerTrim = 8 * kHugePageSize / kPageSize;
// With room to start the blocks on the boundary of a huge page.
constexpr size_t kMappingSize = kBlocksPerMapping * kPageSize + kHugePageSize;

}  // namespace

void TPageMemory::Unmap::operator()(uint8_t* mapping) const {
  munmap(mapping, kMappingSize);
}

uint8_t* TPageMemory::Take() {
  if (free_.empty()) AddMapping();
  uint8_t* block = free_.back();
  free_.pop_back();
  if (readyCount_ > 0) --readyCount_;
  return block;
}

void TPageMemory::Give(uint8_t* block) noexcept {
  free_.push_back(block);
  ++readyCount_;
}

// The system returns a whole huge page faster than a piece of one, which it must split first. So blocks that
// lie side by side go together, and a few huge pages more than necessary.
void TPageMemory::Trim(size_t keep) noexcept {
  if (readyCount_ <= keep) return;
  const auto ready = std::span(free_).last(readyCount_);
  std::ranges::sort(ready, std::greater());  // as in a new mapping
  const size_t leaving = std::min(readyCount_ - keep + kBlocksPerTrim, readyCount_);
  size_t gone = 0;
  while (gone < leaving) {
    const size_t first = gone++;
    const auto isInSamePage = [&] {
      return gone < readyCount_ && ready[gone] + kPageSize == ready[gone - 1] &&
             reinterpret_cast<uintptr_t>(ready[gone - 1]) % kHugePageSize != 0;
    };
    while (isInSamePage()) ++gone;
    madvise(ready[gone - 1], (gone - first) * kPageSize, MADV_DONTNEED);
  }
  readyCount_ -= gone;
}

// Cores that meet in one huge page would each have it cleared.
void TPageMemory::Populate(std::span<uint8_t* const> blocks) noexcept {
  constexpr size_t kStep = kHugePageSize / kPageSize;
  tbb::parallel_for(size_t{0}, (blocks.size() + kStep - 1) / kStep, [&](size_t page) {
    for (size_t at = page * kStep; at < std::min((page + 1) * kStep, blocks.size()); ++at)
      madvise(blocks[at], kPageSize, MADV_POPULATE_WRITE);
  });
}

void TPageMemory::AddMapping() {
  // Give must never allocate.
  free_.reserve((mappings_.size() + 1) * kBlocksPerMapping);

  void* start = mmap(nullptr, kMappingSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (start == MAP_FAILED) RaiseFailure(kErrOutOfMemory);
  std::unique_ptr<uint8_t, Unmap> mapping(static_cast<uint8_t*>(start));
  mappings_.push_back(std::move(mapping));

  size_t room = kMappingSize;
  std::align(kHugePageSize, kBlocksPerMapping * kPageSize, start, room);
  madvise(start, kBlocksPerMapping * kPageSize, MADV_HUGEPAGE);
  for (size_t i = kBlocksPerMapping; i-- > 0;) free_.push_back(static_cast<uint8_t*>(start) + i * kPageSize);
}
