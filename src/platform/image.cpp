/*
 * Scales between logical and device pixels by rounding edges, and keeps a pixel buffer whose
 * device size comes from the same rounding. Rectangles and regions go through the scalar
 * conversion edge by edge, so whatever shares a logical edge shares the device edge too. An image
 * fixes its grid when it is made; a new size or ratio means building another image and moving it
 * in.
 */
#include "platform/image.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/huge_pages.h"

namespace platform {

int32_t DeviceGrid::ToDevice(int32_t logical) const {
  // Far enough from the ends of the range that the distance between two results still fits.
  constexpr double kLimit = (1 << 30) - 1;
  // Halves go up on both sides of zero: at ratio 1.5, 1 becomes 2 and -1 becomes -1.
  return int32_t(std::clamp(std::floor(logical * ratio_ + 0.5), -kLimit, kLimit));
}

LongPoint DeviceGrid::ToDevice(LongPoint logical) const {
  return {ToDevice(logical.v), ToDevice(logical.h)};
}

LongRect DeviceGrid::ToDevice(const LongRect& logical) const {
  return {ToDevice(logical.top), ToDevice(logical.left), ToDevice(logical.bottom), ToDevice(logical.right)};
}

Region DeviceGrid::ToDevice(const Region& logical) const {
  if (ratio_ == 1) return logical;
  std::vector<LongRect> rects = logical.Rects();
  for (LongRect& rect : rects) rect = ToDevice(rect);
  return Region(rects);
}

int32_t DeviceGrid::ToLogical(int32_t device) const {
  const auto logical = int32_t(std::floor(device / ratio_));
  // Division alone can land one too low where an edge was rounded down: at 1.25, device pixel 1
  // gives 0, but logical pixel 1 already starts there.
  return ToDevice(logical + 1) <= device ? logical + 1 : logical;
}

LongRect DeviceGrid::ToLogical(const LongRect& device) const {
  if (device.IsEmpty()) return {};
  // The far edges are exclusive, so the last pixel inside is converted: at ratio 2, right 3 gives
  // 1 + 1 = 2.
  return {ToLogical(device.top), ToLogical(device.left), ToLogical(device.bottom - 1) + 1,
          ToLogical(device.right - 1) + 1};
}

Image::Image(LongPoint size, double ratio, Pixel fill)
    : DeviceGrid(ratio), size_{std::max(size.v, 0), std::max(size.h, 0)}, deviceSize_(ToDevice(size_)) {
  const size_t count = size_t(deviceSize_.v) * size_t(deviceSize_.h);
  pixels_.reserve(count);
  PreferHugePages(pixels_.data(), count * sizeof(Pixel));
  pixels_.assign(count, fill);
}

void Image::Fill(Pixel pixel) {
  std::ranges::fill(pixels_, pixel);
}

void Image::Resize(LongPoint size, double ratio, Pixel fill) {
  if (size == size_ && ratio == Ratio()) return;
  Image resized(size, ratio, fill);
  if (ratio == Ratio()) {
    const LongRect kept = IntersectLongRects(DeviceBounds(), resized.DeviceBounds());
    for (int32_t v = 0; v < kept.bottom; ++v) std::copy_n(Row(v), kept.right, resized.Row(v));
  }
  *this = std::move(resized);
}

}  // namespace platform
