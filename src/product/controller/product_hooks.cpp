#include "product/controller/product_hooks.h"

#include "document/image/image_document.h"
#include "framework/events/command.h"
#include "framework/features/features.h"

ProductHooks::ProductHooks()
    : holdDocument([](TImageDocument& document) { document.SaveDocument(SaveKind::kCopy); }) {}

ProductHooks& GetProductHooks() {
  return GetFeatures().Shared<ProductHooks>();
}

void PostTip(TipNumber tip) {
  PostAction(nullptr, [tip] { GetProductHooks().showTip(tip); });
}
