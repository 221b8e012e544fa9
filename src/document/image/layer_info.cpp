/*
 * Makes a layer's default name from the indexed texts, with zero set apart for the background.
 */
#include "document/image/layer_info.h"

#include "codes/document/image.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"

std::string DefaultLayerName(int number) {
  return number == 0 ? GetIndexedString(kTextBackgroundLayer)
                     : ReplaceNumberPlaceholder(GetIndexedString(kTextNumberedLayer), number);
}
