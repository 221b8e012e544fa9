#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "pixels/store/tile_page.h"

// What a tile holds: nothing yet, one value in every byte, or a page.
struct TileContents {
  std::optional<uint8_t> value = {};
  std::shared_ptr<TTilePage> page = {};
  uint64_t stamp = 0;  // of the page's last writing; no two in the program are the same

  bool IsDefined() const { return value || page; }
};

// Keeps a page in memory.
class TPagePin {
public:
  TPagePin() = default;
  TPagePin(std::shared_ptr<TTilePage> page, TileAccess access)
      : page_(std::move(page)), bytes_(page_->Pin(access)) {}
  TPagePin(TPagePin&&) noexcept = default;
  TPagePin& operator=(TPagePin&& other) noexcept;
  ~TPagePin();

  uint8_t* Bytes() const { return bytes_; }

private:
  std::shared_ptr<TTilePage> page_;
  uint8_t* bytes_ = nullptr;
};

// The tiles of one channel. Any thread may call it.
class TTileArray {
public:
  explicit TTileArray(int count);

  TileContents Get(int index) const;
  // A page is shared with the tile it came from until either is written.
  void Set(int index, TileContents contents);
  // Gives the tile a page of its own first, if need be. An undefined tile starts as zeros.
  TPagePin PinForWriting(int index, TileShape shape, TileAccess access);

  uint64_t ChangeCount() const { return changeCount_; }

private:
  struct Slot {
    mutable std::mutex mutex;
    TileContents contents;
  };

  std::shared_ptr<TVirtualMemory> memory_;
  std::vector<Slot> slots_;
  std::atomic<uint64_t> changeCount_ = 0;
};
