/*
 * Shares one budget between tile pages in memory and charged blocks, and moves pages to scratch
 * space when it runs out. TakeBlock makes room before it adds a page to the residents, while
 * Charge counts its bytes first and then makes room. The manager's mutex guards residents, charges
 * and free blocks, but is let go while a page is being saved. A page's own mutex comes before it
 * in the lock order, so PageOutOne, which goes the other way, only tries that one.
 */
#include "pixels/store/virtual_memory.h"

#include <algorithm>
#include <ranges>

#include "core/failure.h"
#include "core/scope_guard.h"
#include "foundation/files/volumes.h"
#include "foundation/settings/memory_budget.h"
#include "foundation/settings/settings.h"
#include "pixels/store/tile_page.h"

namespace {

constexpr int64_t kPage = kPageSize;
constexpr int64_t kLeastForTiles = 16 * kPage;
// Fresh memory costs the system more than most work on it, so about one photo's worth is kept at hand.
constexpr int64_t kMostReadyBytes = 128 << 20;

std::mutex currentMutex;
std::shared_ptr<TVirtualMemory> current;

}  // namespace

VirtualMemorySettings ConfiguredVirtualMemory(const std::filesystem::path& firstVolume,
                                              const std::filesystem::path& secondVolume) {
  const auto folderOn = [](const std::filesystem::path& volume) {
    return volume.empty() ? std::nullopt : GetScratchFolderOn(volume);
  };
  VirtualMemorySettings settings{ComputeMemoryBudget(), {folderOn(firstVolume).value_or(GetScratchFolder())}};
  if (const auto second = folderOn(secondVolume); second && secondVolume != firstVolume) {
    settings.scratchFolders.push_back(*second);
  }
  if (GetAppSettingInt("DisableVMCompression", 0) != 0) settings.compression = Compression::kOff;
  return settings;
}

void InitVirtualMemory(const VirtualMemorySettings& settings) {
  const std::lock_guard lock(currentMutex);
  current = std::make_shared<TVirtualMemory>(settings);
}

std::shared_ptr<TVirtualMemory> TVirtualMemory::Current() {
  const std::lock_guard lock(currentMutex);
  if (!current) current = std::make_shared<TVirtualMemory>(ConfiguredVirtualMemory());
  return current;
}

TVirtualMemory::TVirtualMemory(const VirtualMemorySettings& settings)
    : budget_(settings.budget), scratch_(settings.scratchFolders, settings.compression) {
  if (budget_ < kLeastForTiles) RaiseFailure(kErrOutOfMemory);
}

VMUsage TVirtualMemory::GetVMUsage() const {
  const std::lock_guard lock(mutex_);
  return {.used = pageCount_ * kPage + charged_,
          .total = budget_,
          .inMemory = HeldBytes(),
          .inScratchFiles = scratch_.PageCount() * kPage};
}

int64_t TVirtualMemory::GetFreeVMMemory() const {
  const std::lock_guard lock(mutex_);
  // The same bound that Charge tests. Tiles in memory do not lower it, since they can be paged
  // out.
  return budget_ - kLeastForTiles - charged_;
}

void TVirtualMemory::ExpectTiles(int64_t bytes) {
  std::vector<uint8_t*> blocks;
  std::unique_lock lock(mutex_);
  const int64_t count = std::clamp<int64_t>(budget_ - HeldBytes(), 0, bytes) / kPage;
  // Reserved ahead, so that no push_back can fail and lose a block that was just taken.
  blocks.reserve(count);
  // Runs before `lock` is destroyed, hence under the mutex. The free blocks form a stack, so
  // giving back in reverse makes the first block taken here the next one handed out.
  const ScopeExit giveBack([&] {
    for (uint8_t* block : std::views::reverse(blocks)) memory_.Give(block);
  });
  while (std::ssize(blocks) < count) blocks.push_back(memory_.Take());
  // Others may go on meanwhile; these blocks are off the free list, so nobody can take or trim
  // them.
  lock.unlock();
  TPageMemory::Populate(blocks);
  lock.lock();
}

void TVirtualMemory::Charge(int64_t bytes) {
  std::unique_lock lock(mutex_);
  // With a budget of 100 MB and 60 MB charged, 39 MB more still pass, as 1 MB stays for tiles.
  if (bytes < 0 || bytes > budget_ - kLeastForTiles - charged_) RaiseFailure(kErrOutOfMemory);
  // Counted before making room, which is why the next call asks for 0 bytes more.
  charged_ += bytes;
  MakeRoomAsFarAsPossible(lock, 0);
  TrimReadyBlocks();
}

void TVirtualMemory::Withdraw(int64_t bytes) noexcept {
  const std::lock_guard lock(mutex_);
  charged_ -= bytes;
}

uint8_t* TVirtualMemory::TakeBlock(TTilePage& page, TileAccess access) {
  // The list node is allocated before anything changes; splicing it in cannot fail and keeps
  // `entry_` valid.
  Residents entry{&page};
  std::unique_lock lock(mutex_);
  if (access == TileAccess::kRead) {
    MakeRoomAsFarAsPossible(lock, kPage);
  } else {
    MakeRoom(lock, kPage);
  }
  uint8_t* block = memory_.Take();
  page.entry_ = entry.begin();
  residents_.splice(residents_.end(), entry);
  return block;
}

void TVirtualMemory::GiveBlock(TTilePage& page) noexcept {
  const std::lock_guard lock(mutex_);
  ReleaseBlock(page);
  TrimReadyBlocks();
}

void TVirtualMemory::MakeRoom(std::unique_lock<std::mutex>& lock, int64_t bytes, Leaving leaving) {
  // PageOutOne lets go of the mutex, so the sum is taken anew each time. When no page can leave,
  // the loop ends over budget.
  while (HeldBytes() + bytes > budget_ && PageOutOne(lock, leaving)) {
  }
}

void TVirtualMemory::MakeRoomAsFarAsPossible(std::unique_lock<std::mutex>& lock, int64_t bytes) {
  // Pages that are already saved leave without a disk write, so the second pass cannot meet the
  // same failure.
  if (Protect([&] { MakeRoom(lock, bytes); })) MakeRoom(lock, bytes, Leaving::kSavedPages);
}

// The clock algorithm: a page that was used since its last turn gets another round.
bool TVirtualMemory::PageOutOne(std::unique_lock<std::mutex>& lock, Leaving leaving) {
  // Two rounds, because the first may only clear marks: with three pages, all just used, the
  // fourth turn can evict the first page.
  for (size_t turns = 2 * residents_.size(); turns > 0; --turns) {
    TTilePage& page = *residents_.front();
    residents_.splice(residents_.end(), residents_, residents_.begin());

    // Never wait for a page here: its holder may be waiting for us.
    const std::unique_lock pageLock(page.mutex_, std::try_to_lock);
    // The mark is tested last, so a locked or pinned page keeps it.
    if (!pageLock || page.pinCount_ > 0 || std::exchange(page.wasUsed_, false)) continue;
    if (leaving == Leaving::kSavedPages && !page.IsSaved()) continue;

    {
      lock.unlock();
      // Also when saving fails: callers expect the mutex held, and the page then keeps its block.
      // `pageLock` stays held meanwhile, so the page can be neither pinned nor destroyed.
      const ScopeExit lockAgain([&] { lock.lock(); });
      page.SaveContents();
    }
    ReleaseBlock(page);
    return true;
  }
  return false;
}

// Needs both mutexes. The null block tells the next Pin to fetch a new one, and `entry_` is
// invalid until then.
void TVirtualMemory::ReleaseBlock(TTilePage& page) noexcept {
  residents_.erase(page.entry_);
  memory_.Give(std::exchange(page.block_, nullptr));
}

void TVirtualMemory::TrimReadyBlocks() noexcept {
  // With 64 MB of the budget left, 1024 blocks may stay ready; with 500 MB left, the cap makes it
  // 2048.
  memory_.Trim(std::clamp<int64_t>(budget_ - HeldBytes(), 0, kMostReadyBytes) / kPage);
}

TMemoryCharge::TMemoryCharge(int64_t bytes) : memory_(TVirtualMemory::Current()), bytes_(bytes) {
  // If this fails, the destructor does not run, so nothing is withdrawn that was never charged.
  memory_->Charge(bytes);
}

TMemoryCharge& TMemoryCharge::operator=(TMemoryCharge&& other) noexcept {
  std::swap(memory_, other.memory_);
  std::swap(bytes_, other.bytes_);
  return *this;
}

TMemoryCharge::~TMemoryCharge() {
  // A moved-from charge has no memory_ and withdraws nothing.
  if (memory_) memory_->Withdraw(bytes_);
}
