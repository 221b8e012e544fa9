/*
 * Holds tiles in slots, each under its own mutex, and lets tiles share a page until one is
 * written. Set marks the page as shared for good. PinForWriting writes an unshared page in place,
 * but puts a private copy in the slot of a shared one.
 */
#include "pixels/store/tile_array.h"

#include <algorithm>

#include "pixels/store/virtual_memory.h"

namespace {

std::atomic<uint64_t> lastTileStamp = 0;

}  // namespace

TPagePin& TPagePin::operator=(TPagePin&& other) noexcept {
  std::swap(page_, other.page_);
  std::swap(bytes_, other.bytes_);
  return *this;
}

TPagePin::~TPagePin() {
  if (page_) page_->Unpin();
}

TTileArray::TTileArray(int count) : memory_(TVirtualMemory::Current()), slots_(count) {
  // Each array counts in a range of its own, so that a count also tells whose pixels it stands for.
  static std::atomic<uint64_t> arrays = 0;
  // The third array starts at 2 << 32, which leaves each 2^32 changes before the ranges would
  // meet.
  changeCount_ = arrays++ << 32;
}

TileContents TTileArray::Get(int index) const {
  const Slot& slot = slots_.at(index);
  const std::lock_guard lock(slot.mutex);
  return slot.contents;
}

void TTileArray::Set(int index, TileContents contents) {
  Slot& slot = slots_.at(index);
  ++changeCount_;
  if (contents.page) contents.page->wasShared = true;
  const std::lock_guard lock(slot.mutex);
  slot.contents = std::move(contents);
}

TPagePin TTileArray::PinForWriting(int index, TileShape shape, TileAccess access) {
  Slot& slot = slots_.at(index);
  ++changeCount_;
  const std::lock_guard lock(slot.mutex);
  const std::shared_ptr<TTilePage>& old = slot.contents.page;
  if (old && !old->wasShared) {
    slot.contents.stamp = ++lastTileStamp;
    return {old, access};
  }

  auto own = std::make_shared<TTilePage>(memory_, shape, slot.contents.value.value_or(0));
  // The copy below overwrites the whole page, so its fill value need not be restored first.
  TPagePin pin(own, old ? TileAccess::kReplace : access);
  if (old && access != TileAccess::kReplace) {
    std::copy_n(TPagePin(old, TileAccess::kRead).Bytes(), shape.Bytes(), pin.Bytes());
  }
  // Only now does the slot change: if pinning either page fails, the tile keeps its old contents.
  slot.contents = {.page = std::move(own), .stamp = ++lastTileStamp};
  return pin;
}
