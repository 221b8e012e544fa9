/*
 * Guides the user through gathering overlapping photos, lining up their windows and joining them
 * into one panorama. The places of the windows are the only record of the order: LineUp sorts the
 * views by them, puts them in a row or column and answers the photos, which Join hands to
 * StitchPhotos. DocumentOpened and StepChanged run LineUp again as photos arrive and steps
 * advance. While Join runs, isJoining_ makes DocumentOpened pass over the panorama, so that it
 * doesn't count as one more photo.
 */
#include "product/sources/panorama/panorama_activity.h"

#include <algorithm>

#include "codes/foundation/files.h"
#include "codes/product/buttons.h"
#include "codes/product/sources.h"
#include "codes/product/tips.h"
#include "document/image/image_document.h"
#include "document/view/image_window.h"
#include "framework/application/application_base.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"
#include "product/controller/button_commands.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"
#include "product/sources/acquired_photo.h"
#include "product/sources/panorama/stitcher.h"

namespace {

constexpr int kPanoramaPhotosStep = 3;
constexpr int kPanoramaJoinStep = 6;
constexpr size_t kMostPhotosWithoutStitcher = 3;
constexpr size_t kMostPhotosToJoin = kMaxDocumentWindows - 1;  // the panorama needs a window too
constexpr int kGapBetweenPhotos = 10;
constexpr LongPoint kSmallestPhotoWindow = {80, 120};

size_t CountOpenPhotos() {
  return Application().Documents().All().size();
}

// Each window gets an equal share of the area's length, and across that no more than its photo needs.
void PlaceInLine(TImageView& view, int index, int count, bool isColumn) {
  TImageWindow& window = view.ImageWindow();
  const LongRect area = GetDocumentArea().InsetByPoint({kGapBetweenPhotos, kGapBetweenPhotos});
  const LongRect borders = window.PlatformWindow().BorderWidths();
  // The last window needs no gap after it, so one is added before the division. A length of 1000
  // for 3 photos gives a pitch of 1010 / 3 = 336: windows of 326 that start at 0, 336 and 672, the
  // last ending at 998.
  const int pitch = ((isColumn ? area.Height() : area.Width()) + kGapBetweenPhotos) / count;
  const LongPoint outer = isColumn ? LongPoint{pitch - kGapBetweenPhotos, area.Width()}
                                   : LongPoint{area.Height(), pitch - kGapBetweenPhotos};
  const LongPoint room = {std::max(outer.v - borders.top - borders.bottom, kSmallestPhotoWindow.v),
                          std::max(outer.h - borders.left - borders.right, kSmallestPhotoWindow.h)};
  const LongPoint corner = area.TopLeft() + borders.TopLeft() +
                           (isColumn ? LongPoint{index * pitch, 0} : LongPoint{0, index * pitch});

  // Full size first, because the magnification and the spare room are measured in the window as it
  // stands. The second SetFrame cuts off what is left over.
  window.SetFrame(LongRect::At(corner, room));
  view.SetMagnification(std::min(view.GetFitMagnification(WindowSizing::kKeep), 1), WindowSizing::kKeep);
  const LongPoint spare = window.RoomForImage(WindowSizing::kKeep) - view.GetImageExtent();
  // Room for 400 across a photo of 300 leaves 100 to spare: 80 go and 20 stay as a margin. A
  // negative result becomes 0 below, so the window never grows.
  const LongPoint unused = isColumn ? LongPoint{0, spare.h - 2 * kGapBetweenPhotos}
                                    : LongPoint{spare.v - 2 * kGapBetweenPhotos, 0};
  window.SetFrame(LongRect::At(corner, room - LongPoint{std::max(unused.v, 0), std::max(unused.h, 0)}));
}

// What the user has changed in them is in the panorama, but only as far as that shows it.
void PutAwayJoinedPhotos(const std::vector<TImageDocument*>& photos) {
  bool someAreHeld = false;
  for (TImageDocument* photo : photos) {
    // The |= asks the hook about each unsaved photo, also once one is held. All are asked before
    // the first closes, so a failure here leaves every photo open.
    if (photo->NeedsSaving()) someAreHeld |= GetProductHooks().keepChanges(*photo, PhotoFate::kIsClosed);
  }
  for (TImageDocument* photo : photos) photo->CloseUnasked();
  if (someAreHeld) PostTip(kTipCopyInTray);
}

}  // namespace

ActivityRow TQLStitcherActivity::Row() {
  return {.button = kButtonPanorama,
          .make = MakeActivity<TQLStitcherActivity>,
          .firstStepCheck = FirstStepCheck::kNone,
          .flattening = FirstStepFlattening::kKeepLayers,
          .ownButtons = {kButtonSideBySide, kButtonOneAboveAnother, kButtonLineUp, kButtonJoinPhotos}};
}

// The limit is settled once, so a stitcher that is installed while the activity runs doesn't raise
// it.
TQLStitcherActivity::TQLStitcherActivity(const ActivityRow& row)
    : TQLActivity(row), mostPhotos_(IsStitcherInstalled() ? kMostPhotosToJoin : kMostPhotosWithoutStitcher) {}

bool TQLStitcherActivity::DoCommand(ButtonNumber button) {
  const bool getsPhoto = button == kButtonOpen || button == kButtonGallery || button == kButtonScan;
  if (getsPhoto && CountOpenPhotos() >= mostPhotos_) {
    if (!GetProductHooks().showTip(kTipNoMorePhotos)) Application().Beep();
  } else if (button == kButtonSideBySide || button == kButtonOneAboveAnother) {
    direction_ = button;
    PostTip(CountOpenPhotos() < 2 ? kTipAddPhotos : kTipGoOn);
  } else if (button == kButtonLineUp) {
    PhotoToWorkOn();
    if (LineUp().size() < 2) RefuseWithNotice(kAlertTooFewToJoin);
  } else if (button == kButtonJoinPhotos) {
    PhotoToWorkOn();
    if (Step() == kPanoramaJoinStep) Join();
  } else if (button == kButtonTrim) {
    if (!PerformButton(button, WithTip::kNo)) RaiseFailure(kErrSilent);  // the page tells how
  } else {
    return TQLActivity::DoCommand(button);
  }
  return true;
}

void TQLStitcherActivity::AdjustButton(PageButton& button) const {
  if (button.number == direction_) button.lit = true;
}

bool TQLStitcherActivity::AllowsAnotherDocument() const {
  return Step() == kPanoramaPhotosStep && CountOpenPhotos() < mostPhotos_;
}

// The two direction buttons are one question, and the first answers for both. Two open photos are
// the fewest that Join takes.
bool TQLStitcherActivity::IsDone(ButtonNumber button) const {
  if (button == kButtonSideBySide) return direction_ != 0;
  if (button == kButtonOpen && Step() == kPanoramaPhotosStep) return CountOpenPhotos() > 1;
  return TQLActivity::IsDone(button);
}

void TQLStitcherActivity::DocumentOpened(TImageDocument& photo) {
  if (isJoining_) return;
  // Without a stitcher, the first and second photo ask for the next and the third gives
  // kTipHappyWithIt. With a higher limit, no tip comes from the third until the limit is reached.
  const size_t count = LineUp(&photo).size();
  if (Step() < kPanoramaPhotosStep) return;
  if (count < kMostPhotosWithoutStitcher) PostTip(kTipNextPhoto);
  if (count >= mostPhotos_) PostTip(count == mostPhotos_ ? kTipHappyWithIt : kTipNoMorePhotos);
}

void TQLStitcherActivity::StepChanged(int from) {
  if (Step() < from) return;
  if (Step() <= kPanoramaJoinStep) LineUp();
  if (Step() != kPanoramaPhotosStep) return;
  if (direction_ == 0) return PostTip(kTipChooseDirection);
  if (mostPhotos_ == kMostPhotosWithoutStitcher) PostTip(kTipThreePhotosAtMost);
}

std::vector<TImageDocument*> TQLStitcherActivity::LineUp(const TImageDocument* newest) const {
  const bool isColumn = direction_ == kButtonOneAboveAnother;
  std::vector<TImageView*> views = AllImageViews();
  std::ranges::stable_sort(views, {}, [&](const TImageView* view) {
    const LongRect place = view->ImageWindow().PlatformWindow().Bounds();
    // False sorts before true: a newest window at 0 has (true, 0) and comes after one at (false,
    // 400). Without a newest, place alone decides, and windows at the same place keep the order
    // they came in.
    return std::pair(&view->Document() == newest, isColumn ? place.top : place.left);
  });
  if (views.size() > 1) {
    for (int index = 0; TImageView * view : views) PlaceInLine(*view, index++, int(views.size()), isColumn);
  }
  std::vector<TImageDocument*> photos;
  // A photo with two windows has both placed but is answered once, so there may be fewer photos
  // than windows.
  for (const TImageView* view : OneViewOfEachPhoto(views)) photos.push_back(&view->Document());
  return photos;
}

void TQLStitcherActivity::Join() {
  const std::vector<TImageDocument*> photos = LineUp();
  if (photos.size() < 2) RefuseWithNotice(kAlertTooFewToJoin);
  if (!IsStitcherInstalled()) RefuseWithNotice(kAlertStitcherMissing);
  const ScopedValue joining(isJoining_, true);
  WithFailureMessage(kTextJoinOperation, [&] {
    if (!HasRoomForDocumentWindow()) RaiseFailure(kErrTooManyFiles);
    std::unique_ptr<TImageDocument> panorama = StitchPhotos(photos);
    if (!panorama) RefuseWithNotice(kAlertPhotosDoNotOverlap);
    DeliverAcquiredPhoto(std::move(panorama));
    // Comes last, so that the originals are still open if stitching or delivery fails. The list
    // dates from before the delivery and doesn't hold the panorama.
    PutAwayJoinedPhotos(photos);
  });
}
