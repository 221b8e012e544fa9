/*
 * Measures and moves what a source holds. Words are kept as text with a matrix from ems, so their
 * outline, size and angle are worked out from that matrix when asked for, while shapes and windows
 * hold their outlines and have the points themselves mapped.
 */
#include "template_compiler/source.h"

#include <cmath>
#include <numbers>

namespace template_compiler {

platform::Outline Mapped(const platform::Outline& outline, const AffineMatrix& matrix) {
  return outline.Mapped([&](RealPoint point) { return matrix.Apply(point); });
}

RealRect TightBounds(const platform::Outline& outline) {
  constexpr int kCurveSteps = 24;
  platform::Outline flat;
  const RealPoint* point = outline.Points().data();
  // A curve takes three points and starts from the one before them, point[-1], so it can't be the
  // first step. Halfway, the weights are 1/8, 3/8, 3/8 and 1/8: heights 0, 1, 1, 0 reach 0.75, not
  // 1.
  for (const platform::Outline::Step step : outline.Steps()) {
    if (step != platform::Outline::Step::kCurve) {
      flat.LineTo(*point++);
      continue;
    }
    for (int index = 1; index <= kCurveSteps; ++index) {
      const double t = static_cast<double>(index) / kCurveSteps;
      const double u = 1 - t;
      flat.LineTo(point[-1] * (u * u * u) + point[0] * (3 * u * u * t) + point[1] * (3 * u * t * t) +
                  point[2] * (t * t * t));
    }
    point += 3;
  }
  return flat.Bounds();
}

platform::Outline Words::Outline() const {
  return Mapped(face->OutlineOf(text, alignment), fromEms);
}

double Words::Size() const {
  return std::hypot(fromEms.a, fromEms.b);
}

double Words::Angle() const {
  // Heights grow downwards, hence the minus: a = 0 and b = -12 is text that climbs, at 90 degrees.
  return -std::atan2(fromEms.b, fromEms.a) * 180 / std::numbers::pi;
}

Item Item::Mapped(const AffineMatrix& matrix) const {
  Item item = *this;
  // The words' own matrix applies first, then the new one.
  if (auto* words = std::get_if<Words>(&item.what)) words->fromEms = words->fromEms.Concat(matrix);
  if (auto* shape = std::get_if<ArtworkShape>(&item.what))
    shape->outline = template_compiler::Mapped(shape->outline, matrix);
  if (auto* window = std::get_if<Window>(&item.what))
    window->outline = template_compiler::Mapped(window->outline, matrix);
  return item;
}

RealRect Item::Bounds() const {
  if (const auto* words = std::get_if<Words>(&what)) return words->Outline().Bounds();
  if (const auto* window = std::get_if<Window>(&what)) return TightBounds(window->outline);
  return std::get<ArtworkShape>(what).outline.Bounds();
}

std::string Source::Attribute(std::string_view name) const {
  const auto found = attributes.find(name);
  // A missing attribute and an empty one look alike here; ask attributes.contains to tell them
  // apart.
  return found == attributes.end() ? std::string() : found->second;
}

}  // namespace template_compiler
