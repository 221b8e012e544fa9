#include "tools/base/mouse_sample.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "document/view/image_view.h"
#include "foundation/geometry/subpixel.h"

namespace {

LongPoint SubpixelAt(const TImageView& view, RealPoint local) {
  const RealPoint exact = view.GetZoom().ViewToImageReal(local) * kSubpixelsPerPixel;
  // What a division leaves just short of a pixel's edge belongs to that pixel.
  constexpr double kSlack = 1e-6;
  return Round({std::floor(exact.v + kSlack), std::floor(exact.h + kSlack)});
}

int32_t ManhattanLength(LongPoint point) {
  return std::abs(point.v) + std::abs(point.h);
}

// `weight` 256ths of the distance, rounded away from zero.
int32_t ShareOf(int32_t distance, int32_t weight) {
  return static_cast<int32_t>((int64_t{distance} * weight + (distance < 0 ? -255 : 255)) / 256);
}

LongPoint InSmoothingUnits(LongPoint point) {
  return {point.v * SampleSmoother::kUnitsPerPixel, point.h * SampleSmoother::kUnitsPerPixel};
}

}  // namespace

TMouseSampleReader TMouseSampleReader::FromEvent(const TImageView& view, const platform::MouseEvent& event) {
  TMouseSampleReader sample;
  sample.screenPoint = event.screenPoint;
  sample.localPoint = view.ScreenToLocalPoint(event.screenPoint);
  sample.UpdateSubpixelPoint(view);
  sample.modifiers = ModifierState::ReadFromEvent(event.modifiers);
  sample.pressure = event.pen.pressure;
  sample.time = event.when;
  return sample;
}

void TMouseSampleReader::UpdateSubpixelPoint(const TImageView& view) {
  imagePoint = SubpixelAt(view, ToRealPoint(localPoint));
}

void TMouseSampleReader::ToViewPoint(const TImageView& view) {
  localPoint = Round(view.GetZoom().ImageToViewReal(ToRealPoint(imagePoint) * (1.0 / kSubpixelsPerPixel)));
}

void TMouseSampleReader::SnapToPixel(const TImageView& view) {
  imagePoint = ToSubpixel(GetImagePixel());
  ToViewPoint(view);
}

LongPoint TMouseSampleReader::GetImagePixel() const {
  return FromSubpixel(imagePoint);
}

LongPoint TMouseSampleReader::PixelUnder() const {
  return FromSubpixelFloor(imagePoint);
}

LongPoint ConstrainDelta45(LongPoint delta) {
  const int32_t down = std::abs(delta.v);
  const int32_t across = std::abs(delta.h);
  if (across >= 2 * down) return {0, delta.h};
  if (down >= 2 * across) return {delta.v, 0};
  const int32_t side = std::min(down, across);
  return {delta.v < 0 ? -side : side, delta.h < 0 ? -side : side};
}

SampleSmoother::SampleSmoother(LongPoint screenPoint, uint8_t pressure)
    : point_(InSmoothingUnits(screenPoint)), taken_(point_), pressure_(pressure) {}

bool SampleSmoother::Add(LongPoint screenPoint, uint8_t pressure) {
  const LongPoint distance = InSmoothingUnits(screenPoint) - point_;
  const int32_t weight = std::clamp(ManhattanLength(distance) / 16, 8, 128);
  point_ += {ShareOf(distance.v, weight), ShareOf(distance.h, weight)};
  pressure_ += ShareOf(pressure - pressure_, weight);
  return ManhattanLength(point_ - taken_) >= 2 * kUnitsPerPixel;
}

void SampleSmoother::Take(const TImageView& view, TMouseSampleReader& sample) {
  taken_ = point_;
  const RealPoint onScreen = ToRealPoint(point_) * (1.0 / kUnitsPerPixel);
  sample.screenPoint = Round(onScreen);
  sample.localPoint = view.ScreenToLocalPoint(sample.screenPoint);
  sample.imagePoint = SubpixelAt(view, onScreen + ToRealPoint(view.ScreenToLocalPoint({})));
  sample.pressure = static_cast<uint8_t>(pressure_);
}
