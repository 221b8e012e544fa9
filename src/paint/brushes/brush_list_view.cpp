#include "paint/brushes/brush_list_view.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "codes/paint.h"
#include "foundation/resources/resources.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/windows/alert.h"
#include "graphics/drawing/pictures.h"
#include "graphics/drawing/smooth_shapes.h"
#include "paint/brushes/brush_set.h"
#include "platform/look.h"

namespace {

constexpr LongPoint kBrushGrid = {3, 6};
constexpr int32_t kPictureSide = 30;
constexpr int kBrushCount = std::ssize(kBrushes);

// Not to scale, but larger for every larger brush.
platform::Image PictureOfBrush(int diameter, bool isSoft, double ratio) {
  platform::Image picture({kPictureSide, kPictureSide}, ratio);
  const double radius = ratio * (1.2 + 2.1 * std::log(diameter));
  const LongPoint size = picture.DeviceSize();
  for (int32_t v = 0; v < size.v; ++v) {
    for (int32_t h = 0; h < size.h; ++h) {
      const double depth = radius - std::hypot(v + 0.5 - size.v / 2.0, h + 0.5 - size.h / 2.0);
      const double ramp = std::clamp(isSoft ? depth / (0.85 * radius) : depth + 0.5, 0.0, 1.0);
      picture.Row(v)[h] = static_cast<platform::Pixel>(std::lround(220 * ramp * ramp * (3 - 2 * ramp))) << 24;
    }
  }
  return picture;
}

}  // namespace

void TBrushListView::SetChoice(std::optional<int> index) {
  if (std::exchange(choice_, index) != index) InvalidateAll();
}

void TBrushListView::SetSoftEdges(bool hasSoftEdges) {
  if (std::exchange(hasSoftEdges_, hasSoftEdges) != hasSoftEdges) InvalidateAll();
}

LongRect TBrushListView::CellRect(int index) const {
  const LongPoint cell = {Size().v / kBrushGrid.v, Size().h / kBrushGrid.h};
  return LongRect::At({index / kBrushGrid.h * cell.v, index % kBrushGrid.h * cell.h}, cell);
}

void TBrushListView::Draw(GraphicsPort& port, const LongRect&) {
  namespace look = platform::look;
  const double ratio = port.ToDevice(LongRect::OfSize({100, 100})).Width() / 100.0;
  for (int index = 0; index < kBrushCount; ++index) {
    const auto [diameter, isSoft] = kBrushes[index];
    const LongRect cell = CellRect(index).InsetByPoint({1, 1});
    if (index == choice_) {
      FillRoundedRect(port, cell, look::kFieldCorner, ToRGB16Color(look::kAccent));
      FillRoundedRect(port, cell.InsetByPoint({1, 1}), look::kFieldCorner - 1, ToRGB16Color(look::kTint));
    }
    const LongRect picture = LongRect::At({cell.top + 2, cell.left + (cell.Width() - kPictureSide) / 2},
                                          {kPictureSide, kPictureSide});
    DrawPicture(port, PictureOfBrush(diameter, isSoft && hasSoftEdges_, ratio), picture);

    const std::string number = std::to_string(diameter);
    const int32_t left = cell.left + (cell.Width() - MeasureLabel(number)) / 2;
    DrawLabel(port, number, {picture.bottom - 2, left, cell.bottom - 1, cell.right},
              {.color = index == choice_ ? look::kText : look::kSoft});
  }
}

void TBrushListView::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  if (event.button != platform::MouseButton::kLeft) return;
  for (int index = 0; index < kBrushCount; ++index) {
    if (!CellRect(index).ContainsPoint(point)) continue;
    SetChoice(index);
    return HandleEvent(kEventBrushChosen, this);
  }
}

void TBrushListView::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  for (int index = 0; index < kBrushCount; ++index) {
    const std::string name = GetIndexedString(kBrushes[index].isSoft ? kTextSoftBrush : kTextHardBrush);
    parts.push_back({.name = ExpandParamText(name, {std::to_string(kBrushes[index].diameter)}),
                     .role = platform::NamedPart::Role::kRadioButton,
                     .bounds = CellRect(index),
                     .checked = index == choice_});
  }
}
