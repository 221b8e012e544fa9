/*
 * Keeps a palette in step with the current brush tool. Signals from the tools, the paint colours
 * and the active view lead to SyncToTool, which copies the tool's state into the list, the title
 * and the colour patch and fits the panel's height. The other way, a choice in the list goes to
 * the tool through GiveBrushToTool.
 */
#include "paint/brushes/brushes_panel.h"

#include <memory>

#include "codes/paint.h"
#include "document/image/paint_colors.h"
#include "document/view/view_hooks.h"
#include "foundation/resources/resources.h"
#include "framework/dialogs/form.h"
#include "framework/views/view_registry.h"
#include "paint/brushes/brush_list_view.h"
#include "paint/brushes/brush_tool.h"
#include "paint/brushes/paint_color_field.h"
#include "tools/base/tool_box.h"
#include "tools/palette/tool_panel.h"

namespace {

class TBrushesPanel final : public TToolPanel {
public:
  using TToolPanel::TToolPanel;

  void DoPostCreate() override {
    TToolPanel::DoPostCreate();
    list_ = &RequireSubView<TBrushListView>("list"_code);
    // Taken before SyncToTool can shrink the panel: this is the height that has room for the
    // colour patch.
    heightWithColor_ = Size().v;
    form_ = std::make_unique<Form>(*this);
    form_->Item("list"_code).On(kEventBrushChosen, [this] { GiveBrushToTool(); });
    BindPaintColor(*form_).ShownIf([this] { return showsColor_; });
  }

  void SyncToTool() {
    const TBrushTool* tool = CurrentBrushTool();
    // With no brush tool the panel keeps what it showed last.
    if (!tool) return;
    SetPanelTitle(GetIndexedString(tool->Description().name));
    list_->SetChoice(tool->GetBrushIndex());
    list_->SetSoftEdges(tool->UsesSoftEdges());
    showsColor_ = tool->PaintsColor();
    form_->Refresh();

    // Without the patch the panel ends below the list, with the margin that the list has above it:
    // a list from 10 to 110 gives a height of 120.
    const LongRect& list = list_->GetFrame();
    const LongPoint size = {showsColor_ ? heightWithColor_ : list.bottom + list.top, Size().h};
    if (size == GetStandardSize()) return;
    SetMinimumSize(size);
    SetStandardSize(size);
  }

private:
  bool IsNeededBy(const TTool& tool) const override { return dynamic_cast<const TBrushTool*>(&tool); }

  void GiveBrushToTool() {
    // The list must have a choice when it sends the event, as value() throws on an empty one.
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
  // The listeners hold a reference to the panel itself, so it has to live as long as they can be
  // called.
  features.Listen(Tools().toolChosen, [&] {
    panel.SyncToTool();
    panel.FollowToolChoice();
  });
  features.Listen(Tools().toolChanged, [&](TTool&) { panel.SyncToTool(); });
  features.Listen(PaintColors().changed, [&] { panel.SyncToTool(); });
  // Another photo can mean another brush: until the user picks one, it is fitted to the size of
  // the active photo.
  features.Listen(GetImageViewSignals().activeViewChanged, [&] {
    panel.SyncToTool();
    panel.FollowPhoto();
  });
}
