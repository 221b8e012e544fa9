#include "product/activities/put_away.h"

#include <algorithm>
#include <vector>

#include "codes/product/controller.h"
#include "codes/product/tips.h"
#include "document/image/image_document.h"
#include "framework/application/application_base.h"
#include "framework/windows/alert.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"

namespace {

enum SaveOtherAnswer { kAnswerSaveAs = 1, kAnswerHold = 5, kAnswerDiscard = 6 };

void AskToSaveOtherDocument(TImageDocument& photo) {
  switch (AlertWithAnswer(kAlertSaveOtherPhoto, {photo.GetTitle()})) {
    case kAnswerDiscard: return;
    case kAnswerHold: return GetProductHooks().holdDocument(photo);
    case kAnswerSaveAs:
      photo.SaveDocument(SaveKind::kSaveAs);
      if (!photo.NeedsSaving()) return;  // else it was only exported
      [[fallthrough]];
    default: RaiseFailure(kErrSilent);
  }
}

}  // namespace

std::vector<TImageDocument*> PhotosOtherThan(const TImageDocument* kept) {
  std::vector<TImageDocument*> photos;
  for (TDocument* document : Application().Documents().All()) {
    auto* photo = dynamic_cast<TImageDocument*>(document);
    if (photo && photo != kept) photos.push_back(photo);
  }
  return photos;
}

void HoldAndClose(TImageDocument& photo) {
  const bool isHeld = photo.NeedsSaving();
  if (isHeld) GetProductHooks().holdDocument(photo);
  CloseWithoutSaving(photo);
  if (isHeld) PostTip(kTipCopyInTray);
}

OthersClosed PutAwayOtherPhotos(const TImageDocument* kept) {
  std::vector<TImageDocument*> photos = PhotosOtherThan(kept);
  std::ranges::stable_sort(photos, {}, &TImageDocument::NeedsSaving);
  OthersClosed closed = OthersClosed::kNone;
  for (TImageDocument* photo : photos) {
    closed = photo->NeedsSaving() ? OthersClosed::kAfterAsking : OthersClosed::kUnchanged;
    if (photo->NeedsSaving()) AskToSaveOtherDocument(*photo);
    CloseWithoutSaving(*photo);
  }
  return closed;
}

void PutAwayAllPhotos() {
  const std::vector<TImageDocument*> photos = PhotosOtherThan(nullptr);
  if (photos.size() == 1 && photos.front()->NeedsSaving()) return HoldAndClose(*photos.front());
  const bool someAreUnchanged = !std::ranges::all_of(photos, &TImageDocument::NeedsSaving);
  PutAwayOtherPhotos(nullptr);
  if (someAreUnchanged) PostTip(kTipUnchangedClosed);
}
