/*
 * Until another handler is set, keepChanges saves a copy and answers false, as nothing went into a
 * tray; tips are posted, not shown at once.
 */
#include "product/controller/product_hooks.h"

#include "document/image/image_document.h"
#include "framework/events/command.h"
#include "framework/features/features.h"

ProductHooks::ProductHooks()
    : keepChanges([](TImageDocument& photo, PhotoFate) {
        photo.SaveDocument(SaveKind::kCopy);
        return false;
      }) {}

ProductHooks& GetProductHooks() {
  return GetFeatures().Shared<ProductHooks>();
}

void PostTip(TipNumber tip) {
  PostAction(nullptr, [tip] { GetProductHooks().showTip(tip); });
}
