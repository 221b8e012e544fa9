/*
 * Turns what a queue and its printer report into one trouble. A stopped queue is told without
 * asking further; otherwise the printer is asked, if it can be reached, and its stated reasons
 * count before its bare state.
 */
#include "platform/printing/printer_trouble.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "core/scope_guard.h"
#include "platform/printing/cups_connection.h"

namespace platform {
namespace {

// The first that applies is told. What follows the name, such as "-report", says only whether a job is
// stopped by it at the moment.
constexpr std::pair<std::string_view, PrinterTrouble> kReasons[] = {
    {"media-jam", PrinterTrouble::kPaperStuck},
    {"cover-open", PrinterTrouble::kOpen},
    {"door-open", PrinterTrouble::kOpen},
    {"interlock-open", PrinterTrouble::kOpen},
    {"media-empty", PrinterTrouble::kNoPaper},
    {"media-needed", PrinterTrouble::kNoPaper},
    {"input-tray-missing", PrinterTrouble::kNoPaper},
    {"marker-supply-empty", PrinterTrouble::kNoInk},
    {"toner-empty", PrinterTrouble::kNoInk},
};

PrinterTrouble TroubleIn(ipp_t* answer) {
  ipp_attribute_t* reasons = CUPS_CALL(ippFindAttribute)(answer, "printer-state-reasons", IPP_TAG_KEYWORD);
  // The table's order decides, not the printer's: "toner-empty-warning" listed before
  // "media-jam-error" still gives kPaperStuck. A missing attribute has a count of 0, so nothing
  // matches.
  for (const auto& [cause, trouble] : kReasons) {
    for (int i = 0; i < CUPS_CALL(ippGetCount)(reasons); ++i) {
      if (std::string_view(CUPS_CALL(ippGetString)(reasons, i, nullptr)).starts_with(cause)) return trouble;
    }
  }
  ipp_attribute_t* state = CUPS_CALL(ippFindAttribute)(answer, "printer-state", IPP_TAG_ENUM);
  return CUPS_CALL(ippGetInteger)(state, 0) == IPP_PSTATE_STOPPED ? PrinterTrouble::kStopped
                                                                  : PrinterTrouble::kNone;
}

}  // namespace

PrinterTrouble FindPrinterTrouble(const CupsQueue& queue) {
  // The queue tells its state as text, so the number is compared in that form.
  if (queue.Fact("printer-state") == std::to_string(IPP_PSTATE_STOPPED)) return PrinterTrouble::kPaused;
  if (!queue.HasReachableDevice()) return PrinterTrouble::kNone;
  ipp_t* answer = queue.AskDevice({"printer-state", "printer-state-reasons"});
  // ippDelete accepts null, so the guard also serves when no answer came.
  const ScopeExit release([&] { CUPS_CALL(ippDelete)(answer); });
  return answer ? TroubleIn(answer) : PrinterTrouble::kSilent;
}

}  // namespace platform
