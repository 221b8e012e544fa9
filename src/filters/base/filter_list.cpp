/*
 * Ties the filters to the commands, menu items and buttons that start them. InstallFilterList
 * walks one table and registers the filter's own command and, where a row has them, a second menu
 * item and a button. After that come the buttons with a fixed starting value, and last the All
 * Filters menu. AllFilters copies the pointers out of the same table, and both searches and the
 * menu work on such a copy, so a new row is enough to make a filter reachable by name, by command
 * and from that menu.
 */
#include "filters/base/filter_list.h"

#include <algorithm>

#include "codes/filters.h"
#include "codes/menus.h"
#include "codes/product/buttons.h"
#include "color/adjustments/adjustments.h"
#include "commands/preview/filter_command.h"
#include "commands/preview/filter_dialog.h"
#include "document/view/photo_commands.h"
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

// For both numbers 0 stands for none, and InstallFilterList then skips that registration.
struct FilterRow {
  const Filter* filter;
  CommandNumber item = 0;  // its number in another menu than All Filters
  CommandNumber button = 0;
};

// Holds addresses alone, so it can be constexpr although the filters are defined elsewhere. Its
// order is the order of AllFilters, and in a search the first match wins.
constexpr FilterRow kFilterRows[] = {
    {&kColorVariationsFilter},
    {&kSoftenFilter, 0, kButtonSoften},
    {&kBlurFilter, kCmdBlurItem},
    {&kMotionBlurFilter, kCmdMotionBlurItem},
    {&kZoomBurstFilter, kCmdZoomBurstItem, kButtonZoomBurst},
    {&kSpinBlurFilter, kCmdSpinBlurItem, kButtonSpin},
    {&kTwirlFilter, kCmdTwirlItem, kButtonTwirl},
    {&kBulgeFilter, kCmdBulgeItem, kButtonBulge},
    {&kRippleFilter, kCmdRippleItem},
    {&kFrostedGlassFilter, kCmdFrostedGlassItem, kButtonFrostedGlass},
    {&kMosaicFilter, kCmdMosaicItem, kButtonMosaic},
    {&kNewsprintFilter, kCmdNewsprintItem, kButtonNewsprint},
    {&kPencilSketchFilter, kCmdPencilSketchItem, kButtonPencilSketch},
    {&kOilPaintFilter, kCmdOilPaintItem, kButtonOilPainting},
    {&kWatercolorFilter, 0, kButtonWatercolor},
    {&kCanvasFilter, 0, kButtonCanvas},
    {&kGlowFilter, 0, kButtonGlow},
    {&kEmbossFilter, kCmdEmbossItem, kButtonEmboss},
    {&kFindEdgesFilter, kCmdFindEdgesItem},
    {&kContourLinesFilter, 0, kButtonTrace},
    {&kAddGrainFilter, kCmdAddGrainItem},
    {&kVignetteFilter, 0, kButtonDarkCorners},
    {&kSharpenFilter, kCmdSharpenItem, kButtonSharper},
    {&kCrispEdgesFilter, 0, kButtonCrispEdges},
    {&kDustFilter, kCmdDustItem},
    {&kReduceNoiseFilter, 0, kButtonReduceNoise},
    {&kRemoveColorCast, 0, kButtonRemoveCast},
    {&kLightAndShadeFilter, 0, kButtonLightAndShade},
    {&kRemoveRedEyeFilter, 0, kButtonRedEyes},
};

// A button whose dialog always starts with this as the filter's first value.
struct StartRow {
  const Filter& filter;
  CommandNumber button;
  // Replaces the first value and no other: the streaks button sets the length to 70 and leaves the
  // angle as InitialValues gives it.
  double start;
};

constexpr StartRow kStartRows[] = {
    {kRippleFilter, kButtonRipples, 0},      {kRippleFilter, kButtonRipplesDown, 1},
    {kRippleFilter, kButtonRipplesPond, 2},  {kRippleFilter, kButtonRipplesZigzag, 3},
    {kMotionBlurFilter, kButtonStreaks, 70},
};

void AddStartButtons(Features& features) {
  for (const auto& [filter, button, start] : kStartRows) {
    Values values = filter.InitialValues();
    // front() needs a filter with at least one number.
    values.numbers.front() = start;
    // `filter` refers to the global object and not to something local to the loop, so the
    // reference stays good in the stored functions. `values` is copied, which gives each button
    // its own.
    const auto when = [&filter](const ViewMenuState& state) { return CanRunFilter(filter, state); };
    PhotoCommandsOf(features).Add(button, when, [&filter, values](const ViewMenuState& state) {
      RunFilter(state.view, filter, values);
    });
  }
}

std::string NameOfFilter(const Filter* filter) {
  return GetServices().commandText(filter->command);
}

// `keyOf` is a projection, so it can be a function of a filter pointer or a pointer to a member of
// Filter.
const Filter* FindFilterBy(const auto& wanted, auto keyOf) {
  const std::vector<const Filter*> filters = AllFilters();
  const auto found = std::ranges::find(filters, wanted, keyOf);
  return found == filters.end() ? nullptr : *found;
}

void FillAllFiltersMenu() {
  std::vector<const Filter*> filters = AllFilters();
  // Sorts by the displayed text, byte by byte, so capitals come before small letters. The table
  // keeps its own order.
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

// The match is exact, and on the name without the ellipsis that the menu adds.
const Filter* FindFilter(std::string_view name) {
  return FindFilterBy(name, NameOfFilter);
}

const Filter* FilterForCommand(CommandNumber command) {
  return FindFilterBy(command, &Filter::command);
}

void InstallFilterList(Features& features) {
  for (const auto& [filter, item, button] : kFilterRows) {
    AddFilterCommand(features, *filter);
    if (item != 0) AddFilterCommand(features, *filter, item);
    // The button stands for the filter's own command and not for `item`, so it also works in rows
    // that have no item.
    if (button != 0) PhotoCommandsOf(features).Alias(button, filter->command);
  }
  AddStartButtons(features);
  // This one has no row in the table, so AllFilters, the two searches and the All Filters menu
  // leave it out.
  AddFilterCommand(features, kPosterize, kCmdPosterizeItem);
  FillAllFiltersMenu();
}
