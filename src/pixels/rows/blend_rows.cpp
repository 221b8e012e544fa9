/*
 * Blends one plane of bytes onto another, sample by sample, and one-bit pixels likewise. BlendRows
 * picks a formula by mode, ApplyFormula cuts the rows into runs of neighbouring samples, and
 * ApplyToRun computes the new destination. Mask and opacity reach a formula as one coverage,
 * unless the opacity has been folded into a constant source first. The operands and their steps
 * decide which formula and which folding apply, and with that the last bit of the results. Tables
 * and bits have loops of their own.
 */
#include "pixels/rows/blend_rows.h"

#include <algorithm>
#include <array>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/sample_loop.h"
#include "pixels/rows/tone_tables.h"

namespace rows {
namespace {

// A formula gives the new destination from the source `s`, the destination `d` and the coverage `m`.
using Formula = uint8_t(uint8_t s, uint8_t d, uint8_t m);

// Wraps from 128 on, which HardLight, SoftLight and BlendHardLight rely on: 200 gives 144, that is
// 2 * 200 - 256.
constexpr uint8_t Twice(uint8_t value) {
  return static_cast<uint8_t>(2 * value);
}

// Multiplies by twice a dark `control`, screens by as much of a light one.
constexpr uint8_t Contrast(uint8_t control, uint8_t value) {
  // A light control inverts both inputs and the product. Control 192 and value 100 become 63 and
  // 155, Product(126, 155) is 77, and the answer is 178.
  const uint8_t flip = control < 128 ? 0 : 255;
  return Product(Twice(control ^ flip), value ^ flip) ^ flip;
}

constexpr uint8_t Normal(uint8_t s, uint8_t d, uint8_t m) {
  return Approach(d, s, m);
}

// Two roundings can differ from the single one of Normal: s = 2, d = 1, m = 100 gives 1 + 1 = 2
// here and 1 there. The sum stays within 255, since the two shares add up to 255.
constexpr uint8_t NormalRoundedTwice(uint8_t s, uint8_t d, uint8_t m) {
  return Product(m, s) + Product(Inverse(m), d);
}

constexpr uint8_t Darken(uint8_t s, uint8_t d, uint8_t m) {
  return Approach(d, std::min(s, d), m);
}

constexpr uint8_t Lighten(uint8_t s, uint8_t d, uint8_t m) {
  return Approach(d, std::max(s, d), m);
}

constexpr uint8_t Multiply(uint8_t s, uint8_t d, uint8_t m) {
  return Approach(d, Product(s, d), m);
}

constexpr uint8_t Screen(uint8_t s, uint8_t d, uint8_t m) {
  return Approach(d, Union(s, d), m);
}

constexpr uint8_t Overlay(uint8_t s, uint8_t d, uint8_t m) {
  return Approach(d, Contrast(d, s), m);
}

// A source of 128 changes nothing.
constexpr uint8_t HardLight(uint8_t s, uint8_t d, uint8_t m) {
  // Twice(128) wraps to 0, and screening by 0 keeps d. For 255 it gives 254, so at full coverage
  // black becomes 254 and not quite white.
  return s < 128 ? Multiply(Twice(s), d, m) : Screen(Twice(s), d, m);
}

// A source of 255 gives white.
constexpr uint8_t HardLightToWhite(uint8_t s, uint8_t d, uint8_t m) {
  return Approach(d, Contrast(s, d), m);
}

// The source sets how much of the table's step for d applies: at 0 all of it is taken away, at 128
// none is added. Both results are computed, and the one that is dropped may wrap.
constexpr uint8_t SoftLight(uint8_t s, uint8_t d, uint8_t m) {
  const uint8_t darker = d - Product(m, Product(Inverse(Twice(s)), kMidtoneDarkening[d]));
  const uint8_t lighter = d + Product(m, Product(Twice(s), kMidtoneLightening[d]));
  return s < 128 ? darker : lighter;
}

// The coverage weakens the source before the difference is taken. With s = 200, d = 100 and m =
// 128 the paint is 100 and the result 0, where an Approach would leave 100.
constexpr uint8_t Difference(uint8_t s, uint8_t d, uint8_t m) {
  const uint8_t paint = Product(m, s);
  return std::max(d, paint) - std::min(d, paint);
}

constexpr uint8_t Dissolve(uint8_t s, uint8_t d, uint8_t m) {
  return m >= 128 ? s : d;
}

constexpr uint8_t DodgeMidtones(uint8_t, uint8_t d, uint8_t m) {
  return d + Product(m, kMidtoneLightening[d]);
}

// The shift by 15 makes a gain of 32768 count as one, which is the gain for no coverage, and drops
// the fraction. Results above 255 are clamped.
constexpr uint8_t DodgeHighlights(uint8_t, uint8_t d, uint8_t m) {
  return ClampToByte(kDodgeGain[m] * d >> 15);
}

constexpr uint8_t BurnShadows(uint8_t s, uint8_t d, uint8_t m) {
  return Inverse(DodgeHighlights(s, Inverse(d), m));
}

constexpr uint8_t BurnMidtones(uint8_t, uint8_t d, uint8_t m) {
  return d - Product(m, kMidtoneDarkening[d]);
}

// Goes at most half of the way to 128: at full coverage 28 becomes 78 and 228 becomes 178.
constexpr uint8_t Desaturate(uint8_t, uint8_t d, uint8_t m) {
  return d < 128 ? d + Product(m, (128 - d) >> 1) : d - Product(m, (d - 128) >> 1);
}

// The formulas run over neighbouring samples only, at most this many at a time.
constexpr int kLongestRun = 2048;

// Gives an operand as runs of neighbouring samples, however it is stored.
class RunReader {
public:
  RunReader(ConstPlane plane, uint8_t value, int columns) : plane_(plane) {
    if (!plane.data) std::fill_n(run_.data(), std::min(columns, kLongestRun), value);
  }

  // `count` must not exceed kLongestRun or the width given to the constructor. The answer points
  // into the plane itself if its samples are neighbours, otherwise into run_, which the next Read
  // may overwrite.
  const uint8_t* Read(LongPoint at, int count) {
    if (plane_.data && plane_.columnStep == 1) return &plane_[at];
    if (plane_.data) CopyRows(plane_.From(at), {run_.data()}, {1, count});
    return run_.data();
  }

private:
  ConstPlane plane_;
  std::array<uint8_t, kLongestRun> run_;
};

// True if each row starts where the one before it ends, so that the block can be walked as a
// single long row.
bool IsOneRun(const CompositeRowBlock& block) {
  const auto hasNoGaps = [&](ConstPlane plane) {
    return !plane.data || plane.rowStep == plane.columnStep * block.size.h;
  };
  return hasNoGaps(block.source) && hasNoGaps(block.destination) && hasNoGaps(block.mask);
}

// Asks for the samples ahead while it works: the processor's own guess ends with every 4 KB, and in a large
// image the formula would wait there for memory.
template <Formula kFormula>
[[gnu::always_inline]] inline void ApplyToRun(const uint8_t* s, uint8_t* d, const uint8_t* m, int count) {
  constexpr int kCacheLine = 64;
  constexpr int kAhead = 16 * kCacheLine;
  int done = 0;
  for (; done + kCacheLine <= count; done += kCacheLine) {
    // Past the end is no harm to the processor, but no place for a pointer.
    for (const uint8_t* run : {s, m, static_cast<const uint8_t*>(d)}) {
      __builtin_prefetch(reinterpret_cast<const void*>(reinterpret_cast<uintptr_t>(run) + done + kAhead));
    }
    // A sample depends only on samples at its own index. That holds even when s and d are the same
    // run, as kSaturate makes them.
    INDEPENDENT_TURNS
    for (int i = done; i < done + kCacheLine; ++i) d[i] = kFormula(s[i], d[i], m[i]);
  }
  INDEPENDENT_TURNS
  for (int i = done; i < count; ++i) d[i] = kFormula(s[i], d[i], m[i]);
}

template <Formula kFormula>
[[gnu::always_inline]] inline void ApplyFormula(const CompositeRowBlock& block) {
  const LongPoint size = IsOneRun(block) ? LongPoint{1, block.size.v * block.size.h} : block.size;
  const Plane destination = block.destination;
  const uint8_t opacity = block.opacity;
  RunReader source(block.source, block.constant, size.h);
  // Without a mask the opacity itself is the coverage, so only a mask with data has to be scaled
  // below.
  RunReader mask(block.mask, opacity, size.h);
  std::array<uint8_t, kLongestRun> scaledMask;
  std::array<uint8_t, kLongestRun> gathered;

  for (int row = 0; row < size.v; ++row) {
    for (int left = 0; left < size.h; left += kLongestRun) {
      const int count = std::min(kLongestRun, size.h - left);
      const uint8_t* s = source.Read({row, left}, count);
      const uint8_t* m = mask.Read({row, left}, count);
      if (block.mask.data && opacity != 255) {
        for (int i = 0; i < count; ++i) scaledMask[i] = Product(opacity, m[i]);
        m = scaledMask.data();
      }

      const Plane run = destination.From({row, left});
      // Samples with gaps between them are gathered, changed and scattered back. The source run
      // has been read by then, so a source that is also the destination still gives its old
      // values.
      uint8_t* d = run.columnStep == 1 ? run.data : gathered.data();
      if (d != run.data) CopyRows(run, {d}, {1, count});
      ApplyToRun<kFormula>(s, d, m, count);
      if (d != run.data) CopyRows({d}, run, {1, count});
    }
  }
}

// Decides between ways of rounding and not just between speeds, so a change here changes results.
bool IsUnitStep(const CompositeRowBlock& block) {
  const auto walksForward = [](ConstPlane plane) {
    return !plane.data || (plane.columnStep == 1 && plane.rowStep >= 0);
  };
  return walksForward(block.source) && walksForward(block.destination) && walksForward(block.mask);
}

CompositeRowBlock WithConstant(CompositeRowBlock block, uint8_t constant) {
  block.source = {};
  block.constant = constant;
  return block;
}

// The opacity moves the constant toward the value that changes nothing, once for the whole block.
CompositeRowBlock WithOpacityInConstant(CompositeRowBlock block, uint8_t neutral) {
  // For multiply the neutral value is 255: constant 0 at opacity 128 becomes 127, which turns 200
  // into 100. The opacity is then set to 255 so that it does not count twice.
  block.constant = Approach(neutral, block.constant, block.opacity);
  block.opacity = 255;
  return block;
}

ROW_ROUTINE void BlendNormal(const CompositeRowBlock& block) {
  if (!block.mask.data && block.opacity == 255) {
    if (!block.source.data) return FillRows(block.destination, block.size, block.constant);
    return CopyRows(block.source, block.destination, block.size);
  }
  if (block.source.data && !block.mask.data && IsUnitStep(block))
    return ApplyFormula<NormalRoundedTwice>(block);
  ApplyFormula<Normal>(block);
}

ROW_ROUTINE void BlendMultiply(const CompositeRowBlock& block) {
  const bool foldsOpacity = !block.source.data && IsUnitStep(block);
  ApplyFormula<Multiply>(foldsOpacity ? WithOpacityInConstant(block, 255) : block);
}

ROW_ROUTINE void BlendScreen(const CompositeRowBlock& block) {
  // Unlike BlendMultiply, this also asks for a mask. Without one the opacity stays in the coverage
  // and is rounded there.
  const bool foldsOpacity = !block.source.data && block.mask.data && IsUnitStep(block);
  ApplyFormula<Screen>(foldsOpacity ? WithOpacityInConstant(block, 0) : block);
}

ROW_ROUTINE void BlendHardLight(const CompositeRowBlock& block) {
  // The choice has to look at the constant before doubling: 64 becomes 128 and must still
  // multiply, while 200 becomes 144 and must screen.
  if (!block.source.data) {
    const CompositeRowBlock doubled = WithConstant(block, Twice(block.constant));
    return block.constant < 128 ? BlendMultiply(doubled) : BlendScreen(doubled);
  }
  if (block.opacity == 255 && IsUnitStep(block)) return ApplyFormula<HardLightToWhite>(block);
  ApplyFormula<HardLight>(block);
}

CompositeRowBlock OntoItself(CompositeRowBlock block) {
  block.source = block.destination;
  return block;
}

}  // namespace

ROW_ROUTINE void BlendRows(Blend blend, const CompositeRowBlock& block) {
  if (block.size.v <= 0 || block.size.h <= 0 || block.opacity == 0) return;
  switch (blend) {
    case Blend::kNormal: return BlendNormal(block);
    case Blend::kDarken: return ApplyFormula<Darken>(block);
    case Blend::kLighten: return ApplyFormula<Lighten>(block);
    case Blend::kMultiply: return BlendMultiply(block);
    case Blend::kScreen: return BlendScreen(block);
    case Blend::kOverlay: return ApplyFormula<Overlay>(block);
    case Blend::kHardLight: return BlendHardLight(block);
    case Blend::kSoftLight: return ApplyFormula<SoftLight>(block);
    case Blend::kDifference: return ApplyFormula<Difference>(block);
    case Blend::kDissolve: return ApplyFormula<Dissolve>(block);
    case Blend::kDodgeShadows: return BlendScreen(WithConstant(block, 128));
    case Blend::kDodgeMidtones: return ApplyFormula<DodgeMidtones>(block);
    case Blend::kDodgeHighlights: return ApplyFormula<DodgeHighlights>(block);
    case Blend::kBurnShadows: return ApplyFormula<BurnShadows>(block);
    case Blend::kBurnMidtones: return ApplyFormula<BurnMidtones>(block);
    case Blend::kBurnHighlights: return BlendMultiply(WithConstant(block, 127));
    case Blend::kDesaturate: return ApplyFormula<Desaturate>(block);
    case Blend::kSaturate: return BlendHardLight(OntoItself(block));
  }
}

void BlendRowsThroughTable(const CompositeRowBlock& block, const std::array<uint8_t, 65536>& table) {
  const auto blend = [&table, opacity = block.opacity](uint8_t s, uint8_t m, uint8_t& d) {
    d = Approach(d, table[s * 256 + d], Product(opacity, m));
  };
  // With steps of 0 all places read the one constant, which lives in `block` during the call.
  const ConstPlane source = block.source.data ? block.source : ConstPlane{&block.constant, 0, 0};
  LookUpEachSample(block.size, blend, source, MaskOrFull(block.mask), block.destination);
}

void BlendRowsMasked(ConstPlane from, Plane to, ConstPlane mask, LongPoint size) {
  BlendRows(Blend::kNormal, {.size = size, .source = from, .destination = to, .mask = mask});
}

void BlendValueMasked(uint8_t value, Plane to, ConstPlane mask, LongPoint size) {
  BlendRows(Blend::kNormal, {.size = size, .constant = value, .destination = to, .mask = mask});
}

void BlendBitRows(BitBlend blend, ConstBitPlane from, BitPlane to, ConstPlane mask, LongPoint size) {
  mask = MaskOrFull(mask);
  for (int v = 0; v < size.v; ++v) {
    for (int h = 0; h < size.h; ++h) {
      const bool isBlack = from.IsSet({v, h});
      // A set bit is black. Darkening lets only set bits through, lightening only clear ones, and
      // replacing both.
      const bool wins = blend == BitBlend::kReplace || isBlack == (blend == BitBlend::kDarken);
      if (wins && mask[{v, h}] >= 128) to.Put({v, h}, isBlack);
    }
  }
}

// The division drops the fraction before the offset is added: 100 + 201 at scale 2000 gives 150.
void AddRows(ConstPlane from, Plane to, LongPoint size, int scale, int offset) {
  ForEachSample(
      size, [=](uint8_t s, uint8_t& d) { d = ClampToByte((d + s) * 1000 / scale + offset); }, from, to);
}

// A negative difference is clamped only after the offset: 150 - 201 at scale 500 and offset 101
// gives -1, stored as 0.
void SubtractRows(ConstPlane from, Plane to, LongPoint size, int scale, int offset) {
  ForEachSample(
      size, [=](uint8_t s, uint8_t& d) { d = ClampToByte((d - s) * 1000 / scale + offset); }, from, to);
}

ROW_ROUTINE void ExclusiveOrRows(ConstPlane from, Plane to, LongPoint size) {
  ForEachSample(
      size, [](uint8_t s, uint8_t& d) { d ^= s; }, from, to);
}

}  // namespace rows
