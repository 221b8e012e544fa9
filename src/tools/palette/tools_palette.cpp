/*
 * Shows a grid of buttons for tools, paint colours, mask modes and screen modes. The layout isn't
 * stored: drawing, hit tests, tips and the named parts all call PlacedSlots anew, so they agree
 * with one another and with the present state of the tools. A click finds its slot and runs the
 * callback the slot carries. The one thing the panel remembers is the bounds of the slot under the
 * pointer. Changes made elsewhere arrive through listeners, which redraw the whole panel.
 */
#include "tools/palette/tools_palette.h"

#include <optional>
#include <utility>

#include "codes/tools/base.h"
#include "document/image/paint_colors.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/controls/color_controls.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window.h"
#include "graphics/drawing/smooth_shapes.h"
#include "tools/base/tool_box.h"
#include "tools/palette/mode_buttons.h"

namespace {

constexpr int kSlotColumns = 4;
constexpr LongPoint kSlotSize = {36, 36};
constexpr int32_t kSlotMargin = 6;
constexpr int32_t kGroupGap = 10;

struct PlacedSlot : ToolSlot {
  LongRect bounds;
};

// Whether the tool was current must be read before SetCurrentTool, or the click that chooses a
// tool would also count as a click on the current one. Alt goes first, so it works on a tool that
// was not yet chosen.
void ClickTool(TTool& tool, const platform::MouseEvent& event) {
  const bool wasCurrent = tool.IsCurrent();
  SetCurrentTool(tool.Id());
  if (event.modifiers.alt) {
    tool.AlternateClick();
  } else if (wasCurrent) {
    // A double click on another tool chooses it with the first click and shows its options with
    // the second.
    event.clicks == 2 ? tool.ShowOptions() : tool.Reselect();
  }
}

std::vector<ToolSlot> SlotsOfTools() {
  std::vector<ToolSlot> slots;
  for (TTool* tool : Tools().All()) {
    if (tool->Icon() == 0) continue;
    // The callback keeps a bare pointer to the tool, so a slot must not outlive it.
    slots.push_back({tool->Description().name, tool->Icon(), tool->IsEnabled(), tool->IsCurrent(),
                     [tool](const platform::MouseEvent& event) { ClickTool(*tool, event); }});
  }
  return slots;
}

// Each group starts a row of its own.
std::vector<PlacedSlot> PlacedSlots() {
  // Within a group the slots run from left to right, four to a row. The first group must not be
  // empty, because back() below needs a slot that is already placed.
  std::vector<PlacedSlot> placed;
  int32_t top = kSlotMargin;
  for (const std::vector<ToolSlot>& group :
       {SlotsOfTools(), PaintColorSlots(), MaskModeSlots(), ScreenModeSlots()}) {
    for (int index = 0; const ToolSlot& slot : group) {
      // Points are {v, h}. In the first group, index 5 falls in row 1, column 1, so its corner is
      // {6 + 36, 6 + 36} = {42, 42}.
      const LongPoint corner = {top + index / kSlotColumns * kSlotSize.v,
                                kSlotMargin + index % kSlotColumns * kSlotSize.h};
      placed.push_back({slot, LongRect::At(corner, kSlotSize)});
      ++index;
    }
    // The last slot lies in the lowest row, so six slots end at 78 and the next group starts at
    // 88. A later group that is empty adds no second gap, since the same bottom is used again.
    top = placed.back().bounds.bottom + kGroupGap;
  }
  return placed;
}

// Gives a copy, as the list it searches is gone on return. Margins, and the gaps between groups,
// give nullopt.
std::optional<PlacedSlot> SlotAt(LongPoint point) {
  for (const PlacedSlot& slot : PlacedSlots()) {
    if (slot.bounds.ContainsPoint(point)) return slot;
  }
  return std::nullopt;
}

void DrawColorSlot(GraphicsPort& port, const PlacedSlot& slot) {
  namespace look = platform::look;
  // The edge is a filled shape, and the colour covers all but one pixel around it. The caller must
  // have checked that the slot has a colour.
  FillRoundedRect(port, slot.bounds.InsetByPoint({3, 3}), look::kButtonCorner, ToRGB16Color(look::kEdge));
  FillRoundedRect(port, slot.bounds.InsetByPoint({4, 4}), look::kButtonCorner - 1, *slot.color);
}

class TToolsPalette final : public TPalettePanel, public ShowsColors {
public:
  using TPalettePanel::TPalettePanel;

  // Keeps the width and takes the height from the last slot. It has to run again if the number of
  // rows changes, because the size doesn't follow the slots by itself.
  void FitToSlots() {
    const LongPoint size = {PlacedSlots().back().bounds.bottom + kSlotMargin, Size().h};
    Resize(size);
    SetMinimumSize(size);
    SetStandardSize(size);
  }

  std::optional<RGB16Color> ColorAt(LongPoint point) const override {
    const std::optional<PlacedSlot> slot = SlotAt(point);
    return slot ? slot->color : std::nullopt;
  }

  bool WantsHover() const override { return true; }

  void DoMouseOver(LongPoint point, HoverPhase phase) override {
    // On leaving, the point is not looked at, so a slot near the edge can't stay marked.
    const std::optional<PlacedSlot> slot = phase == HoverPhase::kLeave ? std::nullopt : SlotAt(point);
    GetWindow()->PlatformWindow().SetContentTip(slot ? GetIndexedString(slot->name) : "");
    const LongRect bounds = slot ? slot->bounds : LongRect{};
    // The exchange stores the new bounds and hands back the old ones, so moving about within one
    // slot redraws nothing. An empty rectangle stands for no slot.
    if (std::exchange(hovered_, bounds) != bounds) InvalidateAll();
  }

  void PanelShownChanged() override {
    if (!IsPanelShown()) BringBackMenuBar();
  }

protected:
  void Draw(GraphicsPort& port, const LongRect&) override {
    for (const PlacedSlot& slot : PlacedSlots()) {
      if (slot.color) {
        DrawColorSlot(port, slot);
      } else {
        // Neighbouring slots touch, so this inset leaves two pixels between their buttons.
        DrawToolButton(port, slot.icon, slot.bounds.InsetByPoint({1, 1}), StateOf(slot));
      }
    }
  }

  void DescribeParts(std::vector<platform::NamedPart>& parts) const override {
    using Role = platform::NamedPart::Role;
    for (const PlacedSlot& slot : PlacedSlots()) {
      parts.push_back({.name = GetIndexedString(slot.name),
                       .role = slot.color ? Role::kButton : Role::kRadioButton,
                       .bounds = slot.bounds,
                       .enabled = slot.isEnabled,
                       .checked = slot.isChosen});
    }
  }

  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override {
    const std::optional<PlacedSlot> slot = SlotAt(point);
    if (event.button != platform::MouseButton::kLeft || !slot || !slot->isEnabled) return;
    // The slot is a copy with its own callback, so it stays whole whatever the click changes in
    // the tools or modes.
    slot->click(event);
    InvalidateAll();
  }

private:
  // The order matters: a chosen slot that is disabled looks dimmed, and a chosen one under the
  // pointer still looks chosen.
  ToolButtonState StateOf(const PlacedSlot& slot) const {
    if (!slot.isEnabled) return ToolButtonState::kDimmed;
    if (slot.isChosen) return ToolButtonState::kChosen;
    return slot.bounds == hovered_ ? ToolButtonState::kHovered : ToolButtonState::kPlain;
  }

  LongRect hovered_;
};

}  // namespace

void InstallToolsPalette(Features& features) {
  RegisterClass<TToolsPalette>("TToolsPalette");
  auto& palette = AddPanel<TToolsPalette>(features, {.view = kViewToolsPalette,
                                                     .title = kTextAllTools,
                                                     .command = kCmdShowAllTools,
                                                     .section = "tpal"_code,
                                                     .corner = PaletteCorner::kTopRight});
  // Waits for the start, when tools installed after this palette are in the list and count towards
  // its height.
  features.AtStart([&] { palette.FitToSlots(); });
  // Whatever starts or ends the quick mask, or changes the active photo, also makes the menus stale.
  features.Listen(Application().Hooks().menusSetUp, [&] { palette.InvalidateAll(); });
  features.Listen(PaintColors().changed, [&] { palette.InvalidateAll(); });
  features.Listen(Tools().toolChosen, [&] { palette.InvalidateAll(); });
  features.Listen(Tools().toolChanged, [&](TTool&) { palette.InvalidateAll(); });
}
