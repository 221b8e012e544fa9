#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

// No tile is larger than this.
inline constexpr size_t kPageSize = 64 * 1024;

// Hands out blocks of one page, cut from large mappings: the system fills those far more quickly, and what
// is given back really leaves the process. Not for several threads at once.
class TPageMemory {
public:
  uint8_t* Take();
  // The block stays ready for the next Take.
  void Give(uint8_t* block) noexcept;
  // Returns the memory of ready blocks to the system, so that at most `keep` still have theirs.
  void Trim(size_t keep) noexcept;
  // Gives blocks that were just taken their memory, on all cores. This one is for any thread.
  static void Populate(std::span<uint8_t* const> blocks) noexcept;

private:
  struct Unmap {
    void operator()(uint8_t* mapping) const;
  };

  void AddMapping();

  std::vector<std::unique_ptr<uint8_t, Unmap>> mappings_;
  // Free blocks. The last `readyCount_` still have their memory.
  std::vector<uint8_t*> free_;
  size_t readyCount_ = 0;
};
