/*
 * Lists the photos that have to go first, then puts the question about changes to those that need
 * saving, and closes the photos when the questions are over.
 */
#include "product/activities/put_away.h"

#include <algorithm>
#include <vector>

#include "codes/product/tips.h"
#include "document/image/image_document.h"
#include "framework/application/application_base.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"

// Documents that are not photos fall out at the cast, and a null `kept` matches none. The list is
// a separate one, so callers can close photos while they go through it.
std::vector<TImageDocument*> PhotosOtherThan(const TImageDocument* kept) {
  std::vector<TImageDocument*> photos;
  for (TDocument* document : Application().Documents().All()) {
    auto* photo = dynamic_cast<TImageDocument*>(document);
    if (photo && photo != kept) photos.push_back(photo);
  }
  return photos;
}

void AskAndClose(TImageDocument& photo) {
  const bool isHeld = photo.NeedsSaving() && GetProductHooks().keepChanges(photo, PhotoFate::kIsClosed);
  photo.CloseUnasked();
  if (isHeld) PostTip(kTipCopyInTray);
}

OthersClosed PutAwayOtherPhotos(const TImageDocument* kept) {
  const std::vector<TImageDocument*> photos = PhotosOtherThan(kept);
  OthersClosed closed = photos.empty() ? OthersClosed::kNone : OthersClosed::kUnchanged;
  // Asking and closing are two loops, so a failure at the question for the third photo finds the
  // first two still open.
  for (TImageDocument* photo : photos) {
    if (!photo->NeedsSaving()) continue;
    GetProductHooks().keepChanges(*photo, PhotoFate::kIsClosed);
    closed = OthersClosed::kAfterAsking;
  }
  for (TImageDocument* photo : photos) photo->CloseUnasked();
  return closed;
}

void PutAwayAllPhotos() {
  const std::vector<TImageDocument*> photos = PhotosOtherThan(nullptr);
  if (photos.size() == 1 && photos.front()->NeedsSaving()) return AskAndClose(*photos.front());
  // With three photos and one of them changed this is true. With none open, all_of is true, and no
  // tip follows.
  const bool someAreUnchanged = !std::ranges::all_of(photos, &TImageDocument::NeedsSaving);
  PutAwayOtherPhotos(nullptr);
  if (someAreUnchanged) PostTip(kTipSavedClosed);
}
