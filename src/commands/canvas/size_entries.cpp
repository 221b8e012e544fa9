/*
 * Holds a size as unrounded pixels and a resolution, and converts to and from the unit of a field
 * when that field is read or typed into. The link decides what follows an entry: nothing, the
 * other side, or the resolution in place of the pixels. Whole pixels are made at the end, in the
 * result.
 */
#include "commands/canvas/size_entries.h"

#include <algorithm>
#include <cmath>

#include "framework/controls/unit_field.h"
#include "pixels/image_limits.h"

namespace {

constexpr double kCoarsestResolution = 1.001;
constexpr double kFinestResolution = 9999;

}  // namespace

SizeEntries::SizeEntries(const ImageSize& original, int unit, Link link)
    : units{unit, unit},
      resolutionUnit(original.resolutionUnit),
      original_{double(original.pixels.v), double(original.pixels.h)},
      pixels_(original_),
      resolution_(FixedToReal(original.resolution)),
      link_(link) {}

double SizeEntries::PixelsPerUnit(Orientation side) const {
  // Inches times pixels per inch give pixels. For a side of 4000 original pixels one percent is
  // 40, so an entry of 50 means 2000.
  if (IsLength(side)) return resolution_;
  return units.Coordinate(side) == kPercent ? original_.Coordinate(side) / 100 : 1;
}

double SizeEntries::Entry(Orientation side) const {
  return pixels_.Coordinate(side) / PixelsPerUnit(side);
}

void SizeEntries::SetEntry(Orientation side, double value) {
  // 3000 original pixels entered as 10 inches give 300 pixels per inch, and the pixels stay.
  if (link_ == Link::kPixels && IsLength(side)) return SetResolution(original_.Coordinate(side) / value);
  link_ = std::min(link_, Link::kProportions);

  const double pixels = value * PixelsPerUnit(side);
  const double scale = pixels / original_.Coordinate(side);
  if (link_ == Link::kProportions) pixels_ = {original_.v * scale, original_.h * scale};
  // Written once more after the scaling, so that the typed side keeps its exact value.
  pixels_.Coordinate(side) = pixels;
}

void SizeEntries::SetResolution(double pixelsPerInch) {
  const double before = resolution_;
  resolution_ = std::clamp(pixelsPerInch, kCoarsestResolution, kFinestResolution);
  const bool areBothLengths = IsLength(Orientation::kVertical) && IsLength(Orientation::kHorizontal);
  // With proportions linked and just one side a length, scaling that side alone would distort the
  // photo, so the pixels stay.
  if (link_ == Link::kPixels || (link_ == Link::kProportions && !areBothLengths)) return;
  for (const Orientation side : {Orientation::kVertical, Orientation::kHorizontal}) {
    if (IsLength(side)) pixels_.Coordinate(side) *= resolution_ / before;
  }
}

void SizeEntries::SetLink(Link link) {
  // Linked pixels equal the original ones; going back to these whenever the link tightens keeps
  // that true.
  if (link > link_) pixels_ = original_;
  link_ = link;
}

void SizeEntries::SetPixels(LongPoint pixels) {
  pixels_ = {double(pixels.v), double(pixels.h)};
  link_ = Link::kNone;
}

std::optional<ImageSize> SizeEntries::Result() const {
  // Tested on the real numbers, before a huge one could overflow the int below. At the other end,
  // 0.2 pixels become 1.
  if (std::round(std::max(pixels_.v, pixels_.h)) > kMaxImageSide) return std::nullopt;
  const auto whole = [](double pixels) { return std::max(1, static_cast<int>(std::lround(pixels))); };
  return ImageSize{{whole(pixels_.v), whole(pixels_.h)}, RoundToFixed(resolution_), resolutionUnit};
}
