#include "paint/brushes/brush_outline.h"

#include <cmath>
#include <numbers>
#include <optional>

#include "codes/tools/base.h"
#include "document/view/contour_overlay.h"
#include "document/view/image_view.h"
#include "document/view/view_hooks.h"
#include "framework/features/features.h"
#include "graphics/drawing/pictures.h"
#include "paint/strokes/stroke_path.h"
#include "platform/cursor.h"

namespace {

// Diameters on the screen.
constexpr double kSmallestOutline = 5;
constexpr double kLargestWithoutCross = 64;

struct Circle {
  RealPoint centre;
  double diameter = 0;

  friend bool operator==(const Circle&, const Circle&) = default;
};

struct BrushOutline {
  TWeakRef<TImageView> view;
  Circle circle;
  std::optional<TContourOverlay> contour;
};

BrushOutline& GetBrushOutline() {
  return GetFeatures().Shared<BrushOutline>();
}

// Through the outermost pixels that the circle covers.
void DrawCircle(BitPlane to, const LongRect& area, const Circle& circle, int magnification) {
  const double scale = magnification > 0 ? magnification : -1.0 / magnification;
  const RealPoint centre = circle.centre * scale;
  const double radius = circle.diameter * scale / 2 - 0.5;
  const auto put = [&](double v, double h) {
    const LongPoint pixel = PixelAt(centre + RealPoint{v, h});
    if (area.ContainsPoint(pixel)) to.Put(pixel - area.TopLeft(), true);
  };
  const int steps = static_cast<int>(std::lround(radius / std::numbers::sqrt2));
  for (int along = -steps; along <= steps; ++along) {
    const double away = std::sqrt(std::max(0.0, radius * radius - along * along));
    for (const double side : {-away, away}) {
      put(along, side);
      put(side, along);
    }
  }
}

}  // namespace

bool ShowBrushOutlineCursor(TImageView& view, RealPoint centre, int diameter) {
  const double onScreen = view.GetZoom().ImageToViewReal({0, static_cast<double>(diameter)}).h;
  if (onScreen < kSmallestOutline) {
    HideBrushOutlineCursor();
    return false;
  }
  // In a large circle the pointer would be lost.
  onScreen > kLargestWithoutCross ? SetCursorById(kCursorPrecise)
                                  : platform::SetCursor(platform::StandardCursor::kHidden);

  BrushOutline& outline = GetBrushOutline();
  const Circle circle = {centre, static_cast<double>(diameter)};
  if (outline.view.Get() == &view && outline.circle == circle) return true;
  if (outline.view.Get() != &view) outline.contour.emplace(view);
  outline.view = &view;
  outline.circle = circle;
  outline.contour->Show([&outline](BitPlane to, const LongRect& area, int magnification) {
    DrawCircle(to, area, outline.circle, magnification);
  });
  return true;
}

void MoveBrushOutlineCursor(RealPoint centre) {
  BrushOutline& outline = GetBrushOutline();
  if (!outline.view || outline.circle.centre == centre) return;
  outline.circle.centre = centre;
  outline.contour->Update();
}

void HideBrushOutlineCursor() {
  GetBrushOutline().view = nullptr;
  GetBrushOutline().contour.reset();
}

void InstallBrushOutline(Features& features) {
  const BrushOutline& outline = features.Shared<BrushOutline>();
  features.Listen(GetImageViewSignals().pointerLeft, [&outline](TImageView& view) {
    if (outline.view.Get() == &view) HideBrushOutlineCursor();
  });
}
