#include "product/controller/photos_in_sight.h"

#include <algorithm>
#include <utility>

#include "document/view/image_window.h"
#include "foundation/coordinates.h"
#include "framework/application/application_base.h"
#include "framework/events/command.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/window_list.h"

namespace {

struct FormerWorkArea {
  LongRect bounds;
};

void BringIntoSight(TImageWindow& window) {
  const LongRect borders = window.PlatformWindow().BorderWidths();
  const LongRect room =
      GetDocumentArea().PlusSides({borders.top, borders.left, -borders.bottom, -borders.right});
  const LongRect frame = window.GetFrame();
  if (room.IsEmpty() || room.ContainsRect(frame)) return;
  if (frame.Width() <= room.Width() && frame.Height() <= room.Height())
    return window.SetFrame(MoveRectInside(frame, room));

  // Who has zoomed in keeps the magnification.
  TImageView& view = window.ImageView();
  const int shown = view.Magnification();
  const bool showedAll = view.GetVisibleRect() == view.GetExtent();
  const int fit = view.GetFitMagnification(WindowSizing::kFitToImage);
  view.SetMagnification(showedAll ? std::min(shown, fit) : shown, WindowSizing::kFitToImage);
}

void FollowWorkArea(FormerWorkArea& former) {
  const LongRect before = std::exchange(former.bounds, WorkAreaBounds());
  if (WorkAreaBounds().ContainsRect(before)) return;
  for (TWindow* each : DocumentWindows()) {
    auto* window = dynamic_cast<TImageWindow*>(each);
    const bool isFree = window && window->PlatformWindow().State() == platform::WindowState::kNormal;
    if (isFree && before.ContainsRect(window->GetFrame())) BringIntoSight(*window);
  }
}

}  // namespace

void KeepPhotosInSight(Features& features) {
  auto& former = features.Shared<FormerWorkArea>();
  features.AtStart([&] { former.bounds = WorkAreaBounds(); });
  // The palettes take their new places first.
  features.Listen(Application().Hooks().workAreaResized,
                  [&] { PostAction(nullptr, [&] { FollowWorkArea(former); }); });
}
