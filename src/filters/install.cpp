#include "filters/install.h"

#include "filters/base/filter_list.h"

void InstallFilters(Features& features) {
  InstallFilterList(features);
}
