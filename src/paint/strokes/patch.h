#pragma once

#include <map>

#include "pixels/channel_set.h"
#include "pixels/rows/scratch_plane.h"

// A small block of pixels in memory, for mixing them. Its colours are multiplied by its transparency, which
// it always has, so that what can't be seen adds nothing to a mixture.
class Patch {
public:
  // The samples start undefined.
  Patch(ChannelMask colors, LongPoint size);

  Plane operator[](int slot) const { return planes_.at(slot).Samples(); }
  ChannelMask Slots() const { return slots_; }

  // Beyond the channels their outermost pixels repeat. Without a transparency they are opaque.
  void Load(const ChannelSet& from, LongPoint corner);
  // `to` has all the slots.
  void Store(const ChannelSet& to, LongPoint corner) const;

private:
  bool IsOpaque() const;

  ChannelMask slots_;
  LongPoint size_;
  std::map<int, ScratchPlane> planes_;
};
