/*
 * Runs three page buttons: adding the active photo's document to the slide gallery, calling
 * MakeScreenSaver and closing the photo gallery, which is dimmed while that panel is hidden. Other
 * buttons go to TQLActivity.
 */
#include "product/galleries/screen_saver_activity.h"

#include "codes/product/buttons.h"
#include "codes/product/galleries.h"
#include "document/view/image_view.h"
#include "product/controller/button_commands.h"
#include "product/galleries/desktop_output.h"
#include "product/galleries/photo_gallery.h"

bool TQLScreenSaverActivity::DoCommand(ButtonNumber button) {
  switch (button) {
    case kButtonAddSlide:
      // Without a photo nothing is added, yet the button still counts as handled.
      if (RequirePhoto()) AddToSlideGallery(ActiveImageView()->Document());
      break;
    case kButtonSlideShow: MakeScreenSaver(); break;
    case kButtonCloseGallery: ClosePhotoGallery(); break;
    default: return TQLActivity::DoCommand(button);
  }
  return true;
}

void TQLScreenSaverActivity::AdjustButton(PageButton& button) const {
  TQLActivity::AdjustButton(button);
  if (button.number == kButtonCloseGallery) button.dimmed = !PhotoGallery().IsPanelShown();
}
