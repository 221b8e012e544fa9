/*
 * Draws the command entries as a grid of buttons and sends the command of the one that is clicked.
 * ShowEntries takes a copy of the list without the nameless entries; drawing, hit testing and the
 * descriptions of the parts all count buttons by their place in that copy. ButtonRect is the one
 * source of the layout, so what is drawn and what can be clicked agree. Points and sizes are given
 * with the vertical part first.
 */
#include "shell/commands_palette/commands_view.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "codes/shell/commands_palette.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/windows/alert.h"
#include "graphics/colors/color_table.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/smooth_shapes.h"
#include "platform/event_loop.h"

namespace {

namespace look = platform::look;

constexpr int32_t kCommandButtonGap = 4;
constexpr int32_t kCommandRowStep = look::kFieldHeight + kCommandButtonGap;

std::string FunctionKeyLabel(int key) {
  if (key == 0) return {};
  return ExpandParamText(GetIndexedString(key < 0 ? kTextShiftedFunctionKey : kTextFunctionKey),
                         {std::to_string(std::abs(key))});
}

RGB16Color ButtonFace(int color) {
  const ColorTableRecord faces = GetColorTableById(kColorTableCommandButtons);
  // A color number outside the table, negative ones included, falls back to the first face.
  return faces[color >= 0 && color < std::ssize(faces) ? size_t(color) : 0];
}

}  // namespace

// The width with which the view is created sets the width of one column for good. A view 104 wide
// has columns of 100, and asks for 304 when it shows three.
TCommandsView::TCommandsView(ViewRecord& record)
    : TView(record), columnWidth_(Size().h - kCommandButtonGap) {}

void TCommandsView::ShowEntries(const CommandEntries& entries, int columns) {
  // Being a copy, the buttons do not follow later changes of the caller's list until this is
  // called again.
  buttons_ = entries;
  std::erase_if(buttons_, [](const CommandEntry& entry) { return entry.name.empty(); });
  columns_ = columns;
  InvalidateAll();
}

LongPoint TCommandsView::PreferredSize() const {
  // Rounds up, so 9 buttons in 2 columns need (9 + 2 - 1) / 2 = 5 rows. An empty grid keeps the
  // height of one row.
  const int rows = std::max((int(buttons_.size()) + columns_ - 1) / columns_, 1);
  // Each cell has its gap at the top and left; the extra one closes the grid at the bottom and
  // right.
  return {rows * kCommandRowStep + kCommandButtonGap, columns_ * columnWidth_ + kCommandButtonGap};
}

LongRect TCommandsView::ButtonRect(size_t button) const {
  // Buttons run along the rows: with 2 columns, button 5 is in row 2, column 1, both counted from
  // 0.
  const LongPoint corner = {int(button) / columns_ * kCommandRowStep, int(button) % columns_ * columnWidth_};
  return LongRect::At(corner, {kCommandRowStep, columnWidth_})
      .PlusSides({kCommandButtonGap, kCommandButtonGap, 0, 0});
}

// A point in a gap between buttons hits none of them.
std::optional<size_t> TCommandsView::ButtonAt(LongPoint point) const {
  for (size_t button = 0; button < buttons_.size(); ++button) {
    if (ButtonRect(button).ContainsPoint(point)) return button;
  }
  return std::nullopt;
}

void TCommandsView::Draw(GraphicsPort& port, const LongRect& area) {
  FillRectSolid(port, area, ToRGB16Color(look::kFace));
  for (size_t button = 0; button < buttons_.size(); ++button) {
    if (ButtonRect(button).Overlaps(area)) DrawButton(port, button);
  }
}

void TCommandsView::DrawButton(GraphicsPort& port, size_t button) const {
  const CommandEntry& entry = buttons_[button];
  const LongRect box = ButtonRect(button);
  // The border is a filled shape with the face laid over it, one unit smaller on each side. The
  // corner shrinks by one as well, to keep the border even around the curve.
  FillRoundedRect(port, box, look::kButtonCorner, ToRGB16Color(entry.enabled ? look::kEdge : look::kLine));
  FillRoundedRect(port, box.InsetByPoint({1, 1}), look::kButtonCorner - 1,
                  pressed_ == button ? ToRGB16Color(look::kTint) : ButtonFace(entry.color));

  const LongRect words = box.InsetByPoint({0, look::kFieldPadding});
  const std::string key = FunctionKeyLabel(entry.key);
  // The key label is measured first and stands at the right; the name gets what is left, less a
  // gap, so the two do not overlap.
  const int32_t keyLeft = words.right - MeasureLabel(key);
  DrawLabel(port, key, {words.top, keyLeft, words.bottom, box.right},
            {.color = entry.enabled ? look::kSoft : look::kOff});
  DrawLabel(port, entry.name, {words.top, words.left, words.bottom, keyLeft - look::kGap},
            {.color = entry.enabled ? look::kText : look::kOff});
}

void TCommandsView::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  for (size_t button = 0; const CommandEntry& entry : buttons_) {
    parts.push_back({.name = entry.name,
                     .bounds = ButtonRect(button++),
                     .enabled = entry.enabled,
                     .value = FunctionKeyLabel(entry.key)});
  }
}

void TCommandsView::DoMouseCommand(LongPoint point, const platform::MouseEvent& press) {
  const std::optional<size_t> button = ButtonAt(point);
  if (press.button != platform::MouseButton::kLeft || !button || !buttons_[*button].enabled) return;

  // Copied before the loop, which handles events and redraws: what is sent is the command of the
  // button that was pressed, whatever buttons_ holds by then.
  const CommandNumber command = buttons_[*button].command;
  platform::MouseEvent event;
  do {
    event = platform::NextDragEvent();
    // Only the button first pressed can light up. Dragging off it releases it, dragging back
    // presses it again, and other buttons do not react.
    const auto under = ButtonAt(ScreenToLocalPoint(event.screenPoint)) == button ? button : std::nullopt;
    if (std::exchange(pressed_, under) != under) InvalidateAll();
    UpdateNow();
  } while (event.action != platform::MouseEvent::Action::kUp);
  InvalidateAll();
  // Let go outside the button, pressed_ is empty and nothing is sent. It is cleared before the
  // command runs, so a redraw during the command shows the button up.
  if (std::exchange(pressed_, std::nullopt)) Application().DispatchMenuCommand(command, press.modifiers);
}
