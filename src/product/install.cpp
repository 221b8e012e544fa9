#include "product/install.h"

#include "product/galleries/install_galleries.h"

void InstallProduct(Features& features) {
  InstallGalleries(features);
}
