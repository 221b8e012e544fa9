/*
 * Turns typed text and its settings into a mask source whose pixels tell how much ink covers them.
 * A typesetter decodes the text, lays out one line after another around an origin and yields
 * outlines with whole-pixel bounds. The mask source takes these shapes once, while it is built,
 * and needs neither the typesetter nor the settings afterwards. Hollow letters become two lists:
 * strokes, and the solid letters to take away from them. Rendering goes piece by piece in
 * parallel, which works because it only reads those lists.
 */
#include "tools/type/text_mask.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <string_view>
#include <utility>
#include <vector>

#include "core/failure.h"
#include "foundation/text/text.h"
#include "pixels/flat_buffer.h"
#include "pixels/image_limits.h"
#include "pixels/tile_iterator.h"
#include "platform/typeface.h"

namespace {

using platform::Outline;

constexpr double kMostLeading = 4000;
constexpr double kMostSpacing = 3200;
constexpr int kSizesPerLineWidth = 30;

// Some joined letters or an underline. Each is filled by itself, since contours that overlap may run opposite
// ways.
struct InkShape {
  // Rounded outwards, so that a pixel which is only partly covered still lies inside: an outline
  // from 10.2 to 14.1 gets the bounds 10 to 15.
  explicit InkShape(Outline shape) : outline(std::move(shape)) {
    const RealRect exact = outline.Bounds();
    bounds = {int32_t(std::floor(exact.top)), int32_t(std::floor(exact.left)),
              int32_t(std::ceil(exact.bottom)), int32_t(std::ceil(exact.right))};
  }

  Outline outline;
  LongRect bounds;
};

Outline OutlineOfRect(const RealRect& rect) {
  Outline outline;
  outline.MoveTo(rect.TopLeft());
  outline.LineTo({rect.top, rect.right});
  outline.LineTo(rect.BottomRight());
  outline.LineTo({rect.bottom, rect.left});
  outline.LineTo(rect.TopLeft());
  return outline;
}

// Sets lines from left to right in pixels, and turns them afterwards if they are to run downwards.
class Typesetter {
public:
  // Keeps a reference to the settings, which must therefore outlive it. All lengths go through
  // unit_: 12 points at 2 pixels per point give a size_ of 24, while 12 pixels stay 12. The size
  // never falls below one pixel.
  Typesetter(const TypeSettings& settings, double pixelsPerPoint, RealPoint origin)
      : settings_(settings),
        face_(settings.fontName,
              settings.style & kFaceBold ? platform::FontWeight::kBold : platform::FontWeight::kRegular,
              (settings.style & kFaceItalic) != 0),
        unit_(settings.inPoints ? pixelsPerPoint : 1),
        size_(std::max(std::round(settings.size * unit_), 1.0)),
        origin_(origin) {}

  std::vector<InkShape> SetText() const {
    std::vector<InkShape> shapes;
    const std::u32string text = DecodeUtf8(settings_.text);
    double baseline = 0;
    for (const auto line : std::views::split(text, U'\r')) {
      SetLine(std::u32string_view(line.begin(), line.end()), baseline, shapes);
      // An empty line moves the baseline too, so "A\r\rB" puts B two steps below A.
      baseline += LineStep();
    }
    return shapes;
  }

  // Of hollow letters; 0 for solid ones.
  double RimWidth() const { return settings_.style & kFaceOutline ? LineWidth() : 0; }

private:
  // Serves both the underline and the rim of hollow letters. It is never below one pixel: size 24
  // gives 0 + 1 = 1, size 200 gives 6 + 1 = 7.
  double LineWidth() const { return std::floor(size_ / kSizesPerLineWidth) + 1; }
  // The setting counts tenths, so 20 at one pixel per unit adds 2 pixels between letters.
  double Spacing() const { return std::clamp(settings_.spacing * unit_ / 10, -kMostSpacing, kMostSpacing); }

  double LineStep() const {
    if (settings_.leading != 0) return std::min(std::round(settings_.leading * unit_), kMostLeading);
    const platform::TypefaceMetrics& metrics = face_.Metrics();
    return std::ceil((metrics.ascent + metrics.descent + metrics.leading) * size_);
  }

  // The part of a line's length that lies before the origin; it applies across or downwards alike,
  // since lines are turned only later.
  double ShareBeforeOrigin() const {
    switch (settings_.alignment) {
      case TypeAlignment::kCentre:
      case TypeAlignment::kMiddle: return 0.5;
      case TypeAlignment::kRight:
      case TypeAlignment::kBottom: return 1;
      default: return 0;
    }
  }

  // Where each letter starts, and then where the last one ends.
  std::vector<double> PositionsOf(const std::vector<platform::Glyph>& line) const {
    std::vector<double> positions = {0};
    for (const platform::Glyph& glyph : line) {
      double advance = glyph.advance * size_;
      // A rim sticks out on both sides of a letter, or of a run of joined letters, so room for two
      // is added once, at the run's end.
      if (!glyph.joinsNext) advance += 2 * RimWidth();
      if (!glyph.joinsNext && &glyph != &line.back()) advance += Spacing();
      // Spacing may be strongly negative, but a letter never starts before the one it follows.
      positions.push_back(positions.back() + std::max(advance, 0.0));
    }
    return positions;
  }

  void SetLine(std::u32string_view text, double baseline, std::vector<InkShape>& shapes) const {
    const std::vector<platform::Glyph> line = face_.SetLine(text, platform::Kerning::kOfFont);
    const std::vector<double> positions = PositionsOf(line);
    const double length = positions.back();
    const RealPoint start = {baseline, -length * ShareBeforeOrigin()};
    const auto add = [&](const Outline& outline) {
      if (outline.IsEmpty()) return;
      shapes.emplace_back(outline.Mapped([&](RealPoint point) { return InImage(start + point); }));
    };

    Outline joined;
    for (size_t index = 0; index < line.size(); ++index) {
      // The outline moves in by one rim, so that the rim's outer edge, not the letter's, falls on
      // the letter's position.
      joined.Append(line[index].outline.Mapped([&](RealPoint point) { return point * size_; }),
                    {0, positions[index] + RimWidth()});
      // Joined letters gather in one outline until the run ends; the exchange hands it over and
      // leaves an empty one for the next run.
      if (!line[index].joinsNext) add(std::exchange(joined, {}));
    }
    // Blanks have a length though they have no outlines, so a line of spaces is still underlined,
    // while an empty line is not.
    if (settings_.style & kFaceUnderline && length > 0) {
      const double below = std::max(std::round(face_.Metrics().underlineOffset * size_), 1.0);
      add(OutlineOfRect({below, 0, below + LineWidth(), length}));
    }
  }

  // Relies on the order of TypeAlignment, where the downward ones start at kTop. Turning makes the
  // distance along the line the vertical one. With ascent 0.9, descent 0.2 and size 100, middle is
  // -35, so heights from -90 to 20 land from 55 to -55 around the origin. A larger baseline lands
  // further left.
  RealPoint InImage(RealPoint point) const {
    if (settings_.alignment < TypeAlignment::kTop) return origin_ + point;
    const double middle = std::round((face_.Metrics().descent - face_.Metrics().ascent) * size_ / 2);
    return origin_ + RealPoint{point.h, middle - point.v};
  }

  const TypeSettings& settings_;
  platform::Typeface face_;
  double unit_;
  double size_;
  RealPoint origin_;
};

// The rows of the piece, without gaps.
std::vector<uint8_t> CoverageOfAll(const std::vector<InkShape>& shapes, const LongRect& piece) {
  std::vector<uint8_t> all(size_t(piece.Height()) * piece.Width());
  const Plane plane = {all.data(), piece.Width()};
  for (const InkShape& shape : shapes) {
    const LongRect part = IntersectLongRects(shape.bounds, piece);
    if (part.IsEmpty()) continue;
    const std::vector<uint8_t> coverage = platform::CoverageOf(shape.outline, part);
    // Both rectangles are in image coordinates, whereas the plane starts at the piece's corner.
    const Plane to = plane.From(part.TopLeft() - piece.TopLeft());
    for (int32_t v = 0; v < part.Height(); ++v) {
      const uint8_t* from = &coverage[size_t(v) * part.Width()];
      // The larger share wins, so that overlapping shapes neither add up past 255 nor cut holes in
      // each other.
      std::transform(from, from + part.Width(), to.Row(v), to.Row(v),
                     [](uint8_t a, uint8_t b) { return std::max(a, b); });
    }
  }
  return all;
}

class TTextMaskSource final : public TMaskSource {
public:
  // Throws silently when no line left any shape, so the other methods can count on ink_ holding at
  // least one.
  TTextMaskSource(const Typesetter& typesetter, AntiAlias antiAlias)
      : ink_(typesetter.SetText()), antiAlias_(antiAlias) {
    if (ink_.empty()) RaiseFailure(kErrSilent);
    if (typesetter.RimWidth() == 0) return;
    // A stroke lies half inside the contour and half outside. It is made twice as wide as the rim,
    // and the letter itself is taken away when rendering: a rim of 7 needs a stroke of 14, of
    // which the outer 7 remain.
    holes_ = std::exchange(ink_, {});
    for (const InkShape& hole : holes_) {
      ink_.emplace_back(platform::StrokeOf(hole.outline, 2 * typesetter.RimWidth()));
    }
  }

  LongRect GetSourceBounds() const override {
    LongRect bounds = ink_.front().bounds;
    for (const InkShape& shape : ink_) bounds = bounds.Union(shape.bounds);
    const LongPoint size = {std::min(bounds.Height(), kMaxImageSide),
                            std::min(bounds.Width(), kMaxImageSide)};
    // Half of what is too much goes from each side. A width of 40000 where 30000 is the most moves
    // the left edge in by 5000.
    const LongPoint excess = bounds.Size() - size;
    return LongRect::At(bounds.TopLeft() + LongPoint{excess.v / 2, excess.h / 2}, size);
  }

  void RenderInto(TPixelBuffer& mask) const override {
    // The pieces cover only the source's bounds, so whatever the mask has beyond them must be
    // cleared first.
    mask.Fill(0);
    ForEachPieceInParallel(TTileIterator(mask, GetSourceBounds()), Progress::kShown,
                           [&](const LongRect& piece) {
                             const std::vector<uint8_t> coverage = RenderPiece(piece);
                             StorePlaneInPixelBuffer(mask, piece, ConstPlane{coverage.data(), piece.Width()});
                           });
  }

private:
  std::vector<uint8_t> RenderPiece(const LongRect& piece) const {
    std::vector<uint8_t> coverage = CoverageOfAll(ink_, piece);
    if (!holes_.empty()) {
      // On a letter's edge both lists have partial shares, so 255 of ink less 100 of hole leaves
      // 155. Inside the letter the difference can fall below 0 and is held there.
      std::ranges::transform(coverage, CoverageOfAll(holes_, piece), coverage.begin(),
                             [](uint8_t ink, uint8_t hole) { return uint8_t(std::max(ink - hole, 0)); });
    }
    // Comes after the subtraction, so that rims are cut to 0 or 255 as well.
    if (antiAlias_ == AntiAlias::kNo) {
      for (uint8_t& share : coverage) share = share < 128 ? 0 : 255;
    }
    return coverage;
  }

  std::vector<InkShape> ink_;
  std::vector<InkShape> holes_;
  AntiAlias antiAlias_;
};

}  // namespace

// The temporary typesetter, with its reference to the settings, lasts just long enough for the
// constructor to take the shapes out of it.
MaskSourceRef NewTextMaskSource(const TypeSettings& settings, double pixelsPerPoint, RealPoint origin) {
  return MakeCounted<TTextMaskSource>(Typesetter(settings, pixelsPerPoint, origin),
                                      settings.antiAlias ? AntiAlias::kYes : AntiAlias::kNo);
}
