/*
 * Works out the one figure in the status line and lets the user choose which it is.
 * RefreshStatusBox makes the text from the active photo and the stored mode; it runs after a
 * choice, when the timed totals change, and from a timer. The timer is needed only for the memory
 * figure, so whatever changes the mode has to call WatchMemoryIfShown as well. A click on the
 * figure opens a menu headed by facts about the photo.
 */
#include "document/info/status_box.h"

#include <chrono>
#include <string>
#include <vector>

#include "codes/document/info.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/timed_section.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "framework/controls/number_text.h"
#include "framework/events/command_popup.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "pixels/store/virtual_memory.h"
#include "platform/event_loop.h"
#include "shell/main_frame.h"
#include "shell/preferences_record.h"

namespace {

// The numbers are stored.
enum class StatusMode : int16_t { kDocumentSize, kMemoryInUse, kEfficiency };

// In the order of StatusMode, as InstallStatusBox casts the index to the mode.
constexpr CommandNumber kStatusCommands[] = {kCmdStatusDocumentSize, kCmdStatusMemory, kCmdStatusEfficiency};
constexpr std::chrono::seconds kMemoryRefreshPeriod{1};

struct StatusSettings {
  void Exchange(FieldExchange& fields) {
    // The bounds are the first and the last mode; one added after kEfficiency needs the upper
    // bound moved.
    fields.Short(mode, StatusMode::kDocumentSize, StatusMode::kEfficiency);
  }

  StatusMode mode = StatusMode::kDocumentSize;
};

// The memory in use changes without a word.
struct MemoryWatch {
  platform::Timer timer{RefreshStatusBox};
};

std::string Filled(ListItem text, const ParamText& params) {
  return ExpandParamText(GetIndexedString(text), params);
}

std::string StatusFigure(const TImageDocument& document, StatusMode mode) {
  if (mode == StatusMode::kDocumentSize) {
    const std::optional<int32_t> bytes = document.ComputeImageBytes();
    const ListItem words = document.IsFlat() ? kTextStatusDocumentSize : kTextStatusLayeredSize;
    // A size that cannot be computed leaves the figure empty.
    return bytes ? Filled(words, {FormatMemorySize(*bytes)}) : "";
  }
  // From here on the document plays no part: the figures come from the virtual memory and the
  // timed sections as a whole.
  const VMUsage usage = TVirtualMemory::Current()->GetVMUsage();
  if (mode == StatusMode::kMemoryInUse) return Filled(kTextStatusMemory, {FormatMemorySize(usage.used)});
  // The percentage is the same in both cases; only the wording tells whether scratch files are in
  // use.
  return Filled(usage.inScratchFiles > 0 ? kTextStatusEfficiencyWithDisk : kTextStatusEfficiency,
                {std::to_string(GetTimedSectionTotals().EfficiencyPercent())});
}

std::string SideText(int32_t pixels, Fixed resolution) {
  // The cast holds only while RulerUnit and LengthUnit give the same units the same numbers.
  const auto unit = static_cast<LengthUnit>(GetPreferences().rulerUnit);
  const std::string inPixels = FormatMeasure(pixels, LengthUnit::kPixels, resolution);
  // With the rulers in pixels, both measures would be the same text twice.
  if (unit == LengthUnit::kPixels) return inPixels;
  return Filled(kTextStatusBothUnits, {inPixels, FormatMeasure(pixels, unit, resolution)});
}

std::vector<std::string> DocumentFacts(const TImageDocument& document) {
  const LongPoint size = document.GetBounds().Size();
  const Fixed resolution = document.Resolution();
  const bool isPerInch = document.Properties().printSettings.resolutionUnit == DensityUnit::kPerInch;
  // The names of the modes stand one after another in the list, with the bitmap's first, in the
  // order of the modes' numbers. A mode numbered 2 takes the text two items after the bitmap's.
  const auto modeItem = static_cast<int16_t>(kTextStatusModeBitmap.item + static_cast<int>(document.Mode()));
  return {Filled(kTextStatusWidth, {SideText(size.h, resolution)}),
          Filled(kTextStatusHeight, {SideText(size.v, resolution)}),
          Filled(kTextStatusChannels,
                 {std::to_string(document.CountChannels()), GetIndexedString({kListStatusTexts, modeItem})}),
          Filled(kTextStatusResolution,
                 {FormatResolution(resolution,
                                   isPerInch ? ResolutionUnit::kPerInch : ResolutionUnit::kPerCentimeter)})};
}

void ShowDocumentInfoPopup(const LongRect& anchor) {
  // Without an active photo there is nothing to tell, and no menu opens.
  if (const TImageView* view = ActiveImageView())
    PopUpCommands(kMenuStatusBox, anchor, DocumentFacts(view->Document()));
}

void WatchMemoryIfShown() {
  platform::Timer& timer = GetFeatures().Shared<MemoryWatch>().timer;
  if (GetFeatures().Shared<StatusSettings>().mode == StatusMode::kMemoryInUse) {
    timer.Start(kMemoryRefreshPeriod);
  } else {
    timer.Stop();
  }
}

}  // namespace

void RefreshStatusBox() {
  TStatusLine* line = GetStatusLine();
  if (!line) return;
  const TImageView* view = ActiveImageView();
  // The empty text wipes the figure of a photo that is no longer there.
  line->ShowStatusText(view ? StatusFigure(view->Document(), GetFeatures().Shared<StatusSettings>().mode)
                            : "");
}

void InstallStatusBox(Features& features) {
  // The handlers below keep this reference after the function returns, so they see the stored mode
  // as it is when they run.
  auto& settings = features.Remember<StatusSettings>("stat"_code, 1);
  for (size_t at = 0; at < std::size(kStatusCommands); ++at) {
    const auto mode = static_cast<StatusMode>(at);
    features.Commands().Add(
        kStatusCommands[at], [&settings, mode] { return CommandState(true).Checked(settings.mode == mode); },
        [&settings, mode] {
          // The mode has to be set first, because both calls read it from the shared settings.
          settings.mode = mode;
          WatchMemoryIfShown();
          RefreshStatusBox();
        });
  }
  features.Listen(TimedSectionTotalsChanged(), RefreshStatusBox);
  features.AtStart([&features] {
    // The mode kept from before may be the one for memory, so the timer is seen to at the start
    // and not only after a choice.
    WatchMemoryIfShown();
    if (TStatusLine* line = GetStatusLine()) features.Listen(line->infoClicked, ShowDocumentInfoPopup);
  });
}
