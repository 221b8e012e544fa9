#pragma once

#include <array>
#include <vector>

#include "pixels/channel_mask.h"
#include "pixels/pixel_buffer.h"

// The channels of an image or a layer, passed around as one value. A slot holds a buffer or nothing.
// Copying the set shares the buffers; Clone makes new ones.
class ChannelSet {
public:
  // A new buffer with undefined tiles in every slot of the mask.
  static ChannelSet Allocate(ChannelMask mask, const LongRect& bounds, int depth = 8);
  // The same, with tiles that lie exactly on the model's; `bounds` grows to whole tiles for that.
  static ChannelSet AllocateLike(ChannelMask mask, const LongRect& bounds, const ChannelSet& model);
  ChannelSet Clone() const;
  ChannelSet CloneRect(const LongRect& rect) const;
  // The same pixels, which lie elsewhere.
  ChannelSet MovedBy(LongPoint offset) const;

  PixelBufferRef& operator[](int slot) { return slots_.at(slot); }
  const PixelBufferRef& operator[](int slot) const { return slots_.at(slot); }

  ChannelMask PresenceMask() const;
  int CountPresent() const { return CountMaskBits(PresenceMask()); }
  int FirstPresentIndex() const { return FirstChannelInMask(PresenceMask()); }
  // Null when the set is empty.
  TPixelBuffer* FirstPresent() const;
  // For a TTileIterator over all of them.
  std::vector<const TPixelBuffer*> PresentBuffers() const;
  // Of the first present channel; an empty set has empty bounds and depth 8.
  LongRect Bounds() const;
  int Depth() const;

  void Clear() { slots_ = {}; }
  void KeepMasked(ChannelMask mask);
  // The channels after the slot move along, all but the transparency.
  void InsertAt(int slot, PixelBufferRef channel);
  void RemoveAt(int slot);
  void MoveSlot(int from, int to);

  // These work on the slots that are present in both sets. CopyFrom takes the defined tiles, and shows
  // progress.
  void CopyFrom(const ChannelSet& source, const LongRect& rect);
  void FillUndefinedFrom(const ChannelSet& source, const LongRect& rect);
  bool HasSamePixels(const ChannelSet& other, const LongRect& rect) const;
  // All or nothing.
  void ExchangePixels(ChannelSet& other, const LongRect& rect);

  friend bool operator==(const ChannelSet&, const ChannelSet&) = default;

private:
  std::vector<int> SlotsInCommonWith(const ChannelSet& other) const;

  std::array<PixelBufferRef, kChannelSlots> slots_;
};
