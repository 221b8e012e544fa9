/*
 * A view that records hovering, mouse tracking, its one command and key events in a log shared
 * with the test, and fills itself with a colour that ColorAt can read back. Entries from several
 * views land in one log in the order they happen. The log is held by reference, so it must outlive
 * the view.
 */
#include "framework/testing/probe_view.h"

#include <utility>

#include "framework/menus/menu_commands.h"
#include "framework/windows/input_routing.h"
#include "framework/windows/window.h"
#include "graphics/drawing/drawing.h"
#include "graphics/ports/port.h"
#include "platform/image.h"

TProbeView::TProbeView(std::string name, ViewLog& log, const LongRect& frame, SizeDeterminers determiners)
    : TView(frame, determiners), name_(std::move(name)), log_(log) {}

TProbeView& TProbeView::Add(TView& superView, std::string name, ViewLog& log, const LongRect& frame) {
  return superView.AddSubView(std::make_unique<TProbeView>(std::move(name), log, frame));
}

void TProbeView::DoMouseOver(LongPoint, HoverPhase phase) {
  // Moves within the view are not logged, since their number would vary.
  if (phase != HoverPhase::kInside) Log(phase == HoverPhase::kEnter ? "enter" : "leave");
}

void TProbeView::TrackMousePhase(const TrackStep& step) {
  // Indexed by the step's phase, so the order must match that enum. A press at v 5, h 8 reads
  // "press 5,8".
  constexpr const char* kPhases[] = {"press ", "move ", "release "};
  Log(kPhases[static_cast<int>(step.phase)] + std::to_string(step.next.v) + "," +
      std::to_string(step.next.h));
}

void TProbeView::SetupViewMenus() {
  EnableCommand(viewCommand);
}

bool TProbeView::DoViewCommand(CommandNumber number) {
  if (number == viewCommand) Log("command " + std::to_string(number));
  return number == viewCommand;
}

void TProbeView::Draw(GraphicsPort& port, const LongRect& area) {
  drawn |= GetClipRegion(port) & area;
  // More than it should, to show up a clip that is too wide.
  FillRectSolid(port, area.InsetByPoint({-1000, -1000}), ToRGB16Color(color));
}

void TProbeView::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (KeyRecordOf(event)) Log("key event " + std::to_string(number));
  TView::DoEvent(number, source, event);
}

uint32_t ColorAt(const TView& view, LongPoint point) {
  const platform::Image& content = view.GetWindow()->PlatformWindow().Content();
  // Masks off the top byte, leaving 0xRRGGBB.
  return content.At(content.ToDevice(view.LocalToWindowPoint(point))) & 0xffffff;
}
