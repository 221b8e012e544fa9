/*
 * Scrolls a photo by dragging. A press posts a TScrollTracker, which moves the view's scroller
 * with each step of the mouse and shows the closed hand for as long as it lives. The options hold
 * the zoom buttons that the zoom tool has too, and asking for the options fits the photo in its
 * window.
 */
#include "tools/navigation/hand_tool.h"

#include "codes/tools/navigation.h"
#include "document/view/image_view.h"
#include "framework/views/scroller.h"
#include "platform/cursor.h"
#include "tools/base/tool_box.h"
#include "tools/base/tracker.h"
#include "tools/navigation/zoom_commands.h"

namespace {

class TScrollTracker final : public TTracker {
public:
  TScrollTracker(TImageView& view, const platform::MouseEvent& press) : TTracker(view, press) {
    // Even the smallest movement scrolls, and the tracker alone decides how far.
    hysteresis = 0;
    autoscrolls = false;
    platform::SetCursor(platform::StandardCursor::kClosedHand);
  }
  ~TScrollTracker() override { platform::SetCursor(platform::StandardCursor::kOpenHand); }

private:
  Tracking TrackMove(const TrackSamples& step) override {
    if (TScroller* scroller = View().GetScroller()) {
      // Screen points are used because local ones shift with the scrolling itself. A move from 100
      // to 110 scrolls by -10, so the image follows the hand.
      scroller->ScrollBy(step.previous.screenPoint - step.current.screenPoint);
    }
    return Tracking::kGoesOn;
  }
};

class THandTool final : public TTool {
public:
  THandTool()
      : TTool({.id = ToolId::kHand,
               .code = "hand"_code,
               .version = 2,
               .name = kTextHandTool,
               .hint = kTextHandHint,
               .icon = kIconHandTool,
               .options = kViewHandOptions,
               .reach = ToolReach::kUnderDialogs}) {}

  void SetCursor(TImageView&, LongPoint) override {
    platform::SetCursor(platform::StandardCursor::kOpenHand);
  }
  void MouseDown(TImageView& view, LongPoint, const platform::MouseEvent& event) override {
    PostEvent(std::make_unique<TScrollTracker>(view, event));
  }
  void ShowOptions() override { FitOnScreen(); }
  void BindOptions(Form& form) override { BindZoomButtons(form); }

private:
  void ExchangeSettings(FieldExchange& fields) override {
    // The tool has nothing to set, yet one boolean is exchanged and dropped, which keeps the field
    // in the stored record.
    bool reserved = false;
    fields.Boolean(reserved);
  }
};

}  // namespace

void InstallHandTool(Features& features) {
  AddTool<THandTool>(features);
}
