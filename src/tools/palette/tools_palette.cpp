#include "tools/palette/tools_palette.h"

#include <optional>
#include <utility>

#include "codes/tools/base.h"
#include "foundation/resources/resources.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window.h"
#include "tools/base/tool_box.h"

namespace {

constexpr int kSlotColumns = 4;
constexpr LongPoint kSlotSize = {36, 36};
constexpr int32_t kSlotMargin = 6;

LongRect SlotRect(int slot) {
  const LongPoint corner = {slot / kSlotColumns * kSlotSize.v, slot % kSlotColumns * kSlotSize.h};
  return LongRect::At(corner + LongPoint{kSlotMargin, kSlotMargin}, kSlotSize);
}

class TToolsPalette final : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  void MakeSlots() {
    slots_ = Tools().All();
    std::erase_if(slots_, [](const TTool* tool) { return tool->Icon() == 0; });
    const LongPoint size = {SlotRect(SlotCount() - 1).bottom + kSlotMargin, Size().h};
    Resize(size);
    SetMinimumSize(size);
    SetStandardSize(size);
  }

  bool WantsHover() const override { return true; }

  void DoMouseOver(LongPoint point, HoverPhase phase) override {
    const TTool* tool = phase == HoverPhase::kLeave ? nullptr : ToolAt(point);
    GetWindow()->PlatformWindow().SetContentTip(tool ? GetIndexedString(tool->Description().name) : "");
    if (std::exchange(hovered_, tool) != tool) InvalidateAll();
  }

protected:
  void Draw(GraphicsPort& port, const LongRect&) override {
    for (int slot = 0; const TTool* tool : slots_) {
      DrawToolButton(port, tool->Icon(), SlotRect(slot++).InsetByPoint({1, 1}), StateOf(*tool));
    }
  }

  void DescribeParts(std::vector<platform::NamedPart>& parts) const override {
    for (int slot = 0; const TTool* tool : slots_) {
      parts.push_back({.name = GetIndexedString(tool->Description().name),
                       .role = platform::NamedPart::Role::kRadioButton,
                       .bounds = SlotRect(slot++),
                       .enabled = tool->IsEnabled(),
                       .checked = tool->IsCurrent()});
    }
  }

  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override {
    TTool* tool = ToolAt(point);
    if (event.button != platform::MouseButton::kLeft || !tool || !tool->IsEnabled()) return;
    const bool wasCurrent = tool->IsCurrent();
    SetCurrentTool(tool->Id());
    if (event.modifiers.alt) {
      tool->AlternateClick();
    } else if (wasCurrent) {
      event.clicks == 2 ? tool->ShowOptions() : tool->Reselect();
    }
  }

private:
  int SlotCount() const { return static_cast<int>(slots_.size()); }

  TTool* ToolAt(LongPoint point) const {
    for (int slot = 0; slot < SlotCount(); ++slot) {
      if (SlotRect(slot).ContainsPoint(point)) return slots_[slot];
    }
    return nullptr;
  }

  ToolButtonState StateOf(const TTool& tool) const {
    if (!tool.IsEnabled()) return ToolButtonState::kDimmed;
    if (tool.IsCurrent()) return ToolButtonState::kChosen;
    return &tool == hovered_ ? ToolButtonState::kHovered : ToolButtonState::kPlain;
  }

  std::vector<TTool*> slots_;
  const TTool* hovered_ = nullptr;
};

}  // namespace

void InstallToolsPalette(Features& features) {
  RegisterClass<TToolsPalette>("TToolsPalette");
  auto& palette = AddPanel<TToolsPalette>(features, {.view = kViewToolsPalette,
                                                     .title = kTextAllTools,
                                                     .command = kCmdShowAllTools,
                                                     .section = "tpal"_code,
                                                     .corner = PaletteCorner::kTopRight});
  features.AtStart([&] { palette.MakeSlots(); });
  features.Listen(Tools().toolChosen, [&] { palette.InvalidateAll(); });
  features.Listen(Tools().toolChanged, [&](TTool&) { palette.InvalidateAll(); });
}
