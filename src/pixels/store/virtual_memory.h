#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <list>
#include <memory>
#include <mutex>
#include <vector>

#include "pixels/store/page_memory.h"
#include "pixels/store/scratch_space.h"

class TTilePage;
enum class TileAccess;

struct VirtualMemorySettings {
  // What tiles and other large blocks may take of the machine's memory.
  int64_t budget = 0;
  // One or two.
  std::vector<std::filesystem::path> scratchFolders;
  Compression compression = Compression::kWhereItPays;
};

// From the user's settings and the machine. The volumes are mount points, or empty for "no choice": the
// first then is the usual folder for scratch files, and there is no second.
VirtualMemorySettings ConfiguredVirtualMemory(const std::filesystem::path& firstVolume = {},
                                              const std::filesystem::path& secondVolume = {});

// Buffers made from now on live under these settings; older ones keep theirs. Until the first call the
// configured ones hold.
void InitVirtualMemory(const VirtualMemorySettings& settings);

struct VMUsage {
  int64_t used = 0;  // all stored tiles, wherever they are, and the charges
  int64_t total = 0;
  int64_t inMemory = 0;
  int64_t inScratchFiles = 0;
};

// The one place that decides how much memory image data may hold. When the budget is used up, the tiles
// that were not used for longest move to the scratch files. Any thread may call it.
class TVirtualMemory {
public:
  static std::shared_ptr<TVirtualMemory> Current();

  // Fails with kErrOutOfMemory when the budget is too small to work with.
  explicit TVirtualMemory(const VirtualMemorySettings& settings);

  VMUsage GetVMUsage() const;
  // What could still be charged.
  int64_t GetFreeVMMemory() const;
  // A hint that so many bytes of tiles are about to be written, one after the other: has the system supply
  // their memory on all cores, as far as the budget has room.
  void ExpectTiles(int64_t bytes);

private:
  friend class TTilePage;
  friend class TMemoryCharge;
  using Residents = std::list<TTilePage*>;
  enum class Leaving { kAnyPage, kSavedPages };

  void Charge(int64_t bytes);
  void Withdraw(int64_t bytes) noexcept;

  // For a page whose own mutex the caller holds.
  uint8_t* TakeBlock(TTilePage& page, TileAccess access);
  void GiveBlock(TTilePage& page) noexcept;

  // Locked tiles never leave, so many locks at once can overstep the budget for as long as they live.
  void MakeRoom(std::unique_lock<std::mutex>& lock, int64_t bytes, Leaving leaving = Leaving::kAnyPage);
  // Oversteps the budget rather than fail with the disk: a photo must still be shown and saved when that is
  // full, and both need only read tiles and blocks that are soon given back.
  void MakeRoomAsFarAsPossible(std::unique_lock<std::mutex>& lock, int64_t bytes);
  bool PageOutOne(std::unique_lock<std::mutex>& lock, Leaving leaving);
  void ReleaseBlock(TTilePage& page) noexcept;
  void TrimReadyBlocks() noexcept;
  int64_t HeldBytes() const { return std::ssize(residents_) * static_cast<int64_t>(kPageSize) + charged_; }

  const int64_t budget_;
  TScratchSpace scratch_;
  std::atomic<int64_t> pageCount_ = 0;

  mutable std::mutex mutex_;
  TPageMemory memory_;
  Residents residents_;  // the next to leave first
  int64_t charged_ = 0;
};

// Counts a large block against the budget for as long as it lives; tiles make room for it. Fails with
// kErrOutOfMemory when too little would be left for them.
class TMemoryCharge {
public:
  explicit TMemoryCharge(int64_t bytes);
  TMemoryCharge(TMemoryCharge&&) noexcept = default;
  TMemoryCharge& operator=(TMemoryCharge&& other) noexcept;
  ~TMemoryCharge();

private:
  std::shared_ptr<TVirtualMemory> memory_;
  int64_t bytes_;
};
