/*
 * Moves and shrinks photo windows when the work area changes, and undoes that when there is room
 * again. For each window a PhotoPlace holds where the user had it and where this code left it; a
 * difference between the latter and the real bounds shows that somebody has moved it since.
 * FollowWorkArea first puts each window back and then fits it into the new area, so that changes
 * don't add up.
 */
#include "product/controller/photos_in_sight.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "document/view/image_window.h"
#include "foundation/coordinates.h"
#include "framework/application/application_base.h"
#include "framework/events/command.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/window_list.h"

namespace {

// Where a photo was put, and how large the work area was then.
struct PhotoPlace {
  // Weak, because the window may be closed at any time; PlaceOf drops the entries whose window has
  // gone.
  TWeakRef<TImageWindow> window;
  LongRect workArea;
  LongRect frame;
  LongRect frameNow;  // as it was left here: with any other, it has been put there since
  int magnification = 0;
  int magnificationNow = 0;
};

struct PhotoPlaces {
  LongRect workArea;
  std::vector<PhotoPlace> photos;
};

void BringIntoSight(TImageWindow& window) {
  const LongRect borders = window.PlatformWindow().BorderWidths();
  // The frame doesn't include the window's borders, so their widths are taken off the document
  // area first.
  const LongRect room =
      GetDocumentArea().PlusSides({borders.top, borders.left, -borders.bottom, -borders.right});
  const LongRect frame = window.GetFrame();
  if (room.IsEmpty() || room.ContainsRect(frame)) return;
  if (frame.Width() <= room.Width() && frame.Height() <= room.Height())
    return window.SetFrame(MoveRectInside(frame, room));

  // Who has zoomed in keeps the magnification.
  TImageView& view = window.ImageView();
  const int shown = view.Magnification();
  // Must be read before the magnification changes. A photo seen whole at 2 goes down to 1 if that
  // is what fits; one seen in part stays at 2, and just its window is fitted.
  const bool showedAll = view.GetVisibleRect() == view.GetExtent();
  const int fit = view.GetFitMagnification(WindowSizing::kFitToImage);
  view.SetMagnification(showedAll ? std::min(shown, fit) : shown, WindowSizing::kFitToImage);
}

void PutBack(const PhotoPlace& place) {
  if (place.frame == place.frameNow) return;
  place.window->SetFrame(place.frame);
  TImageView& view = place.window->ImageView();
  // A zoom made by the user since then is kept, though the window still goes back to its old
  // frame.
  const bool hasZoomedSince = view.Magnification() != place.magnificationNow;
  if (!hasZoomedSince) view.SetMagnification(place.magnification, WindowSizing::kKeep);
}

// A window not met before gets an entry with empty rectangles. These differ from its real bounds,
// so the caller takes its present place as the user's choice. The reference holds until the next
// call, which may move the entries.
PhotoPlace& PlaceOf(TImageWindow& window, PhotoPlaces& places) {
  std::erase_if(places.photos, [](const PhotoPlace& place) { return !place.window; });
  const auto found =
      std::ranges::find(places.photos, &window, [](const PhotoPlace& place) { return place.window.Get(); });
  return found == places.photos.end() ? places.photos.emplace_back(&window) : *found;
}

void FollowWorkArea(PhotoPlaces& places) {
  const LongRect before = std::exchange(places.workArea, WorkAreaBounds());
  for (TWindow* each : DocumentWindows()) {
    auto* window = dynamic_cast<TImageWindow*>(each);
    if (!window) continue;
    PhotoPlace& place = PlaceOf(*window, places);
    const LongRect chosen = window->PlatformWindow().ChosenBounds();
    // Recorded with the area before this change, since that is what the user saw when choosing the
    // place.
    if (chosen != place.frameNow) place = {window, before, chosen, chosen};
    if (window->PlatformWindow().State() != platform::WindowState::kNormal) continue;

    PutBack(place);
    place.magnification = window->ImageView().Magnification();
    const bool hasRoom = places.workArea.ContainsRect(place.workArea);
    // Only a window that lay wholly inside its area is brought in. One that was partly outside
    // then is left alone.
    if (!hasRoom && place.workArea.ContainsRect(place.frame)) BringIntoSight(*window);
    // Read last, after all the moves made here, or the next round would take them for the user's.
    place.frameNow = window->PlatformWindow().ChosenBounds();
    place.magnificationNow = window->ImageView().Magnification();
  }
}

}  // namespace

void KeepPhotosInSight(Features& features) {
  auto& places = features.Shared<PhotoPlaces>();
  // The first change needs an earlier area to compare with.
  features.AtStart([&] { places.workArea = WorkAreaBounds(); });
  // The palettes take their new places first.
  features.Listen(Application().Hooks().workAreaResized,
                  [&] { PostAction(nullptr, [&] { FollowWorkArea(places); }); });
}
