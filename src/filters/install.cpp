/*
 * Registers the class of the variation pictures, then installs the filter list.
 */
#include "filters/install.h"

#include "filters/base/filter_list.h"
#include "filters/mend/color_variations.h"

void InstallFilters(Features& features) {
  RegisterVariationClass();
  InstallFilterList(features);
}
