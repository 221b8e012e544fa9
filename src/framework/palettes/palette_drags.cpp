/*
 * Lets the mouse move a palette, or a single page of it. FollowOutline runs one loop from the
 * press to the release or Escape, and the three kinds of drag differ in what they do at a step and
 * at the end. A page that is alone takes its palette along, while one of several leaves the
 * palette in place and shows just an outline. The steps leave the last drop target in a local
 * variable, and the release then decides from it. Outlines are in coordinates of the work area,
 * but events and the overlay use those of the screen.
 */
#include "framework/palettes/palette_drags.h"

#include <functional>
#include <optional>

#include "core/scope_guard.h"
#include "framework/events/event_loop.h"
#include "framework/palettes/float_palette.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/palettes/palette_manager.h"
#include "framework/palettes/palette_panel.h"
#include "platform/desktop.h"
#include "platform/frame.h"

namespace {

using platform::MouseEvent;

LongPoint WorkAreaOnScreen() {
  return EventLoop().Frame().WorkArea().TopLeft();
}

// Answers the release, or nothing after Escape. `show` is told of each step, the last included.
std::optional<MouseEvent> FollowOutline(const LongRect& outline, const MouseEvent& press,
                                        SnapSurroundings around,
                                        const std::function<void(const LongRect&, const MouseEvent&)>& show) {
  // Runs on Escape as well as on release, so no highlight outlasts the drag.
  const ScopeExit hide(platform::HideOverlay);
  SnappingDrag drag(outline, press.screenPoint - WorkAreaOnScreen(), std::move(around));
  for (;;) {
    const MouseEvent event = platform::NextDragEvent();
    if (platform::TakeKeyPress(platform::Key::kEscape)) return std::nullopt;
    const LongPoint pointer = event.screenPoint - WorkAreaOnScreen();
    // Shift is looked at anew in each step and may change midway.
    const LongRect place = event.modifiers.shift ? drag.ThrowToward(pointer) : drag.Follow(pointer);
    // Comes before the test for the release, so that target and outline belong to the point where
    // the button went up.
    show(PinOutline(place, WorkAreaBounds()), event);
    if (event.action == MouseEvent::Action::kUp) return event;
  }
}

// The front one under the pointer, if it has room for a page.
TFloatPalette* DropTargetAt(LongPoint screenPoint, const TFloatPalette* ignored) {
  // The search ends at the first palette under the pointer even if that is full. One hidden below
  // it must not get the page.
  for (TFloatPalette* palette : Palettes().ShownPalettes()) {
    if (palette != ignored && palette->Outline().ContainsPoint(screenPoint - WorkAreaOnScreen())) {
      return palette->CanAcceptPage() ? palette : nullptr;
    }
  }
  return nullptr;
}

Region HighlightOf(const TFloatPalette* target) {
  constexpr int32_t kThickness = 3;
  return target ? OutlineBand(target->Outline() + WorkAreaOnScreen(), kThickness) : Region();
}

void JoinPalette(TPalettePanel& page, TFloatPalette& target, const MouseEvent& release) {
  Palettes().MovePage(page, target);
  if (!release.modifiers.alt) target.SelectPanel(page);
  target.Select();
}

// The whole palette goes along with its only page.
void DragOnlyPage(TPalettePanel& page, const MouseEvent& press) {
  TFloatPalette& palette = *page.Palette();
  const LongRect start = palette.Outline();
  TFloatPalette* target = nullptr;
  const auto release = FollowOutline(
      start, press, Palettes().Surroundings(&palette), [&](const LongRect& outline, const MouseEvent& event) {
        // The palette itself moves with the pointer, which is why the search for a target has to
        // ignore it.
        palette.MoveOutlineTo(outline.TopLeft());
        // A click on a palette that lies over another must not join them.
        const bool hasLeft = !start.ContainsPoint(event.screenPoint - WorkAreaOnScreen());
        target = hasLeft ? DropTargetAt(event.screenPoint, &palette) : nullptr;
        platform::ShowOverlay(HighlightOf(target));
      });
  // The steps have already moved the palette, so Escape must move it back.
  if (!release) return palette.MoveOutlineTo(start.TopLeft());
  if (target) JoinPalette(page, *target, *release);
}

// Needs a palette with other pages, since home is to stay behind with at least one.
void TearOffPage(TPalettePanel& page, const MouseEvent& press) {
  TFloatPalette& home = *page.Palette();
  LongRect place = home.Outline();
  TFloatPalette* target = nullptr;
  const auto show = [&](const LongRect& outline, const MouseEvent& event) {
    place = outline;
    target = DropTargetAt(event.screenPoint, nullptr);
    platform::ShowOverlay(target ? HighlightOf(target) : OutlineBand(outline + WorkAreaOnScreen()));
  };
  const auto release = FollowOutline(home.Outline(), press, Palettes().Surroundings(), show);
  // Nothing has moved yet, so there is nothing to put back.
  if (!release || !EventLoop().Frame().Bounds().ContainsPoint(release->screenPoint)) return;
  // The second test also finds a full home. With 20 pages DropTargetAt answers null for it, and
  // the page would otherwise get a palette of its own.
  if (target == &home || home.Outline().ContainsPoint(release->screenPoint - WorkAreaOnScreen())) {
    return home.SelectPanel(page);
  }
  if (target) return JoinPalette(page, *target, *release);

  // The new palette is hidden and empty. It gets its page and place before it is shown, because
  // ShowPalette would look for a free place for one without any.
  TFloatPalette& own = Palettes().NewPalette();
  Palettes().MovePage(page, own);
  own.MoveOutlineTo(place.TopLeft());
  own.ShowPalette();
}

}  // namespace

void DragPalette(TFloatPalette& palette, const MouseEvent& press) {
  if (press.modifiers.alt) return;
  const LongRect start = palette.Outline();
  const auto move = [&](const LongRect& outline, const MouseEvent&) {
    palette.MoveOutlineTo(outline.TopLeft());
  };
  if (!FollowOutline(start, press, Palettes().Surroundings(&palette), move)) {
    palette.MoveOutlineTo(start.TopLeft());
  }
}

// The page must be in a palette.
void DragPage(TPalettePanel& page, const MouseEvent& press) {
  page.Palette()->Pages().size() == 1 ? DragOnlyPage(page, press) : TearOffPage(page, press);
}
