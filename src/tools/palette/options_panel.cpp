/*
 * Shows the options of the current tool in a palette panel. TOptionsPanel makes a TToolOptions
 * view for a tool when it is first needed, keeps it and shows one at a time; the view holds the
 * Form to which the tool binds its fields. Choosing a tool switches views, while changes of the
 * tool, the active photo or the menus refresh the fields and fit the panel's height. The reset
 * commands change the settings in the tools, which then update their views.
 */
#include "tools/palette/options_panel.h"

#include <memory>

#include "codes/tools/base.h"
#include "document/view/view_hooks.h"
#include "foundation/failure_report.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/controls/static_text.h"
#include "framework/dialogs/form.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"
#include "tools/base/tool_box.h"

namespace {

// The root of every tool's options view.
class TToolOptions final : public TView {
public:
  using TView::TView;

  // This must run before the view is refreshed or committed, since both use form_ without a check.
  // The form stays with the view, so the fields remain bound while another tool's options are
  // shown.
  void BindTool(TTool& tool) {
    tool_ = &tool;
    form_ = std::make_unique<Form>(*this);
    tool.BindOptions(*form_);
    if (!FindSubView<TStaticText>("blnk"_code)) return;
    // The text is computed at each refresh, so a click only has to flip tellsMore_ and refresh.
    // The name is captured by value because the function outlives this call.
    form_->Label("blnk"_code, [this, name = GetIndexedString(tool.Description().name)] {
      return tellsMore_ ? GetIndexedString(kTextWhereSettingsAre)
                        : ExpandParamText(GetIndexedString(kTextNothingToSet), {name});
    });
  }
  bool Shows(const TTool& tool) const { return &tool == tool_; }

  // A click on the text that stands in place of fields.
  bool HandleMouseDown(LongPoint point, const platform::MouseEvent& event) override {
    if (FindSubView<TStaticText>("blnk"_code)) {
      tellsMore_ = !tellsMore_;
      UpdateFromTool();
    }
    return TView::HandleMouseDown(point, event);
  }

  void UpdateFromTool() { form_->Refresh(); }
  void CommitEntries() { form_->CommitEntries(); }
  void Leave() {
    // The next visit starts with the short text again.
    tellsMore_ = false;
    SetShown(false);
  }

  // Without the fields at its bottom that are hidden.
  int32_t ShownHeight() const {
    int32_t all = 0;
    int32_t shown = 0;
    for (const auto& view : SubViews()) {
      all = std::max(all, view->GetFrame().bottom);
      if (view->IsShown()) shown = std::max(shown, view->GetFrame().bottom);
    }
    // Only the difference between the lowest field and the lowest shown one is taken off, which
    // keeps the margin below. In a view 100 high with bottoms at 60 and 90, hiding the lower field
    // gives 100 - (90 - 60) = 70.
    return Size().v - (all - shown);
  }

private:
  const TTool* tool_ = nullptr;
  std::unique_ptr<Form> form_;
  bool tellsMore_ = false;
};

class TOptionsPanel final : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  // Tools that dialogs borrow are not followed.
  void ShowOptionsForTool(TTool& tool) {
    if (PosedWindow()) return;
    if (!shown_ || !shown_->Shows(tool)) SwitchTo(tool);
    UpdateFromTool();
  }

  void UpdateFromTool() {
    // Signals can arrive before any tool has been shown.
    if (!shown_) return;
    shown_->UpdateFromTool();
    const LongPoint size = {shown_->ShownHeight(), std::max(shown_->Size().h, MinimumSize().h)};
    // The size is set only if it differs, as this runs at many signals that leave the height
    // alone.
    if (size != GetStandardSize()) SetStandardSize(size);
  }

  void FinishEditing() override {
    if (shown_) shown_->CommitEntries();
  }

private:
  // The views stay once they are made: a button in one may choose another tool.
  TToolOptions& OptionsOf(TTool& tool) {
    // The reference is to the slot in the map, which starts as null and is filled below. Slots of
    // a std::map stay in place when others are added.
    TToolOptions*& options = views_[tool.Id()];
    if (!options) {
      const ViewNumber view = tool.Description().options;
      // The cast throws if the root of the view is of another class, so each options view needs a
      // TToolOptions at its root. A tool without a view of its own gets the blank one.
      auto& made = dynamic_cast<TToolOptions&>(CreateViewTree(view != 0 ? view : kViewBlankOptions, *this));
      made.BindTool(tool);
      options = &made;
    }
    return *options;
  }

  void SwitchTo(TTool& tool) {
    // Half-typed entries are committed while shown_ still points to the old tool's view. The new
    // view is made before the old one is hidden, so a failure in making it leaves the old options
    // in sight.
    FinishEditing();
    TToolOptions& options = OptionsOf(tool);
    if (shown_) shown_->Leave();
    shown_ = &options;
    options.SetShown(true);

    const ListItem name = tool.Description().name;
    SetPanelTitle(name == ListItem{}
                      ? ""
                      : ExpandParamText(GetIndexedString(kTextOptionsOfTool), {GetIndexedString(name)}));
    InvalidateAll();
  }

  std::map<ToolId, TToolOptions*> views_;
  TToolOptions* shown_ = nullptr;
};

void ResetTool(TTool& tool) {
  tool.ResetSettings();
  tool.UpdateOptionsView();
}

bool CanResetCurrentTool() {
  const ToolDescription& tool = Tools().Current().Description();
  // The hand has an options view, but only with buttons, so there is nothing to reset.
  return tool.options != 0 && tool.id != ToolId::kHand;
}

void ResetAllTools() {
  // No result is looked at, so a refusal has to leave the function here, before any tool is reset.
  ConfirmOrCancel(kAlertResetTools);
  for (TTool* tool : Tools().All()) ResetTool(*tool);
}

}  // namespace

void InstallOptionsPanel(Features& features) {
  // The classes are registered before the panel is added, so that views can be created by these
  // names.
  RegisterClass<TToolOptions>("TToolOptions");
  RegisterClass<TOptionsPanel>("TOptionsPanel");
  auto& panel = AddPanel<TOptionsPanel>(features, {.view = kViewOptionsPanel,
                                                   .title = kTextToolOptionsPanel,
                                                   .command = kCmdShowToolOptions,
                                                   .popoutMenu = kMenuToolOptions,
                                                   .section = "topt"_code});
  const auto follow = [&] { panel.ShowOptionsForTool(Tools().Current()); };
  // The first tool is shown by this call and does not depend on a signal.
  features.AtStart(follow);
  features.Listen(Tools().toolChosen, follow);
  features.Listen(Tools().toolChanged, [&](TTool&) { panel.UpdateFromTool(); });
  features.Listen(Tools().optionsRequested, [&] { panel.ShowPanel(); });
  features.Listen(GetImageViewSignals().activeViewChanged, [&] { panel.UpdateFromTool(); });
  // What can be chosen also depends on the target layer and channels, whose changes make the menus stale.
  features.Listen(Application().Hooks().menusSetUp, [&] {
    // Menus are set up often, so a hidden panel is spared the refresh.
    if (panel.IsPanelShown()) panel.UpdateFromTool();
  });

  features.Commands().Add(kCmdResetTool, CanResetCurrentTool, [] { ResetTool(Tools().Current()); });
  features.Commands().Add(kCmdResetAllTools, kAlways, ResetAllTools);
}
