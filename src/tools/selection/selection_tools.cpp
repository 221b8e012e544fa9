/*
 * A press with an outline tool is turned into a tracker that carries a SelectionRequest. The
 * shared MouseDown gathers mode, feather and smoothing, and the NewTracker of the concrete tool
 * picks the tracker and may alter the request on the way. Before that, GetToolForView decides
 * whether the press belongs to the tool at all or to the one that moves the selection. The marquee
 * and the lasso are single objects found by their ids, so a setting written to them from elsewhere
 * holds for later presses too.
 */
#include "tools/selection/selection_tools.h"

#include "codes/tools/base.h"
#include "codes/tools/selection.h"
#include "document/view/image_view.h"
#include "framework/dialogs/form.h"
#include "pixels/image_limits.h"
#include "tools/base/hit_tests.h"
#include "tools/base/tool_box.h"

namespace {

class TPolygonLassoTool final : public TOutlineTool {
public:
  TPolygonLassoTool()
      : TOutlineTool({.id = ToolId::kPolygonLasso,
                      .code = "pgon"_code,
                      .version = 2,
                      .name = kTextPolygonTool,
                      .hint = kTextPolygonHint,
                      .icon = kIconPolygonTool,
                      .cursor = kCursorPolygon,
                      .preciseCursor = kCursorPrecise,
                      .options = kViewLassoOptions},
                     kCmdPolygonLasso) {}

private:
  std::unique_ptr<TTracker> NewTracker(TImageView& view, const TMouseSampleReader& start,
                                       SelectionRequest request) override {
    return std::make_unique<TPolygonLassoTracker>(view, start, request);
  }
};

// Other tools lend it out. What it cuts off a floating image is set down, not thrown away.
class TPlainLassoTool final : public TOutlineTool {
public:
  TPlainLassoTool()
      : TOutlineTool({.id = ToolId::kPlainLasso, .cursor = kCursorLasso, .preciseCursor = kCursorPrecise},
                     kCmdLasso) {}

private:
  std::unique_ptr<TTracker> NewTracker(TImageView& view, const TMouseSampleReader& start,
                                       SelectionRequest request) override {
    // The inherited antiAlias starts as true, and this tool names no options view in which to
    // change it, so hard edges are set here for each request.
    request.antiAlias = AntiAlias::kNo;
    request.cutOff = CutOffPart::kDeposit;
    return std::make_unique<TFreehandLassoTracker>(view, start, request, LassoManner::kFreehand);
  }
};

}  // namespace

// Shows what a press with these keys would do to the selection. Without an active view there is no
// selection to combine with, so the mode counts as new and the tool's own hint appears.
ListItem TSelectionTool::Hint(const ModifierState& keys) const {
  const TImageView* view = ActiveImageView();
  const platform::Modifiers held = {.shift = keys.shift, .control = keys.command};
  switch (view ? SelectionModeFromModifiers(view->Document(), held) : SelectionMode::kNew) {
    case SelectionMode::kAdd: return kTextAddingHint;
    case SelectionMode::kSubtract: return kTextTakingAwayHint;
    case SelectionMode::kIntersect: return kTextOverlapHint;
    default: return TTool::Hint(keys);
  }
}

// A forced mode of adding or subtracting keeps the tool itself, whatever the keys. Otherwise
// Option, or the absence of both Shift and Command, lets the mover take over inside the selection.
// Shift alone therefore draws, while Shift with Option moves.
TTool& TSelectionTool::GetToolForView(TImageView& view, LongPoint point, const ModifierState& keys) {
  const std::optional<SelectionMode> forced = ForcedSelectionMode();
  const bool isForced = forced == SelectionMode::kAdd || forced == SelectionMode::kSubtract;
  const bool moves = !isForced && (keys.option || (!keys.shift && !keys.command));
  return moves && PointInSelection(view, point) ? OrElseThis(ToolId::kSelectionMover) : *this;
}

// The mode is settled once, at the press, and travels in the request with copies of the settings.
// The field cutOff keeps its default of kDiscard unless NewTracker changes it.
void TOutlineTool::MouseDown(TImageView& view, LongPoint, const platform::MouseEvent& event) {
  const SelectionRequest request = {.command = command_,
                                    .mode = GetSelectionModeForEvent(event, view),
                                    .antiAlias = antiAlias ? AntiAlias::kYes : AntiAlias::kNo,
                                    .feather = feather};
  PostEvent(NewTracker(view, TMouseSampleReader::FromEvent(view, event), request));
}

void TOutlineTool::BindOptions(Form& form) {
  form.Number("fthr"_code, feather, {.range = {0, kMaxFeather}});
  form.Check("anti"_code, antiAlias);
}

void TOutlineTool::ResetSettings() {
  feather = 0;
  antiAlias = true;
}

void TOutlineTool::ExchangeSettings(FieldExchange& fields) {
  fields.Short(feather, 0, kMaxFeather);
  fields.Boolean(antiAlias);
}

TMarqueeTool::TMarqueeTool()
    : TOutlineTool({.id = ToolId::kMarquee,
                    .code = "rect"_code,
                    .version = 5,
                    .name = kTextMarqueeTool,
                    .hint = kTextMarqueeHint,
                    .icon = kIconRectangleTool,
                    .cursor = kCursorMarquee,
                    .preciseCursor = kCursorPrecise,
                    .options = kViewMarqueeOptions},
                   kCmdMarquee) {}

// The options view has to be told, because which of its fields are enabled depends on the shape.
void TMarqueeTool::SetShape(MarqueeShape shape) {
  shape_ = shape;
  UpdateOptionsView();
}

IconNumber TMarqueeTool::Icon() const {
  return IsRound() ? kIconOvalTool : kIconRectangleTool;
}

void TMarqueeTool::BindOptions(Form& form) {
  using enum MarqueeShape;
  // This comes first because it creates the item 'anti' that the next line looks up.
  TOutlineTool::BindOptions(form);
  // A rectangle lies on whole pixels and has no slanted edge to smooth.
  form.Item("anti"_code).EnabledIf([this] { return IsRound(); });
  // The choice writes shape_ directly and not through SetShape, so it has to update the view
  // itself.
  form.Choice("shap"_code, shape_, {kRectangle, kEllipse, kSingleRow, kSingleColumn}).OnChange([this] {
    UpdateOptionsView();
  });
  form.Choice("styl"_code, settings_.style,
              {MarqueeStyle::kNormal, MarqueeStyle::kFixedRatio, MarqueeStyle::kFixedSize})
      .EnabledIf([this] { return shape_ == kRectangle || IsRound(); });

  // Asks for the style in effect, not the stored one: with kSingleRow chosen, a stored kFixedSize
  // must not leave the width and height enabled. The style is captured by value because the
  // parameter is gone when the returned lambda runs.
  const auto hasStyle = [this](MarqueeStyle style) {
    return [=, this] { return SettingsInEffect().style == style; };
  };
  const NumberSettings ratioPart = {.range = {1, MarqueeSettings::kMaxRatioPart}, .format = {.decimals = 3}};
  const NumberSettings side = {.range = {1, kMaxImageSide}};
  form.Number("rwid"_code, settings_.ratio.h, ratioPart).EnabledIf(hasStyle(MarqueeStyle::kFixedRatio));
  form.Number("rhgt"_code, settings_.ratio.v, ratioPart).EnabledIf(hasStyle(MarqueeStyle::kFixedRatio));
  form.Number("wid "_code, settings_.fixedSize.h, side).EnabledIf(hasStyle(MarqueeStyle::kFixedSize));
  form.Number("hgt "_code, settings_.fixedSize.v, side).EnabledIf(hasStyle(MarqueeStyle::kFixedSize));
}

// The flag makesSquares is not reset here, as it belongs to the way of selecting and not to the
// options.
void TMarqueeTool::ResetSettings() {
  TOutlineTool::ResetSettings();
  settings_ = {};
  shape_ = MarqueeShape::kRectangle;
}

// A single row or column overrides the style without touching settings_. If the user had set a
// fixed size of 64 by 64, choosing a row hides it, and going back to the rectangle finds it
// unchanged.
MarqueeSettings TMarqueeTool::SettingsInEffect() const {
  if (shape_ == MarqueeShape::kSingleRow) return {.style = MarqueeStyle::kSingleRow};
  if (shape_ == MarqueeShape::kSingleColumn) return {.style = MarqueeStyle::kSingleColumn};
  return settings_;
}

std::unique_ptr<TTracker> TMarqueeTool::NewTracker(TImageView& view, const TMouseSampleReader& start,
                                                   SelectionRequest request) {
  // For a new selection Shift has no say in the mode and can make squares at once. In the other
  // modes it may be the very key that chose the mode, so it counts only when pressed anew. With
  // makesSquares set the keys do not matter.
  const Squaring byKeys =
      request.mode == SelectionMode::kNew ? Squaring::kWithShift : Squaring::kWithShiftAnew;
  return std::make_unique<TSelectionMarqueeTracker>(
      view, start, request, SettingsInEffect(),
      IsRound() ? MarqueeOutline::kEllipse : MarqueeOutline::kRectangle,
      makesSquares ? Squaring::kAlways : byKeys);
}

// The shape sits between feather and antiAlias, so the version of the base, which exchanges these
// two in succession, cannot be called here. Keep the order when adding a field.
void TMarqueeTool::ExchangeSettings(FieldExchange& fields) {
  fields.Record(settings_);
  fields.Short(feather, 0, kMaxFeather);
  // The limits are the first and last enumerators, 1 and 4; a shape added after kSingleColumn
  // needs a new upper limit.
  fields.Short(shape_, MarqueeShape::kRectangle, MarqueeShape::kSingleColumn);
  fields.Boolean(antiAlias);
}

TLassoTool::TLassoTool()
    : TOutlineTool({.id = ToolId::kLasso,
                    .code = "laso"_code,
                    .version = 2,
                    .name = kTextLassoTool,
                    .hint = kTextLassoHint,
                    .icon = kIconLassoTool,
                    .cursor = kCursorLasso,
                    .preciseCursor = kCursorPrecise,
                    .options = kViewLassoOptions},
                   kCmdLasso) {}

// Only the plain hint is replaced. When keys or a forced mode make the base return a hint about
// adding, subtracting or overlap, that one wins.
ListItem TLassoTool::Hint(const ModifierState& keys) const {
  const ListItem hint = TSelectionTool::Hint(keys);
  return hint == kTextLassoHint && manner == LassoManner::kDotToDot ? kTextDotToDotHint : hint;
}

std::unique_ptr<TTracker> TLassoTool::NewTracker(TImageView& view, const TMouseSampleReader& start,
                                                 SelectionRequest request) {
  return std::make_unique<TFreehandLassoTracker>(view, start, request, manner);
}

// Works only after InstallOutlineTools, since the result of Find is dereferenced untested. A tool
// of another class under this id would make the cast throw std::bad_cast.
TMarqueeTool& GetMarqueeTool() {
  return dynamic_cast<TMarqueeTool&>(*Tools().Find(ToolId::kMarquee));
}

TLassoTool& GetLassoTool() {
  return dynamic_cast<TLassoTool&>(*Tools().Find(ToolId::kLasso));
}

void InstallOutlineTools(Features& features) {
  AddTool<TMarqueeTool>(features);
  AddTool<TLassoTool>(features);
  AddTool<TPlainLassoTool>(features);
  AddTool<TPolygonLassoTool>(features);
}
