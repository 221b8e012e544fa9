#include "product/galleries/install_galleries.h"

#include "product/galleries/thumbnails/file_thumb_panel.h"

void InstallGalleries(Features&) {
  RegisterThumbnailClasses();
}
