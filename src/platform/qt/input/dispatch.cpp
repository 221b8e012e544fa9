#include "platform/event_loop.h"
#include "platform/qt/input/input_router.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/windows/window_peer.h"

namespace platform {

void DispatchNextEvent() {
  if (IsQuitting() || qt::RunPostedCall() || qt::RouteNextInput()) return;

  // Painting comes before fetching, so that Qt never shows a window between a change and its painting.
  const bool painted = qt::WindowPeer::PaintAll();
  qt::GiveTurnToQt(!painted);
}

void RunUntil(const std::function<bool()>& done) {
  while (!IsQuitting() && !done()) DispatchNextEvent();
}

}  // namespace platform
