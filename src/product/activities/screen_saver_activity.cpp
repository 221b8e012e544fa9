/*
 * Turns button presses into work on the slide gallery, and notes in added_ which photos went in,
 * so that IsDone can mark the button for the active photo. Other buttons go to TQLActivity.
 */
#include "product/activities/screen_saver_activity.h"

#include <algorithm>

#include "codes/product/buttons.h"
#include "codes/product/galleries.h"
#include "document/view/image_view.h"
#include "product/galleries/desktop_output.h"
#include "product/galleries/photo_gallery.h"

bool TQLScreenSaverActivity::DoCommand(ButtonNumber button) {
  switch (button) {
    case kButtonAddSlide: {
      TImageDocument& photo = PhotoToWorkOn().Document();
      AddToSlideGallery(photo);
      // Comes after the call, so a photo is not noted if adding it throws. One added twice is
      // listed twice, which any_of does not mind.
      added_.emplace_back(&photo);
      break;
    }
    case kButtonSlideShow: MakeScreenSaver(); break;
    case kButtonCloseGallery: ClosePhotoGallery(); break;
    default: return TQLActivity::DoCommand(button);
  }
  return true;
}

bool TQLScreenSaverActivity::IsDone(ButtonNumber button) const {
  const TImageView* view = ActiveImageView();
  switch (button) {
    case kButtonOpen: return view != nullptr;
    case kButtonAddSlide:
      return view &&
             std::ranges::any_of(added_, [&](const auto& photo) { return photo == &view->Document(); });
    default: return TQLActivity::IsDone(button);
  }
}

void TQLScreenSaverActivity::AdjustButton(PageButton& button) const {
  TQLActivity::AdjustButton(button);
  // After the base class, so that its setting cannot replace this one.
  if (button.number == kButtonCloseGallery) button.dimmed = !PhotoGallery().IsPanelShown();
}
