/*
 * Keeps a photo's size as unrounded pixels plus a resolution, and works out from them what the
 * width, height and resolution fields show. Typing goes through TakeTyped() to SetEntry(), which
 * changes either the pixels or the resolution depending on the link between them. The original
 * size stays untouched as the base for percentages, proportions and relinking. Rounding to whole
 * pixels waits until Result().
 */
#include "document/new_image/size_entries.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/controls/number_field.h"
#include "framework/dialogs/form.h"
#include "pixels/image_limits.h"
#include "shell/preferences_record.h"

namespace {

// ChangeResolution() clamps to these two. Typing a length of 0 with linked pixels divides by zero,
// and the infinite result ends up as 9999.
constexpr double kCoarsestResolution = 1.001;
constexpr double kFinestResolution = 9999;

}  // namespace

SizeEntries::SizeEntries(const ImageSize& original, LeadingUnits leading, LengthUnit unit, Link link)
    : resolutionUnit(original.resolutionUnit),
      original_{double(original.pixels.v), double(original.pixels.h)},
      pixels_(original_),
      resolution_(FixedToReal(original.resolution)),
      leading_(leading),
      link_(link) {
  SetUnits(unit);
}

// The form keeps pointers to this object and to its own fields, so the entries must stay in place
// for as long as the form uses them.
void SizeEntries::BindTo(Form& form) {
  for (const Orientation side : {Orientation::kHorizontal, Orientation::kVertical}) {
    const FourCharCode item = side == Orientation::kHorizontal ? "colU"_code : "rowU"_code;
    auto& field = form.Get<TImageSizeUnit>(item);
    field.SetLeadingUnits(leading_);
    if (leading_ == LeadingUnits::kPercentAndPixels)
      field.SetPixelLimits(RealToLong(original_.Coordinate(side)));
    // The form hands over a value in inches for lengths, but TakeTyped() wants the number as
    // typed, so that it can be read again in another unit. Hence the division by the scale.
    form.Measure(item,
                 {*this, [=, this] { return Entry(side); },
                  [=, this, &field](double value) { TakeTyped(side, value / ScaleOf(side), field); }},
                 {*this, [=, this] { return units.Coordinate(side); },
                  [=, this, &field](int unit) { SetUnit(side, unit, field); }});
  }
  if (!form.Dialog().FindSubView<TImageResUnit>("resU"_code)) return;
  form.Measure("resU"_code,
               {*this, [this] { return resolution_; }, [this](double value) { SetResolution(value); }},
               resolutionUnit);
}

std::optional<LengthUnit> SizeEntries::UnitOf(Orientation side) const {
  // Items below the leading units' own number give a negative result, which stands for percent.
  const int unit = units.Coordinate(side) - static_cast<int>(leading_);
  return unit < 0 ? std::nullopt : std::optional(static_cast<LengthUnit>(unit));
}

void SizeEntries::SetUnits(LengthUnit unit) {
  units.v = units.h = static_cast<int>(leading_) + static_cast<int>(unit);
}

double SizeEntries::ScaleOf(Orientation side) const {
  return ScaleToInches(UnitOf(side).value_or(LengthUnit::kPixels)).scale;
}

// How many pixels one unit of the entry makes: the resolution for lengths, 1 for pixels, and for
// percent a hundredth of the original, so 8 for a side of 800.
double SizeEntries::PixelsPerUnit(Orientation side) const {
  if (IsLength(side)) return resolution_;
  return UnitOf(side) ? 1 : original_.Coordinate(side) / 100;
}

double SizeEntries::Entry(Orientation side) const {
  return pixels_.Coordinate(side) / PixelsPerUnit(side);
}

void SizeEntries::SetEntry(Orientation side, double value) {
  // The pixels stay and the resolution gives way: 600 pixels entered as 2 inches make 300 per
  // inch.
  if (link_ == Link::kPixels && IsLength(side)) return ChangeResolution(original_.Coordinate(side) / value);
  // Relies on the order of Link, from loose to tight.
  link_ = std::min(link_, Link::kProportions);

  const double pixels = value * PixelsPerUnit(side);
  const double scale = pixels / original_.Coordinate(side);
  // Scales from the original, not from the current size, so repeated entries don't add up errors.
  // With 800 by 600, a width of 400 gives a height of 300.
  if (link_ == Link::kProportions) pixels_ = {original_.v * scale, original_.h * scale};
  pixels_.Coordinate(side) = pixels;
}

// Each digit starts from what there was before the first one. The number that was shown for the original size
// stands for just that size, however it was rounded.
void SizeEntries::TakeTyped(Orientation side, double number, const TImageSizeUnit& field) {
  if (typed_.Coordinate(side) == 0) {
    linkBeforeTyping_ = link_;
    resolutionBeforeTyping_ = resolution_;
  }
  // The first digit of "800" pixels has already loosened the link and shrunk the photo to 8
  // pixels. This restores both before the next digit. SetLink() also clears typed_, so it must
  // come before the new number is stored.
  if (linkBeforeTyping_ == Link::kPixels) {
    SetLink(Link::kPixels);
    resolution_ = resolutionBeforeTyping_;
  }
  // With linked sides, this entry also decides the other side, whose typed number no longer holds.
  if (link_ != Link::kNone) typed_ = {};
  typed_.Coordinate(side) = number;
  const double original = original_.Coordinate(side) / PixelsPerUnit(side);
  // If 1000 pixels at 300 per inch show as 3.333, that number gives 1000 again and not 999.9.
  SetEntry(side, field.Shows(original) ? original : number * ScaleOf(side));
}

// A number that was typed is meant in the unit that is chosen next; any other is converted.
void SizeEntries::SetUnit(Orientation side, int unit, const TImageSizeUnit& field) {
  // Must come first, as TakeTyped() reads the new unit. A typed 5 that goes from pixels to inches
  // at 300 per inch becomes 1500 pixels.
  units.Coordinate(side) = unit;
  if (const double number = typed_.Coordinate(side)) TakeTyped(side, number, field);
}

void SizeEntries::SetResolution(double pixelsPerInch) {
  // With fixed pixels a new resolution changes the lengths, so typed ones are void. SetEntry()
  // calls ChangeResolution() directly to keep them.
  if (link_ == Link::kPixels) typed_ = {};
  ChangeResolution(pixelsPerInch);
}

void SizeEntries::ChangeResolution(double pixelsPerInch) {
  const double before = resolution_;
  resolution_ = std::clamp(pixelsPerInch, kCoarsestResolution, kFinestResolution);
  const bool areBothLengths = IsLength(Orientation::kVertical) && IsLength(Orientation::kHorizontal);
  // If only one of two proportional sides is a length, rescaling it alone would distort the photo,
  // so the pixels stay.
  if (link_ == Link::kPixels || (link_ == Link::kProportions && !areBothLengths)) return;
  for (const Orientation side : {Orientation::kVertical, Orientation::kHorizontal}) {
    // Keeps the length: 2 inches go from 200 pixels at 100 per inch to 600 at 300.
    if (IsLength(side)) pixels_.Coordinate(side) *= resolution_ / before;
  }
}

void SizeEntries::SetLink(Link link) {
  if (link > link_) pixels_ = original_;
  link_ = link;
  typed_ = {};
}

void SizeEntries::SetPixels(LongPoint pixels) {
  // original_ keeps the former size, to which percentages and a tighter link still refer.
  pixels_ = {double(pixels.v), double(pixels.h)};
  SetUnits(static_cast<LengthUnit>(GetPreferences().rulerUnit));
  link_ = Link::kNone;
  typed_ = {};
}

std::optional<ImageSize> SizeEntries::Result() const {
  // Checked before the conversion to int, which a huge entry could overflow. Sides that round to 0
  // become 1 below.
  if (std::round(std::max(pixels_.v, pixels_.h)) > kMaxImageSide) return std::nullopt;
  const auto whole = [](double pixels) { return std::max(1, static_cast<int>(std::lround(pixels))); };
  return ImageSize{{whole(pixels_.v), whole(pixels_.h)}, RoundToFixed(resolution_), resolutionUnit};
}
