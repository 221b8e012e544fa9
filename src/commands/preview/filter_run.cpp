/*
 * Cuts the wanted part of a target into square pieces, runs the effect on them in parallel and
 * stores the outcome in clones of the channels. Make picks the pieces, MakePiece halves those that
 * read too much and waits for memory, and MakeGroup loads, runs, mixes with the old pixels and
 * stores. Sources are read from target_ and never from result_, so the order of the pieces doesn't
 * matter and a piece can be made again. The pieces don't overlap, so each thread writes pixels of
 * its own.
 */
#include "commands/preview/filter_run.h"

#include <malloc.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "commands/preview/memory_gate.h"
#include "commands/preview/rows/mix_rows.h"
#include "foundation/coordinates.h"
#include "pixels/neighbourhood/blur.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/convert_rows.h"
#include "pixels/rows/coverage_rows.h"
#include "pixels/store/virtual_memory.h"

namespace {

constexpr int32_t kLeastPieceSide = 256;
constexpr int32_t kMostPieceSide = 1024;
// A piece that needs more is halved, as long as that helps.
constexpr int64_t kMostSourcePixels = 3'000'000;
// For each of them: the source, the result and the blocks in between.
constexpr int64_t kBytesPerSourcePixel = 16;
constexpr int kCoverage = Block::kColors;

// Widened before the multiplication: 50,000 by 50,000 pixels are more than 32 bits can count.
int64_t PixelsIn(const LongRect& rect) {
  return int64_t{rect.Height()} * rect.Width();
}

// Four reaches wide, so that margins are the lesser part of the work.
int32_t PieceSideFor(const Effect& effect, const LongRect& area) {
  const LongRect probe = LongRect::At(area.TopLeft(), {kLeastPieceSide, kLeastPieceSide}).Intersect(area);
  // The margins of both sides together, so two reaches. With a reach of 150 they are 300, twice
  // that is 600, and the side becomes 512.
  const LongPoint margins = effect.sourceFor(probe).Size() - probe.Size();
  const int32_t wanted = std::clamp(2 * std::max(margins.v, margins.h), kLeastPieceSide, kMostPieceSide);
  return wanted / kLeastPieceSide * kLeastPieceSide;
}

// Cuts across the longer side; a square is cut into left and right. A single pixel gives an empty
// first half, which the caller has to check for.
std::pair<LongRect, LongRect> HalvesOf(const LongRect& rect) {
  std::pair halves = {rect, rect};
  if (rect.Height() > rect.Width()) {
    halves.first.bottom = halves.second.top = rect.top + rect.Height() / 2;
  } else {
    halves.first.right = halves.second.left = rect.left + rect.Width() / 2;
  }
  return halves;
}

void MultiplyByCoverage(const Block& colors, ConstPlane coverage, const Block& to) {
  for (int plane = 0; plane < Block::kColors; ++plane) {
    rows::ApplyMatte(rows::Matte::kBlack, colors[plane], coverage, to[plane], to.Size());
  }
}

// Works in place, and needs the coverage as the fourth plane.
void DivideByCoverage(const Block& block) {
  for (int plane = 0; plane < Block::kColors; ++plane) {
    rows::RemoveMatte(rows::Matte::kBlack, block[plane], block[kCoverage], block[plane], block.Size());
  }
}

// Each piece needs the same few megabytes as the one before it. Left to itself the allocator returns them in
// between, and the system clears them anew: that took half of the time of some filters.
void KeepFreedMemory() {
#if defined(__GLIBC__)
  // Requests below 32 MB now come from the heap and not from mmap, whose memory goes back to the
  // system with each free. The second setting lets 16 MB stay free at the heap's end.
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TRIM_THRESHOLD, 16 << 20);
#endif
}

}  // namespace

void ReturnFreedMemory() {
#if defined(__GLIBC__)
  malloc_trim(0);
#endif
}

// The side is worked out from effect_ and target_, so both must stay declared before pieceSide_.
FilterRun::FilterRun(FilterTarget target, Effect effect, int32_t pieceSide)
    : target_(std::move(target)),
      effect_(std::move(effect)),
      pieceSide_(pieceSide ? pieceSide : PieceSideFor(effect_, target_.area)),
      result_(target_.channels.Clone()) {
  if (target_.changesTransparency) result_[kTransparencySlot] = target_.transparency->Clone();
}

Region FilterRun::Make(const LongRect& rect, Progress progress, size_t mostPieces) {
  const LongRect wanted = IntersectLongRects(rect, Area());
  std::vector<LongRect> pieces;
  // The grid starts at 0 and not at the rectangle, so a piece is the same whichever rectangle asks
  // for it. With a side of 256, a rectangle that begins at 300 gets the piece from 256 on. This is
  // why a piece that overlaps done_ is wholly done.
  for (int32_t top = AlignDown(wanted.top, 0, pieceSide_); top < wanted.bottom; top += pieceSide_) {
    for (int32_t left = AlignDown(wanted.left, 0, pieceSide_); left < wanted.right; left += pieceSide_) {
      const LongRect piece = LongRect::At({top, left}, {pieceSide_, pieceSide_}).Intersect(Area());
      if (pieces.size() < mostPieces && !done_.Overlaps(piece)) pieces.push_back(piece);
    }
  }
  KeepFreedMemory();
  MemoryGate gate(TVirtualMemory::Current()->GetFreeVMMemory());
  ForEachPieceInParallel(pieces, progress, [&](const LongRect& piece) { MakePiece(piece, gate); });
  const Region made(pieces);
  // Reached only if no piece failed. Otherwise none of this call's pieces count as done, and the
  // next call makes them again.
  done_ |= made;
  return made;
}

void FilterRun::MakePiece(const LongRect& piece, MemoryGate& gate) const {
  const std::optional<uint8_t> evenMask = target_.mask ? target_.mask->GetFillValue(piece) : uint8_t{255};
  // Nothing is selected here, and the result already holds the old pixels. The piece still counts
  // as done.
  if (evenMask == 0) return;

  const int64_t needed = PixelsIn(effect_.sourceFor(piece));
  if (needed > kMostSourcePixels) {
    const auto [first, second] = HalvesOf(piece);
    // Halving pays only if a half reads less than 4/5 of the whole. With a reach of 400, a piece
    // of 1024 reads 1824 x 1824 = 3.3 million pixels and its half 2.4 million, so it is cut. With
    // a reach of 1000 it is 9.1 against 7.6 million: mostly margins, which both halves would read,
    // so it stays whole.
    if (!first.IsEmpty() && PixelsIn(effect_.sourceFor(first)) < needed * 4 / 5) {
      MakePiece(first, gate);
      return MakePiece(second, gate);
    }
  }

  // Taken only after the halving, because a thread that holds one pass and waits for another could
  // wait for itself. The larger count is used, as an effect may read less than it writes.
  const MemoryGate::Pass pass(gate, std::max(needed, PixelsIn(piece)) * kBytesPerSourcePixel);
  TFlatPixelBuffer mask(piece);
  if (evenMask != 255) mask.LoadFrom(*target_.mask, OutsideMode::Fill(0));
  for (size_t group = 0; group < target_.groups.size(); ++group) {
    MakeGroup(target_.groups[group], target_.transparency && group < target_.groupsOnLayer, piece,
              evenMask == 255 ? ConstPlane() : mask.Pixels());
  }
}

void FilterRun::MakeGroup(const FilterTarget::Group& group, bool isOnLayer, const LongRect& piece,
                          ConstPlane mask) const {
  const Block from = LoadSource(group, isOnLayer, piece);
  // As many planes as the source. If there is a fourth, the colours on both sides of the effect
  // are multiplied by it.
  Block to(piece, from.CountPlanes());
  effect_.run(from, to);

  const bool hasCoverage = to.CountPlanes() > Block::kColors;
  const bool storesCoverage = hasCoverage && target_.changesTransparency;
  if (hasCoverage || mask.data) {
    Block old(piece, to.CountPlanes());
    target_.Load(group, old);
    if (storesCoverage && mask.data) {
      // Mixed as they are seen, so that the colours of clear pixels don't show.
      Block seen(piece, to.CountPlanes());
      LoadPlaneFromPixelBuffer(*target_.transparency, piece, seen[kCoverage]);
      MultiplyByCoverage(old, seen[kCoverage], seen);
      for (int plane = 0; plane <= kCoverage; ++plane)
        rows::RestoreOutsideMask(seen[plane], to[plane], mask, to.Size());
    }
    // Not before the mixing above, which needs the multiplied colours.
    if (hasCoverage) DivideByCoverage(to);
    for (int plane = 0; plane < Block::kColors; ++plane) {
      // A pixel that ends up clear has no colour to divide out, so it keeps its old one.
      if (hasCoverage) rows::RestoreWhereEmpty(old[plane], to[plane], to[kCoverage], to.Size());
      // If the coverage is stored, the mask has already been mixed in, and only pixels wholly
      // outside it are put back, free of rounding. Otherwise the colours are mixed here.
      if (!mask.data) continue;
      (storesCoverage ? rows::RestoreWhereEmpty : rows::RestoreOutsideMask)(old[plane], to[plane], mask,
                                                                            to.Size());
    }
  }

  // Load gave the effect the same grey three times; its three planes become one again.
  if (group.size() == 1) rows::PlanesToGray({to[0], to[1], to[2]}, to[0], to.Size());
  for (int plane = 0; const int slot : group) StorePlaneInPixelBuffer(*result_[slot], piece, to[plane++]);
  if (storesCoverage) StorePlaneInPixelBuffer(*result_[kTransparencySlot], piece, to[kCoverage]);
}

// An effect that reads beyond the piece but leaves transparency alone gets spread colours. One
// that moves pixels gets multiplied colours and their coverage. All else gets the plain colours.
Block FilterRun::LoadSource(const FilterTarget::Group& group, bool isOnLayer, const LongRect& piece) const {
  const LongRect area = effect_.sourceFor(piece);
  if (isOnLayer && !target_.movesPixels && area != piece) return LoadSpread(group, area);

  Block block(area, Block::kColors + (isOnLayer && target_.movesPixels));
  target_.Load(group, block);
  if (block.CountPlanes() == Block::kColors) return block;
  LoadPlaneFromPixelBuffer(*target_.transparency, area, block[kCoverage], {OutsideMode::kRepeatEdge});
  MultiplyByCoverage(block, block[kCoverage], block);
  return block;
}

// Clear pixels take the colours of their neighbours, so that whatever lies under them leaves no fringe.
Block FilterRun::LoadSpread(const FilterTarget::Group& group, const LongRect& area) const {
  Block block(area);
  target_.Load(group, block);
  if (target_.transparency->GetFillValue(area) == 255) return block;

  // Follows the whole canvas and not the piece, so neighbouring pieces agree. 4000 x 3000 pixels
  // give 3464 / 250, about 13.9; below 500 x 500 it stays at 2.
  const double radius = std::max(std::sqrt(double(PixelsIn(target_.canvas))) / 250, 2.0);
  const Kernel blur = GaussianKernel({Fixed(radius * kFixedOne)});
  Block wide(SourceRectFor(area, blur), Block::kColors + 1);
  target_.Load(group, wide);
  LoadPlaneFromPixelBuffer(*target_.transparency, wide.Area(), wide[kCoverage], {OutsideMode::kRepeatEdge});
  MultiplyByCoverage(wide, wide[kCoverage], wide);
  Block spread(area, wide.CountPlanes());
  // Colours and coverage are blurred alike, so the division afterwards gives a mean of the
  // neighbours in which clear pixels have no weight.
  for (int plane = 0; plane <= kCoverage; ++plane) {
    RunNeighbourhoodFilter({wide[plane], wide.Area()}, spread[plane], area, blur);
  }
  DivideByCoverage(spread);
  for (int plane = 0; plane < Block::kColors; ++plane) {
    // The roles are turned round here: the block takes the spread colours where the unblurred
    // coverage is 0, and keeps its own elsewhere.
    rows::RestoreWhereEmpty(spread[plane], block[plane], wide.At(kCoverage, area.TopLeft()), area.Size());
  }
  return block;
}
