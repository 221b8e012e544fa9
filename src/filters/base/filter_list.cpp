#include "filters/base/filter_list.h"

#include <algorithm>

#include "codes/filters.h"
#include "codes/menus.h"
#include "color/adjustments/adjustments.h"
#include "commands/preview/filter_dialog.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "foundation/text/names.h"
#include "framework/menus/menu.h"
#include "framework/windows/alert.h"

extern const Filter kColorVariationsFilter, kSoftenFilter, kBlurFilter, kMotionBlurFilter, kZoomBurstFilter,
    kSpinBlurFilter, kTwirlFilter, kBulgeFilter, kRippleFilter, kFrostedGlassFilter, kMosaicFilter,
    kNewsprintFilter, kPencilSketchFilter, kOilPaintFilter, kWatercolorFilter, kCanvasFilter, kGlowFilter,
    kEmbossFilter, kFindEdgesFilter, kContourLinesFilter, kAddGrainFilter, kVignetteFilter, kSharpenFilter,
    kCrispEdgesFilter, kDustFilter, kReduceNoiseFilter, kLightAndShadeFilter, kRemoveRedEyeFilter;

namespace {

struct FilterRow {
  const Filter* filter;
  CommandNumber item = 0;  // its number in another menu than All Filters
};

constexpr FilterRow kFilterRows[] = {
    {&kColorVariationsFilter},
    {&kSoftenFilter},
    {&kBlurFilter, kCmdBlurItem},
    {&kMotionBlurFilter, kCmdMotionBlurItem},
    {&kZoomBurstFilter, kCmdZoomBurstItem},
    {&kSpinBlurFilter, kCmdSpinBlurItem},
    {&kTwirlFilter, kCmdTwirlItem},
    {&kBulgeFilter, kCmdBulgeItem},
    {&kRippleFilter, kCmdRippleItem},
    {&kFrostedGlassFilter, kCmdFrostedGlassItem},
    {&kMosaicFilter, kCmdMosaicItem},
    {&kNewsprintFilter, kCmdNewsprintItem},
    {&kPencilSketchFilter, kCmdPencilSketchItem},
    {&kOilPaintFilter, kCmdOilPaintItem},
    {&kWatercolorFilter},
    {&kCanvasFilter},
    {&kGlowFilter},
    {&kEmbossFilter, kCmdEmbossItem},
    {&kFindEdgesFilter, kCmdFindEdgesItem},
    {&kContourLinesFilter},
    {&kAddGrainFilter, kCmdAddGrainItem},
    {&kVignetteFilter},
    {&kSharpenFilter, kCmdSharpenItem},
    {&kCrispEdgesFilter},
    {&kDustFilter, kCmdDustItem},
    {&kReduceNoiseFilter},
    {&kRemoveColorCast},
    {&kLightAndShadeFilter},
    {&kRemoveRedEyeFilter},
};

std::string NameOfFilter(const Filter* filter) {
  return GetServices().commandText(filter->command);
}

const Filter* FindFilterBy(const auto& wanted, auto keyOf) {
  const std::vector<const Filter*> filters = AllFilters();
  const auto found = std::ranges::find(filters, wanted, keyOf);
  return found == filters.end() ? nullptr : *found;
}

void FillAllFiltersMenu() {
  std::vector<const Filter*> filters = AllFilters();
  std::ranges::sort(filters, {}, NameOfFilter);
  for (const Filter* filter : filters) {
    const std::string name = NameOfFilter(filter);
    GetMenuRecord(kMenuAllFilters).AppendMenuItemText(AppendEllipsis(name), filter->command).help =
        ExpandParamText(GetIndexedString(kTextFilterHelp), {name});
  }
}

}  // namespace

std::vector<const Filter*> AllFilters() {
  std::vector<const Filter*> filters;
  for (const FilterRow& row : kFilterRows) filters.push_back(row.filter);
  return filters;
}

const Filter* FindFilter(std::string_view name) {
  return FindFilterBy(name, NameOfFilter);
}

const Filter* FilterForCommand(CommandNumber command) {
  return FindFilterBy(command, &Filter::command);
}

void InstallFilterList(Features& features) {
  for (const auto& [filter, item] : kFilterRows) {
    AddFilterCommand(features, *filter);
    if (item != 0) AddFilterCommand(features, *filter, item);
  }
  AddFilterCommand(features, kPosterize, kCmdPosterizeItem);
  FillAllFiltersMenu();
}
