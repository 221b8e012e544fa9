/*
 * Holds the strength of a source over one area in the cheapest form that will do: a factor alone,
 * a borrowed channel, or a buffer of its own, the last two still multiplied by the factor.
 * Multiplying stays with the cheaper forms where it can, and Materialize moves to the buffer and
 * works the factor in. The Apply methods change the destination's transparency and, except for
 * ApplyUnion, leave the mask ready for mixing the colours. Tiles of a single value take shortcuts
 * throughout.
 */
#include "compositing/area_mask.h"

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/coverage_rows.h"
#include "pixels/rows/noise.h"

std::optional<uint8_t> UniformValueAt(const TPixelBuffer& channel, const LongRect& area) {
  return channel.IsTileDefined(area.TopLeft()) ? channel.GetTileFillValue(area.TopLeft()) : 0;
}

TAreaMask TAreaMask::Copy() const {
  TAreaMask copy(area_);
  if (buffer_) {
    // Called for its allocation; the rows it fills are overwritten at once. A borrowed channel is
    // shared by both masks instead.
    copy.MoveIntoBuffer();
    rows::CopyRows(Buffer(), copy.Buffer(), area_.Size());
  }
  copy.channel_ = channel_;
  copy.factor_ = factor_;
  return copy;
}

bool TAreaMask::MultiplyByValue(uint8_t value) {
  factor_ = rows::Product(value, factor_);
  return !IsEmpty();
}

bool TAreaMask::MultiplyByChannel(const TPixelBuffer* channel, Invert invert) {
  if (!channel || IsEmpty()) return !IsEmpty();
  if (const auto value = UniformValueAt(*channel, area_)) {
    return MultiplyByValue(invert == Invert::kYes ? rows::Inverse(*value) : *value);
  }

  if (IsUniform()) {
    // Only the pointer is kept, and the factor stays apart, so no pixels are copied yet.
    channel_ = channel;
    if (invert == Invert::kYes) {
      // Not Materialize, because only the channel may be inverted, not the factor. A value of 200
      // under a factor of 128 must give 55 * 128 / 255, about 28; scaling first would give about
      // 100 and then 155.
      MoveIntoBuffer();
      rows::InvertRows(Buffer(), area_.Size());
    }
  } else {
    const Plane mask = Materialize();
    rows::MultiplyMasks(mask, TTileReadLock(*channel, area_.TopLeft()).Pixels(), mask, area_.Size(),
                        {.second = invert == Invert::kYes});
  }
  return true;
}

void TAreaMask::Dissolve(LongPoint offset) {
  if (IsFull() || IsEmpty()) return;
  rows::DissolveMask(Materialize(), area_.Size(), area_.TopLeft() + offset, rows::StandardNoise());
}

// The factor returns to 255 once it is in the rows, or it would count twice. An empty mask becomes
// rows of 0 with a full factor, so IsEmpty answers false from then on.
Plane TAreaMask::Materialize() {
  MoveIntoBuffer();
  if (factor_ != 255) rows::ScaleRows(Buffer(), area_.Size(), factor_);
  factor_ = 255;
  return Buffer();
}

void TAreaMask::Reset() {
  *this = TAreaMask(area_);
}

TAreaMask::Rows TAreaMask::GetMaskRows() {
  if (buffer_) return {.pixels = Materialize()};
  if (!channel_) return {.factor = factor_};
  TTileReadLock lock(*channel_, area_.TopLeft());
  // The plane is taken before the lock moves into the result, which holds the lock for as long as
  // the caller keeps the rows.
  const ConstPlane pixels = lock.Pixels();
  return {std::move(lock), pixels, factor_};
}

void TAreaMask::WriteInto(TPixelBuffer& channel) {
  if (IsUniform()) return channel.FillRect(area_, factor_);
  if (channel_ && factor_ == 255) return channel_->CopyToRect(channel, area_);
  const Plane mask = Materialize();
  rows::CopyRows(mask, TTileWriteLock::Replacing(channel, area_).Pixels(), area_.Size());
}

// A uniform mask above 0 has no empty pixels, so nothing is set.
void TAreaMask::SetWhereEmpty(Plane pixels) {
  if (IsEmpty()) {
    rows::FillRows(pixels, area_.Size(), 255);
  } else if (!IsUniform()) {
    rows::FillWhereEmpty(Materialize(), pixels, area_.Size(), 255);
  }
}

template <typename Change>
void TAreaMask::ChangeWith(TPixelBuffer& transparency, Change change) {
  if (auto value = UniformValueAt(transparency, area_); value && IsUniform()) {
    // The factor and the value pose as planes of one pixel, so the same row function serves both
    // cases. It writes to both, and the new value then fills the tile.
    change(Plane{&factor_}, Plane{&*value}, LongPoint{1, 1});
    transparency.FillRect(area_, *value);
  } else {
    const Plane mask = Materialize();
    change(mask, TTileWriteLock(transparency, area_.TopLeft()).Pixels(), area_.Size());
  }
}

// Over full coverage the mask already is the paint's share. A tile of mixed values gives no value,
// which equals neither 0 nor 255, and so goes through ChangeWith.
bool TAreaMask::ApplyNormal(TPixelBuffer& transparency) {
  const std::optional<uint8_t> value = UniformValueAt(transparency, area_);
  if (value == 0) {
    TakePlaceOf(transparency);
  } else if (value != 255) {
    ChangeWith(transparency, rows::PaintCoverage);
  }
  return !IsEmpty();
}

bool TAreaMask::ApplyBehind(TPixelBuffer& transparency) {
  const std::optional<uint8_t> value = UniformValueAt(transparency, area_);
  if (value == 255) {
    MultiplyByValue(0);
  } else if (value == 0) {
    TakePlaceOf(transparency);
  } else if (IsFull()) {
    // Must read the transparency before the next line fills it. Inverting leaves no pointer to
    // that channel: coverage of 200 leaves 55 for the paint.
    MultiplyByChannel(&transparency, Invert::kYes);
    transparency.FillRect(area_, 255);
  } else {
    ChangeWith(transparency, rows::PaintCoverageBehind);
  }
  return !IsEmpty();
}

bool TAreaMask::ApplyClear(TPixelBuffer& transparency) {
  // Where nothing is covered there is nothing to erase, and the colours stay.
  if (UniformValueAt(transparency, area_) == 0) return false;
  if (IsFull()) {
    transparency.FillRect(area_, 0);
  } else {
    ChangeWith(transparency, rows::EraseCoverage);
  }
  return !IsEmpty();
}

bool TAreaMask::ApplyRevert(const TPixelBuffer& sourceTransparency, TPixelBuffer& transparency) {
  const std::optional<uint8_t> sourceValue = UniformValueAt(sourceTransparency, area_);
  if (IsFull()) {
    sourceValue ? transparency.FillRect(area_, *sourceValue)
                : sourceTransparency.CopyToRect(transparency, area_);
    return true;
  }

  // Rows of its own keep the mask from being uniform, so ChangeWith cannot take its single-pixel
  // path, which would read just one pixel of a source that varies.
  if (!sourceValue) Materialize();
  const TTileReadLock source(sourceTransparency, area_.TopLeft());
  ChangeWith(transparency, [&](Plane mask, Plane coverage, LongPoint size) {
    rows::RevertCoverage(source.Pixels(), mask, coverage, size);
  });
  return !IsEmpty();
}

void TAreaMask::ApplyUnion(TPixelBuffer& transparency) {
  if (UniformValueAt(transparency, area_) == 255) return;
  if (IsFull()) return transparency.FillRect(area_, 255);
  ChangeWith(transparency, rows::UniteCoverage);
}

void TAreaMask::MoveIntoBuffer() {
  if (buffer_) return;
  // The memory starts uninitialized; both branches below fill it completely.
  auto buffer = std::make_unique_for_overwrite<uint8_t[]>(size_t(area_.Height()) * size_t(area_.Width()));
  const Plane pixels{buffer.get(), area_.Width()};
  if (channel_) {
    rows::CopyRows(TTileReadLock(*channel_, area_.TopLeft()).Pixels(), pixels, area_.Size());
  } else {
    // 255 leaves the strength to the factor alone.
    rows::FillRows(pixels, area_.Size(), 255);
  }
  buffer_ = std::move(buffer);
  channel_ = nullptr;
}

// Over nothing, the mask is the new coverage, and the paint is all of the colour.
void TAreaMask::TakePlaceOf(TPixelBuffer& transparency) {
  // The mask must be written out first, as Reset makes it full.
  WriteInto(transparency);
  Reset();
}
