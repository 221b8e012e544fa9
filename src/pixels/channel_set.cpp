/*
 * Handles the channels of an image as one set of slots that may be empty. Most methods turn the
 * presence mask into a list of slots and work through that, so empty slots are never dereferenced.
 * Methods on two sets use the intersection of both masks.
 */
#include "pixels/channel_set.h"

#include <algorithm>

#include "core/failure.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"

namespace {

// Slots 0 to 24 pass. Slot 25, the transparency, has a fixed place and must not be shifted.
void CheckMovableSlot(int slot) {
  if (slot < 0 || slot >= kTransparencySlot) FailProgramError();
}

}  // namespace

ChannelSet ChannelSet::Allocate(ChannelMask mask, const LongRect& bounds, int depth) {
  ChannelSet set;
  for (int slot : SlotsInMask(mask)) set[slot] = NewPixelBuffer(bounds, depth);
  return set;
}

ChannelSet ChannelSet::AllocateLike(ChannelMask mask, const LongRect& bounds, const ChannelSet& model) {
  // The first present channel alone sets the tile grid for all the new buffers, so an empty model
  // is a caller's error.
  const TPixelBuffer* first = model.FirstPresent();
  if (!first) FailProgramError();

  ChannelSet set;
  for (int slot : SlotsInMask(mask))
    set[slot] = NewChannelBufferLike(first->AlignRectToTiles(bounds), *first);
  return set;
}

ChannelSet ChannelSet::Clone() const {
  ChannelSet clone;
  for (int slot : SlotsInMask(PresenceMask())) clone[slot] = slots_[slot]->Clone();
  return clone;
}

ChannelSet ChannelSet::CloneRect(const LongRect& rect) const {
  ChannelSet clone;
  for (int slot : SlotsInMask(PresenceMask())) clone[slot] = slots_[slot]->CloneRect(rect);
  return clone;
}

ChannelSet ChannelSet::MovedBy(LongPoint offset) const {
  ChannelSet moved;
  for (int slot : SlotsInMask(PresenceMask())) moved[slot] = NewMovedPixelBuffer(*slots_[slot], offset);
  return moved;
}

ChannelMask ChannelSet::PresenceMask() const {
  ChannelMask mask = 0;
  for (int slot = 0; slot < kChannelSlots; ++slot) {
    if (slots_[slot]) mask |= ChannelMaskBit(slot);
  }
  return mask;
}

TPixelBuffer* ChannelSet::FirstPresent() const {
  // An empty set gives kChannelSlots, one past the array, so the index is tested before use.
  const int slot = FirstPresentIndex();
  return slot < kChannelSlots ? slots_[slot].Get() : nullptr;
}

std::vector<const TPixelBuffer*> ChannelSet::PresentBuffers() const {
  std::vector<const TPixelBuffer*> buffers;
  for (int slot : SlotsInMask(PresenceMask())) buffers.push_back(slots_[slot].Get());
  return buffers;
}

LongRect ChannelSet::Bounds() const {
  const TPixelBuffer* first = FirstPresent();
  return first ? first->Bounds() : LongRect{};
}

int ChannelSet::Depth() const {
  const TPixelBuffer* first = FirstPresent();
  return first ? first->Depth() : 8;
}

void ChannelSet::KeepMasked(ChannelMask mask) {
  // The inverted mask also has bits beyond the last slot; SlotsInMask cuts them off.
  for (int slot : SlotsInMask(~mask)) slots_[slot].Clear();
}

void ChannelSet::InsertAt(int slot, PixelBufferRef channel) {
  CheckMovableSlot(slot);
  // For slot 3, the buffers of 3 to 23 move to 4 to 24, and what was in 24 drops out. Slot 25 lies
  // outside the range.
  std::shift_right(slots_.begin() + slot, slots_.begin() + kTransparencySlot, 1);
  slots_[slot] = std::move(channel);
}

void ChannelSet::RemoveAt(int slot) {
  CheckMovableSlot(slot);
  std::shift_left(slots_.begin() + slot, slots_.begin() + kTransparencySlot, 1);
  // The shift leaves the last place without a value of its own. When slot 24 itself is removed,
  // the shift does nothing and this line does all the work.
  slots_[kTransparencySlot - 1].Clear();
}

// `to` counts after the removal: moving slot 1 to 3 turns A B C D into A C D B. It is checked
// first, so that a bad target fails before anything has moved.
void ChannelSet::MoveSlot(int from, int to) {
  CheckMovableSlot(to);
  PixelBufferRef channel = (*this)[from];
  RemoveAt(from);
  InsertAt(to, std::move(channel));
}

void ChannelSet::CopyFrom(const ChannelSet& source, const LongRect& rect) {
  const std::vector<int> slots = SlotsInCommonWith(source);
  for (int i = 0; i < std::ssize(slots); ++i) {
    // Channels that were copied before an abort are not put back here.
    CheckForAbort();
    const auto step = BeginProgressStep(i, std::ssize(slots));
    slots_[slots[i]]->CopyDefinedTilesFrom(*source[slots[i]], rect);
  }
}

void ChannelSet::FillUndefinedFrom(const ChannelSet& source, const LongRect& rect) {
  for (int slot : SlotsInCommonWith(source)) source[slot]->FillUndefinedTilesOf(*slots_[slot], rect);
}

bool ChannelSet::HasSamePixels(const ChannelSet& other, const LongRect& rect) const {
  // Sets without a common slot count as the same, and channels that only one set has are ignored.
  return std::ranges::all_of(SlotsInCommonWith(other),
                             [&](int slot) { return slots_[slot]->HasSamePixels(*other[slot], rect); });
}

void ChannelSet::ExchangePixels(ChannelSet& other, const LongRect& rect) {
  // The exchange runs on clones, so a failure in it leaves both sets as they were. The last loop
  // only takes over finished tiles.
  ChannelSet mine = Clone();
  ChannelSet theirs = other.Clone();
  const std::vector<int> slots = SlotsInCommonWith(other);
  for (int slot : slots) mine[slot]->ExchangePixels(*theirs[slot], rect);
  for (int slot : slots) {
    slots_[slot]->TakeTilesOf(*mine[slot], rect);
    other[slot]->TakeTilesOf(*theirs[slot], rect);
  }
}

std::vector<int> ChannelSet::SlotsInCommonWith(const ChannelSet& other) const {
  return SlotsInMask(PresenceMask() & other.PresenceMask());
}
