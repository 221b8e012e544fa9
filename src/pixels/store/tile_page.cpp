/*
 * Moves a tile's pixels between a memory block and a saved copy, which is either one byte value or
 * a place in scratch space. Pin gets a block, restores the pixels if they are needed, and drops
 * the copy before the caller writes. SaveContents makes a copy again, so that the block can go.
 * The page's mutex is held throughout Pin, also while it calls the memory manager.
 */
#include "pixels/store/tile_page.h"

#include <unistd.h>

#include <algorithm>

#include "core/scope_guard.h"
#include "foundation/progress/timed_section.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/store/virtual_memory.h"

namespace {

// The main thread does its share of all work, so its waiting stands for everybody's.
std::optional<TSwapTimeSection> CountAsSwapTime() {
  // On Linux the two ids are equal only in the main thread.
  if (gettid() != getpid()) return std::nullopt;
  return std::optional<TSwapTimeSection>(std::in_place);
}

// What lies between the rows is left over from other tiles and would spoil the runs.
void PadTileRows(Plane pixels, TileShape shape) {
  for (int row = 0; row < shape.rows; ++row) {
    uint8_t* end = pixels.Row(row) + shape.usedBytes;
    // With 100 used bytes and a step of 128, bytes 100 to 127 repeat byte 99.
    std::fill(end, pixels.Row(row + 1), end[-1]);
  }
}

}  // namespace

TTilePage::TTilePage(std::shared_ptr<TVirtualMemory> memory, TileShape shape, uint8_t value)
    : memory_(std::move(memory)), shape_(shape), savedValue_(value) {
  ++memory_->pageCount_;
}

TTilePage::~TTilePage() {
  // Another thread may be writing this page out.
  const std::lock_guard lock(mutex_);
  // If so, the block may already be gone once the lock is held.
  if (block_) memory_->GiveBlock(*this);
  ForgetSavedContents();
  --memory_->pageCount_;
}

uint8_t* TTilePage::Pin(TileAccess access) {
  const std::lock_guard lock(mutex_);
  if (!block_) {
    block_ = memory_->TakeBlock(*this, access);
    // If restoring fails, the page is again without a block and its saved copy is still there.
    ScopeExit giveBack([this] { memory_->GiveBlock(*this); });
    if (access != TileAccess::kReplace) RestoreContents();
    giveBack.Dismiss();
  }
  // After restoring, which needs the copy. A mere reader leaves it valid, so the page can later
  // leave memory without another write.
  if (access != TileAccess::kRead) ForgetSavedContents();
  ++pinCount_;
  wasUsed_ = true;
  return block_;
}

void TTilePage::Unpin() noexcept {
  const std::lock_guard lock(mutex_);
  --pinCount_;
}

void TTilePage::RestoreContents() {
  if (savedValue_) {
    std::fill_n(block_, shape_.Bytes(), *savedValue_);
    return;
  }
  const auto timing = CountAsSwapTime();
  memory_->scratch_.Read(*savedPlace_, {block_, shape_.Bytes()});
}

void TTilePage::SaveContents() {
  if (IsSaved()) return;
  const Plane pixels{block_, shape_.rowStep};
  savedValue_ = rows::UniformRowsValue(pixels, {shape_.rows, shape_.usedBytes});
  if (savedValue_) return;

  const auto timing = CountAsSwapTime();
  PadTileRows(pixels, shape_);
  // Set only when the write succeeds; otherwise the page still counts as unsaved and must keep its
  // block.
  savedPlace_ = memory_->scratch_.Write({block_, shape_.Bytes()});
}

void TTilePage::ForgetSavedContents() noexcept {
  if (savedPlace_) memory_->scratch_.Release(*savedPlace_);
  savedPlace_.reset();
  savedValue_.reset();
}
