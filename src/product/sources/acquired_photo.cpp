/*
 * Turns acquired channels into a document and delivers it, either to the current activity or as a
 * newly opened photo.
 */
#include "product/sources/acquired_photo.h"

#include "codes/pixels.h"
#include "document/image/image_document.h"
#include "document/new_image/new_image.h"
#include "document/saving/open_hooks.h"
#include "document/view/image_window.h"
#include "framework/application/application_base.h"
#include "product/activities/activity.h"
#include "product/controller/product_app.h"

std::unique_ptr<TImageDocument> NewAcquiredPhoto(const ChannelSet& channels, LongPoint size,
                                                 Fixed resolution) {
  const int count = channels.CountPresent();
  auto photo = std::make_unique<TImageDocument>();
  photo->SetFormat(size, {count == 1 ? ImageMode::kGreyscale : ImageMode::kRGB, 8, count}, kErrImageTooLarge);
  photo->SetResolution(resolution);
  photo->AllocateChannels();
  // Reads the first slots in order, so the channels that are present must not leave a gap before
  // them.
  for (int slot = 0; slot < count; ++slot)
    channels[slot]->CopyToRect(*photo->GetChannelRef(slot), photo->GetBounds());
  return photo;
}

void DeliverAcquiredPhoto(std::unique_ptr<TImageDocument> photo) {
  TImageDocument& document = *photo;
  document.SetTitle(ProposeTitleOfNewPhoto());
  TQLActivity* activity = ProductApp().CurrentActivity();
  bool isKept = false;
  // If the activity fails, isKept stays false and the photo opens as usual; the failure is thrown
  // at the end.
  const auto failure = Protect([&] { isKept = activity && activity->TakeAcquiredPhoto(document); });
  // The photo is destroyed on this return, so the activity must have taken what it needs by then.
  if (isKept) return;

  MakeViews(document);
  if (!GetOpenHooks().normalize(document)) return;
  document.ShowWindows();
  // Only the ownership moves; the reference stays good for the call below.
  Application().Documents().Add(std::move(photo));
  if (activity) activity->PhotoArrived(document);
  if (failure) throw *failure;
}
