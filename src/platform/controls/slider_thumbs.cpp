/*
 * Keeps the thumbs' values within the scale and applies the rules of pairs. Partners refer to each
 * other by index and share one split state, which SetSplit writes to both. SetValue changes one
 * thumb and derives that state from the values, while Move may carry the partner along.
 */
#include "platform/controls/slider_thumbs.h"

#include <cstdlib>
#include <utility>

namespace platform {

void SliderThumbs::SetScale(SliderScale scale) {
  scale_ = std::move(scale);
  for (Thumb& thumb : thumbs_) thumb.value = scale_.Clamp(thumb.value);
}

void SliderThumbs::Add() {
  thumbs_.push_back({.value = scale_.Clamp(0)});
}

void SliderThumbs::Pair(int lower, int upper) {
  thumbs_.at(lower) = {.value = Value(lower), .partner = upper, .isLower = true};
  thumbs_.at(upper) = {.value = Value(upper), .partner = lower};
  SetSplit(lower, Value(lower) != Value(upper));
}

void SliderThumbs::SetValue(int thumb, int32_t value) {
  thumbs_.at(thumb).value = scale_.Clamp(value);
  if (const auto partner = thumbs_[thumb].partner) SetSplit(thumb, Value(thumb) != Value(*partner));
}

int SliderThumbs::Nearest(int32_t position) const {
  int nearest = 0;
  for (int thumb = 1; thumb < Count(); ++thumb) {
    // A tie goes to the thumb added later; for a pair in one place the side pressed decides below.
    if (std::abs(Position(thumb) - position) <= std::abs(Position(nearest) - position)) nearest = thumb;
  }
  const auto partner = thumbs_[nearest].partner;
  if (!partner || Position(*partner) != Position(nearest)) return nearest;
  const bool wantsLower = position <= Position(nearest);
  return thumbs_[nearest].isLower == wantsLower ? nearest : *partner;
}

std::vector<int> SliderThumbs::Move(int thumb, int32_t value) {
  value = scale_.Clamp(value);
  Thumb& moved = thumbs_.at(thumb);
  if (std::exchange(moved.value, value) == value) return {};
  if (!moved.partner) return {thumb};

  Thumb& partner = thumbs_[*moved.partner];
  // Reaching or passing the partner counts as meeting: a split lower thumb moved from 10 to 35
  // takes an upper one at 30 with it to 35.
  const bool haveMet = moved.isLower ? value >= partner.value : value <= partner.value;
  if (moved.isSplit && !haveMet) return {thumb};
  SetSplit(thumb, false);
  // A partner that was met exactly has not changed and is not reported.
  if (std::exchange(partner.value, value) == value) return {thumb};
  return {*moved.partner, thumb};
}

void SliderThumbs::SetSplit(int thumb, bool isSplit) {
  const auto partner = thumbs_.at(thumb).partner;
  if (partner) thumbs_[thumb].isSplit = thumbs_[*partner].isSplit = isSplit;
}

}  // namespace platform
