#pragma once

#include <atomic>
#include <list>
#include <memory>
#include <mutex>
#include <optional>

#include "pixels/store/scratch_space.h"

class TVirtualMemory;

// How a tile's pixels lie in its page.
struct TileShape {
  int rows = 0;
  int usedBytes = 0;  // of each row
  int rowStep = 0;    // a multiple of four

  size_t Bytes() const { return static_cast<size_t>(rows) * rowStep; }
  friend bool operator==(const TileShape&, const TileShape&) = default;
};

enum class TileAccess {
  kRead,
  kChange,
  // The caller writes every pixel, so the old ones need not be fetched.
  kReplace,
};

// The stored pixels of one tile: in memory, in a scratch file, or in both. Any thread may call it.
class TTilePage {
public:
  // Every byte starts as `value`.
  TTilePage(std::shared_ptr<TVirtualMemory> memory, TileShape shape, uint8_t value);
  ~TTilePage();

  // Brings the pixels into memory and keeps them there until Unpin. A failure changes nothing.
  uint8_t* Pin(TileAccess access);
  void Unpin() noexcept;

  // Once a second tile has held this page, it never changes again: even when only one is left, a read lock
  // that was taken through the other may still look at it.
  std::atomic<bool> wasShared = false;

private:
  friend class TVirtualMemory;

  bool IsSaved() const { return savedValue_ || savedPlace_; }
  void RestoreContents();
  // Afterwards the block can be taken away.
  void SaveContents();
  void ForgetSavedContents() noexcept;

  const std::shared_ptr<TVirtualMemory> memory_;
  const TileShape shape_;

  std::mutex mutex_;
  uint8_t* block_ = nullptr;
  std::list<TTilePage*>::iterator entry_;  // among the pages in memory, while there is a block
  int pinCount_ = 0;
  bool wasUsed_ = false;
  // At most one of these; with neither, the block is the only copy.
  std::optional<uint8_t> savedValue_;
  std::optional<TScratchSpace::Place> savedPlace_;
};
