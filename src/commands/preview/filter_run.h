#pragma once

#include <vector>

#include "commands/preview/filter_target.h"
#include "core/region.h"

class MemoryGate;

// The allocator keeps what each core has freed, which after a filter is a lot. This gives it back.
void ReturnFreedMemory();

// Runs an effect over a target, piece by piece and on all cores, into channels of its own.
class FilterRun {
public:
  // `pieceSide` is for tests; without it the side follows from how far the effect reaches.
  FilterRun(FilterTarget target, Effect effect, int32_t pieceSide = 0);

  // The channels that change. Outside Done() they hold the old pixels.
  const ChannelSet& Result() const { return result_; }
  const Region& Done() const { return done_; }
  const LongRect& Area() const { return target_.area; }
  ListItem Note() const { return effect_.note; }

  // Makes at most `mostPieces` of those that the rectangle touches and that are not done. Answers what is
  // new. After a failure it can be called again.
  Region Make(const LongRect& rect, Progress progress, size_t mostPieces = SIZE_MAX);
  void Finish() { Make(Area(), Progress::kShown); }

private:
  void MakePiece(const LongRect& piece, MemoryGate& gate) const;
  void MakeGroup(const FilterTarget::Group& group, bool isOnLayer, const LongRect& piece,
                 ConstPlane mask) const;
  Block LoadSource(const FilterTarget::Group& group, bool isOnLayer, const LongRect& piece) const;
  Block LoadSpread(const FilterTarget::Group& group, const LongRect& area) const;

  FilterTarget target_;
  Effect effect_;
  int32_t pieceSide_;
  ChannelSet result_;
  Region done_;
};
