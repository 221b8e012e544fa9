/*
 * Puts a laid-out wording in its place on a photo and makes changed copies of it. The layout is in
 * ems; EmsToPoints sizes, turns and shifts it into points, and a resolution takes points to
 * pixels. Moves go through With, while new corners and matrices go through Fitted, which turns a
 * matrix back into fields. Layout and outline are worked out at first use and then kept.
 */
#include "text/items/real_text_item.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "document/image/image_document.h"
#include "document/image/image_size.h"
#include "document/shapes/draw_words.h"

namespace {

constexpr double kRadiansPerDegree = std::numbers::pi / 180;

// Counts from 1; With replaces a copy's new number by that of its source.
uint64_t NewItemIdentity() {
  static uint64_t latest = 0;
  return ++latest;
}

RealPoint OriginInPoints(const TextFields& fields) {
  return {FixedToReal(fields.origin.v), FixedToReal(fields.origin.h)};
}

LongPoint ToFixedPoint(RealPoint point) {
  return Round(point * kFixedOne);
}

AffineMatrix EmsToPoints(const TextFields& fields) {
  const double cosine = std::cos(fields.rotation * kRadiansPerDegree);
  const double sine = std::sin(fields.rotation * kRadiansPerDegree);
  const double width = fields.size * FixedToReal(fields.widthScale);
  const double height = fields.size * FixedToReal(fields.heightScale);
  const RealPoint origin = OriginInPoints(fields);
  // v grows downwards, so an anticlockwise turn needs the minus: at 90 degrees and 40 points, one
  // em to the right goes 40 points up.
  return {cosine * width, -sine * width, sine * height, cosine * height, origin.h, origin.v};
}

RealPoint MiddleOf(const RealRect& rect) {
  return (rect.TopLeft() + rect.BottomRight()) * 0.5;
}

}  // namespace

int16_t PercentOfScale(Fixed scale) {
  return PinToShort(static_cast<int32_t>(std::lround(FixedToReal(scale) * 100)));
}

Fixed ScaleOfPercent(int32_t percent) {
  return RealToFixed(percent / 100.0);
}

TRealTextItem::TRealTextItem(TextFields fields) : fields_(std::move(fields)), identity_(NewItemIdentity()) {}

const TextLayout& TRealTextItem::Layout() const {
  if (!layout_) layout_ = std::make_shared<const TextLayout>(LayOutText(fields_.wording));
  return *layout_;
}

RealQuad TRealTextItem::Corners(Fixed resolution) const {
  const AffineMatrix toPixels = EmsToPoints(fields_).Concat(PointsToPixels(resolution));
  const auto [top, left, bottom, right] = Layout().bounds;
  // WithCorners counts on this order: 0 to 1 is the width, 0 to 3 the height.
  return {toPixels.Apply({top, left}), toPixels.Apply({top, right}), toPixels.Apply({bottom, right}),
          toPixels.Apply({bottom, left})};
}

TextItemRef TRealTextItem::With(TextFields fields) const {
  const auto later = std::make_shared<TRealTextItem>(std::move(fields));
  later->identity_ = identity_;
  // The outline depends on size and place too, so only the layout is handed on, and not one made
  // with an older set of fonts.
  if (later->fields_.wording == fields_.wording && layout_ && layout_->versionOfFaces == VersionOfFaces())
    later->layout_ = layout_;
  return later;
}

TextItemRef TRealTextItem::MovedBy(RealPoint pixels, Fixed resolution) const {
  TextFields fields = fields_;
  fields.origin = ToFixedPoint(OriginInPoints(fields) + PixelsToPoints(resolution).Apply(pixels));
  return With(std::move(fields));
}

TextItemRef TRealTextItem::CentredOn(RealPoint pixel, Fixed resolution) const {
  return MovedBy(pixel - QuadCentre(Corners(resolution)), resolution);
}

TextItemRef TRealTextItem::WithCorners(const RealQuad& corners, Fixed resolution) const {
  const RealRect& bounds = Layout().bounds;
  // Empty bounds have no width or height to divide by.
  if (bounds.IsEmpty()) return With(fields_);
  const RealPoint across = (corners[1] - corners[0]) * (1 / bounds.Width());
  const RealPoint down = (corners[3] - corners[0]) * (1 / bounds.Height());
  // Brings the top left of the bounds to 0, stretches to the corners, then goes on to points.
  // Corner 2 plays no part.
  return Fitted(AffineMatrix::Translation(-bounds.TopLeft())
                    .Concat({across.h, across.v, down.h, down.v, corners[0].h, corners[0].v})
                    .Concat(PixelsToPoints(resolution)));
}

const platform::Outline& TRealTextItem::GetOutline() const {
  if (!outline_) {
    const AffineMatrix toPoints = EmsToPoints(fields_);
    outline_ = Layout().outline.Mapped([&](RealPoint point) { return toPoints.Apply(point); });
  }
  return *outline_;
}

TPathRef TRealTextItem::Mapped(const AffineMatrix& matrix) const {
  return Fitted(EmsToPoints(fields_).Concat(matrix));
}

TextItemRef TRealTextItem::Fitted(const AffineMatrix& emsToPoints) const {
  const RealPoint across = {emsToPoints.b, emsToPoints.a};
  const RealPoint down = {emsToPoints.d, emsToPoints.c};
  const LongPoint scales = ToFixedPoint(RealPoint{Length(down), Length(across)} * (1.0 / fields_.size));
  // A side that rounds to nothing could not be scaled up again.
  if (scales.v == 0 || scales.h == 0) return With(fields_);

  TextFields fields = fields_;
  fields.widthScale = scales.h;
  // Lengths have no sign, so a mirroring shows only in the cross product; it is put on the height.
  fields.heightScale = CrossProduct(across, down) < 0 ? -scales.v : scales.v;
  // atan2 gives -180 to 180; adding 360 and taking the remainder makes -30 into 330 and keeps 0 at
  // 0.
  fields.rotation =
      static_cast<int16_t>((std::lround(std::atan2(-across.v, across.h) / kRadiansPerDegree) + 360) % 360);
  // From a zero origin, the difference below is the shift that brings the middle to where the
  // matrix puts it. So a rounded angle or a dropped slant leaves the middle in place, not the
  // aligned point.
  fields.origin = {};
  const RealPoint middle = MiddleOf(Layout().bounds);
  fields.origin = ToFixedPoint(emsToPoints.Apply(middle) - EmsToPoints(fields).Apply(middle));
  return With(std::move(fields));
}

TextItemRef FindRealTextAt(const TImageDocument& document, RealPoint pixel) {
  if (!AreWordsShown(document)) return nullptr;
  const TPathList& paths = PathsOf(document);
  // Words later in the list lie over earlier ones, so the search runs backwards.
  for (auto path = paths.rbegin(); path != paths.rend(); ++path) {
    const auto item = std::dynamic_pointer_cast<const TRealTextItem>(*path);
    if (item && QuadContains(item->Corners(document.Resolution()), pixel)) return item;
  }
  return nullptr;
}
