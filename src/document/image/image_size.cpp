#include "document/image/image_size.h"

#include "document/image/image_document.h"

ImageSize ImageSize::Of(const TImageDocument& document) {
  return {document.GetBounds().Size(), document.Resolution(),
          document.Properties().printSettings.resolutionUnit};
}
