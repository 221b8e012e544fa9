/*
 * Paints gradients and a colour swatch, and turns presses on them into events. For a ramp, Draw
 * asks the subclass for the pixels of just the area to redraw; LevelAt maps a column to a level,
 * which the colouring turns into a colour. A patch leads mouse and keyboard alike to Press, which
 * lets a picker change the colour before it reports the hit.
 */
#include "framework/controls/color_controls.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <utility>

#include "codes/framework/controls.h"
#include "framework/controls/static_text.h"
#include "framework/windows/input_routing.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "platform/controls/buttons.h"
#include "platform/look.h"

void TRampView::Draw(GraphicsPort& port, const LongRect& area) {
  platform::Image pixels(area.Size());
  FillPixels(area, pixels);
  DrawPicture(port, pixels, area);
}

void TRampView::DoMouseCommand(LongPoint, const platform::MouseEvent& event) {
  TInputEventRecord record(event);
  HandleEvent(kEventRampHit, this, &record);
}

void TBandRamp::SetColoring(Coloring coloring) {
  coloring_ = std::move(coloring);
  InvalidateAll();
}

void TBandRamp::SetAscending(bool ascending) {
  ascending_ = ascending;
  InvalidateAll();
}

uint8_t TBandRamp::LevelAt(int32_t column) const {
  // Dividing by the number of the last column puts the end level exactly on the last pixel; max
  // keeps a view one pixel wide from dividing by zero. In a descending ramp 3 wide, column 1 gives
  // 255 - 127.5, rounded to 128.
  const double rise = 255.0 * column / std::max(Size().h - 1, 1);
  return static_cast<uint8_t>(std::lround(ascending_ ? rise : 255 - rise));
}

void TBandRamp::FillPixels(const LongRect& area, platform::Image& pixels) const {
  platform::Pixel* firstRow = pixels.Row(0);
  for (int32_t h = 0; h < area.Width(); ++h) {
    const uint8_t level = LevelAt(area.left + h);
    firstRow[h] = ToPixel(coloring_ ? coloring_(level) : ToRGB16Color(level * 0x010101u));
  }
  // A level depends on the column alone, so the colouring runs once per column and the first row
  // is copied down.
  for (int32_t v = 1; v < area.Height(); ++v) std::copy_n(firstRow, area.Width(), pixels.Row(v));
}

TColorPatch::TColorPatch(ViewRecord& record) : TNativeControl(record, kEventColorPatchHit) {
  MakeControl<platform::KeyboardButton>().onClick = [this] { Press(); };
}

void TColorPatch::SetColor(RGB16Color color) {
  color_ = color;
  InvalidateAll();
}

void TColorPatch::SetPicker(Picker picker) {
  picker_ = std::move(picker);
}

void TColorPatch::Draw(GraphicsPort& port, const LongRect&) {
  FillRectSolid(port, GetExtent(), ToRGB16Color(platform::look::kEdge));
  FillRectSolid(port, GetExtent().InsetByPoint({1, 1}), color_);
}

void TColorPatch::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  const TStaticText* label = GetName().empty() ? LabelOf(*this) : nullptr;
  char value[sizeof "#ff8000"];
  // The mask drops the bits above the colour's 24, so the text fits the seven characters of the
  // buffer.
  std::snprintf(value, sizeof value, "#%06x", ToPixel(color_) & 0xFFFFFF);
  parts.push_back({.name = label ? label->GetText() : GetName(),
                   .bounds = GetExtent(),
                   .enabled = !IsDimmed(),
                   .value = value});
}

void TColorPatch::DoMouseCommand(LongPoint, const platform::MouseEvent& event) {
  if (!IsDimmed() && event.button == platform::MouseButton::kLeft) Press();
}

void TColorPatch::Press() {
  if (picker_) {
    const TWeakRef<TColorPatch> alive = this;
    // The patch may be destroyed or given another picker while this one runs, so a copy is called,
    // and the patch is checked before its members are touched.
    const std::optional<RGB16Color> picked = Picker(picker_)(color_);
    if (!alive || !picked) return;
    SetColor(*picked);
  }
  SendHit();
}
