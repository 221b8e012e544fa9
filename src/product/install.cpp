#include "product/install.h"

#include "product/controller/product_app.h"
#include "product/galleries/install_galleries.h"

void InstallProduct(Features& features) {
  InstallController(features);
  InstallGalleries(features);
}
