/*
 * Zooms with the mouse. TZoomTool holds the settings and passes the work to one of two
 * TZoomStepTool objects, by the Option key; these hand back to it where their way goes no further.
 * Zooming out happens at the press, but zooming in waits in a tracker for the release, which tells
 * a click from a dragged rectangle. After either, the previous tool returns if the zoom tool was
 * the current one. The settings are the shared ZoomRules, which the menu commands read too.
 */
#include "tools/navigation/zoom_tool.h"

#include "codes/tools/navigation.h"
#include "document/image/image_document.h"
#include "document/view/image_window.h"
#include "framework/dialogs/form.h"
#include "framework/views/scroller.h"
#include "tools/base/tool_box.h"
#include "tools/navigation/zoom_animation.h"
#include "tools/navigation/zoom_commands.h"
#include "tools/selection/marquee_tracker.h"

namespace {

// The rectangle is converted only after the new magnification is set, because the centre must be
// in the new view coordinates.
void ShowMagnified(TImageView& view, const LongRect& pixels, int magnification) {
  view.SetMagnification(magnification, WindowSizing::kKeep);
  const LongRect rect = view.GetZoom().ImageToViewRect(pixels);
  view.ScrollToCentre(rect.TopLeft() + LongPoint{rect.Height() / 2, rect.Width() / 2});
}

void ZoomAtPoint(TImageView& view, LongPoint point, ZoomWay way) {
  const int magnification = MagnificationAfterClick(view.Magnification(), way);
  // At the limit there is neither scrolling nor an animation.
  if (magnification == view.Magnification()) return;
  // These three describe the view before the zoom and must be read before ShowMagnified changes
  // both its magnification and its scroll position.
  const LongRect pixelsBefore = view.VisibleImageRect();
  const Zoom zoomBefore = view.GetZoom();
  const LongPoint scrollBefore = view.LocalToWindowPoint({});
  ShowMagnified(view, LongRect::At(zoomBefore.ViewToImagePoint(point), {1, 1}), magnification);

  // The part that is seen at both magnifications moves from its old place in the window to its new one.
  const LongRect common = pixelsBefore.Intersect(view.VisibleImageRect());
  // The old rectangle is shifted by where the old origin of the view lies in the new coordinates.
  // If the origin moves from -100 to -300 in the window, the shift is 200: an edge at 150, seen at
  // 50 in the window, becomes 350 and is still seen at 50.
  const LongRect from = zoomBefore.ImageToViewRect(common) + view.WindowToLocalPoint(scrollBefore);
  GetFeatures().Shared<ZoomAnimation>().Start(view, from, view.GetZoom().ImageToViewRect(common));
}

void ZoomToFit(TImageView& view, const LongRect& rect) {
  const TScroller* scroller = view.GetScroller();
  // A rectangle drawn wholly outside the image is empty after clipping and changes nothing.
  if (rect.IsEmpty() || !scroller) return;
  const int fit = MagnificationToFit(rect.Size(), scroller->Size(), view.GetZoom().ratio);
  // If the fit is the present magnification, one step more makes the drag have an effect: a fit of
  // 3 at 3 gives 4, and the rectangle is then larger than the window.
  ShowMagnified(view, rect, fit == view.Magnification() ? StepMagnification(fit, 1) : fit);
}

// A zoom by the keys has not changed the tool.
void PutZoomToolDown() {
  if (Tools().Current().Id() == ToolId::kZoom) Tools().RestorePreviousTool();
}

class TZoomInTracker final : public TMarqueeTracker {
public:
  TZoomInTracker(TImageView& view, const TMouseSampleReader& start) : TMarqueeTracker(view, start) {
    // A larger threshold than usual keeps a slightly shaky click from counting as a tiny
    // rectangle.
    hysteresis = 3 * kHysteresis;
  }

private:
  Tracking TrackRelease(const TrackSamples& step) override {
    if (HasMoved()) {
      ZoomToFit(View(), IntersectLongRects(MarqueeRect(step), View().Document().GetBounds()));
    } else {
      ZoomAtPoint(View(), step.current.localPoint, ZoomWay::kIn);
    }
    PutZoomToolDown();
    return Tracking::kEnds;
  }
};

// It never gets a click but where there is no further to go.
class TZoomTool final : public TTool {
public:
  explicit TZoomTool(ZoomRules& rules)
      : TTool({.id = ToolId::kZoom,
               .code = "zoom"_code,
               .version = 2,
               .name = kTextZoomTool,
               .hint = kTextZoomHint,
               .icon = kIconZoomTool,
               .cursor = kCursorZoomLimit,
               .options = kViewZoomOptions,
               .reach = ToolReach::kUnderDialogs,
               .controlGivesPointer = true}),
        rules_(rules) {}

  // The base class answers first, so a tool that the keys call for wins over zooming. Only if it
  // stays with this one does Option choose the direction.
  TTool& GetEffectiveTool(const ModifierState& keys) override {
    TTool& other = TTool::GetEffectiveTool(keys);
    return &other != this ? other : OrElseThis(keys.option ? ToolId::kZoomOut : ToolId::kZoomIn);
  }
  void ShowOptions() override { ActualPixels(); }
  void BindOptions(Form& form) override {
    form.Check("rsiz"_code, rules_.keepsWindowSize);
    BindZoomButtons(form);
  }
  // This assigns through the reference, so the menu commands see the defaults too.
  void ResetSettings() override { rules_ = {}; }

private:
  void ExchangeSettings(FieldExchange& fields) override { fields.Boolean(rules_.keepsWindowSize); }

  ZoomRules& rules_;
};

class TZoomStepTool final : public TTool {
public:
  explicit TZoomStepTool(ZoomWay way)
      : TTool({.id = way == ZoomWay::kIn ? ToolId::kZoomIn : ToolId::kZoomOut,
               .hint = way == ZoomWay::kIn ? kTextZoomHint : kTextZoomOutHint,
               .cursor = way == ZoomWay::kIn ? kCursorZoomIn : kCursorZoomOut,
               .reach = ToolReach::kUnderDialogs}),
        way_(way) {}

  TTool& GetToolForView(TImageView& view, LongPoint, const ModifierState&) override {
    // A click that would change nothing marks the limit: zooming in at 16 gives 16 again. The zoom
    // tool then takes over and shows its limit cursor.
    const bool isAtLimit = MagnificationAfterClick(view.Magnification(), way_) == view.Magnification();
    return isAtLimit ? OrElseThis(ToolId::kZoom) : *this;
  }

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) override {
    if (way_ == ZoomWay::kIn) {
      // The tracker puts the tool down itself at the release; doing it here would be too early.
      return PostEvent(std::make_unique<TZoomInTracker>(view, TMouseSampleReader::FromEvent(view, event)));
    }
    ZoomAtPoint(view, point, way_);
    PutZoomToolDown();
  }

private:
  ZoomWay way_;
};

}  // namespace

// Works on the signed scale that has no steps between -2 and 1. Zooming in halves a reduction,
// rounded to the stronger one: -5 gives -3, and -2 gives -1, which is pinned to 1.
int MagnificationAfterClick(int magnification, ZoomWay way) {
  if (way == ZoomWay::kIn)
    return PinMagnification(magnification >= 1 ? 2 * magnification : (magnification - 1) / 2);
  // The formula below would give (1 + 1) / 2 = 1 and never leave actual size.
  if (magnification == 1) return -2;
  // Halving rounds up, so 3 gives 2 and 2 gives 1. Doubling stops at the limit: -16 gives -32,
  // pinned to -16.
  return PinMagnification(magnification < 1 ? 2 * magnification : (magnification + 1) / 2);
}

void InstallZoomTool(Features& features) {
  AddTool<TZoomTool>(features, features.Shared<ZoomRules>());
  AddTool<TZoomStepTool>(features, ZoomWay::kIn);
  AddTool<TZoomStepTool>(features, ZoomWay::kOut);
}
