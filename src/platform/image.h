#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/geometry.h"
#include "core/region.h"

namespace platform {

// 0xAARRGGBB. The colour is premultiplied by the alpha; what a window shows is opaque.
using Pixel = uint32_t;

constexpr Pixel kTransparentPixel = 0x00000000;
constexpr Pixel kBlackPixel = 0xFF000000;
constexpr Pixel kWhitePixel = 0xFFFFFFFF;

// The program counts logical pixels; a grid has Ratio() device pixels for each of them, in both directions.
class DeviceGrid {
public:
  DeviceGrid() = default;
  explicit DeviceGrid(double ratio) : ratio_(ratio) {}

  double Ratio() const { return ratio_; }

  // Each edge goes to the nearest device edge, so neighbours neither overlap nor leave a gap.
  int32_t ToDevice(int32_t logical) const;
  LongPoint ToDevice(LongPoint logical) const;
  LongRect ToDevice(const LongRect& logical) const;
  Region ToDevice(const Region& logical) const;
  // The logical pixel that a device pixel belongs to, and the smallest logical rectangle around some.
  int32_t ToLogical(int32_t device) const;
  LongRect ToLogical(const LongRect& device) const;

  friend bool operator==(const DeviceGrid&, const DeviceGrid&) = default;

private:
  double ratio_ = 1;
};

// Device pixels in memory, as a value: rows from top to bottom, with no gaps between them.
class Image : public DeviceGrid {
public:
  Image() = default;
  // `size` is logical.
  explicit Image(LongPoint size, double ratio = 1, Pixel fill = kTransparentPixel);

  bool IsEmpty() const { return pixels_.empty(); }
  LongPoint Size() const { return size_; }
  LongRect Bounds() const { return LongRect::OfSize(size_); }
  LongPoint DeviceSize() const { return deviceSize_; }
  LongRect DeviceBounds() const { return LongRect::OfSize(deviceSize_); }

  // Rows and points count device pixels and must lie inside.
  Pixel* Row(int32_t v) { return pixels_.data() + size_t(v) * size_t(deviceSize_.h); }
  const Pixel* Row(int32_t v) const { return pixels_.data() + size_t(v) * size_t(deviceSize_.h); }
  Pixel At(LongPoint device) const { return Row(device.v)[device.h]; }
  std::span<Pixel> Pixels() { return pixels_; }
  std::span<const Pixel> Pixels() const { return pixels_; }

  void Fill(Pixel pixel);
  // Keeps what it shows at the top left, unless the ratio changes; all else becomes `fill`.
  void Resize(LongPoint size, double ratio, Pixel fill);

  friend bool operator==(const Image&, const Image&) = default;

private:
  LongPoint size_;
  LongPoint deviceSize_;
  std::vector<Pixel> pixels_;
};

}  // namespace platform
