#include "paint/brushes/brushes_panel.h"

#include <memory>

#include "codes/paint.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "document/view/view_hooks.h"
#include "foundation/resources/resources.h"
#include "framework/dialogs/form.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window_list.h"
#include "paint/brushes/brush_list_view.h"
#include "paint/brushes/brush_tool.h"
#include "paint/brushes/paint_color_field.h"
#include "tools/base/tool_box.h"

namespace {

class TBrushesPanel final : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  void DoPostCreate() override {
    TPalettePanel::DoPostCreate();
    list_ = &RequireSubView<TBrushListView>("list"_code);
    heightWithColor_ = Size().v;
    form_ = std::make_unique<Form>(*this);
    form_->Item("list"_code).On(kEventBrushChosen, [this] { GiveBrushToTool(); });
    BindPaintColor(*form_).ShownIf([this] { return showsColor_; });
  }

  void SyncToTool() {
    const TBrushTool* tool = CurrentBrushTool();
    if (!tool) return;
    SetPanelTitle(GetIndexedString(tool->Description().name));
    list_->SetChoice(tool->GetBrushIndex());
    list_->SetSoftEdges(tool->UsesSoftEdges());
    showsColor_ = tool->PaintsColor();
    form_->Refresh();

    const LongRect& list = list_->GetFrame();
    const LongPoint size = {showsColor_ ? heightWithColor_ : list.bottom + list.top, Size().h};
    if (size == GetStandardSize()) return;
    SetMinimumSize(size);
    SetStandardSize(size);
  }

  // Tools that only look at the photo, and those that dialogs borrow, leave it as it is.
  void FollowToolChoice() {
    SyncToTool();
    if (PosedWindow() || Tools().Current().Description().reach != ToolReach::kActivePhoto) return;
    if (!CurrentBrushTool()) {
      HidePanel();
    } else if (ActiveImageView()) {
      ShowInFreePlace();
    }
  }

private:
  void GiveBrushToTool() {
    if (TBrushTool* tool = CurrentBrushTool()) tool->SetBrushIndex(list_->GetChoice().value());
  }

  TBrushListView* list_ = nullptr;
  std::unique_ptr<Form> form_;
  int32_t heightWithColor_ = 0;
  bool showsColor_ = true;
};

}  // namespace

void InstallBrushesPanel(Features& features) {
  RegisterClass<TBrushListView>("TBrushListView");
  RegisterClass<TBrushesPanel>("TBrushesPanel");
  auto& panel = AddPanel<TBrushesPanel>(
      features,
      {.view = kViewBrushesPanel, .title = kTextBrushTool, .section = "brus"_code, .sectionVersion = 14});
  features.Listen(Tools().toolChosen, [&] { panel.FollowToolChoice(); });
  features.Listen(Tools().toolChanged, [&](TTool&) { panel.SyncToTool(); });
  features.Listen(PaintColors().changed, [&] { panel.SyncToTool(); });
  features.Listen(GetImageViewSignals().activeViewChanged, [&] { panel.SyncToTool(); });
}
