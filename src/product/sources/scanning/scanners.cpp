/*
 * Finds the scanners and asks one of them what it can do, each as a job of its own in a
 * ScannerProcess. A search turns device replies into scanners one by one and is over at the first
 * reply of another kind. RequireScanner runs such a search for a name; QueryScanner gathers
 * replies into lists until kDone.
 */
#include "product/sources/scanning/scanners.h"

#include "codes/product/sources.h"
#include "core/failure.h"
#include "foundation/progress/progress.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"
#include "framework/windows/alert.h"

namespace {

void ShowThatWeWait() {
  UpdateProgress(0, 1);
}

std::optional<Scanner> FindScanner(const std::string& name) {
  const TShowProgressSection shown;
  const TProgressTask task(kTextWakingScanner);
  std::optional<Scanner> alike;
  ScannerSearch search;
  while (const std::optional<Scanner> found = search.Next()) {
    if (found->title == name || found->device == name) return found;
    // Only the first that is alike is kept, and the search goes on, since an exact match may still
    // follow and goes before it.
    if (!alike && RemoveNameSuffixes(found->title) == RemoveNameSuffixes(name)) alike = found;
  }
  return alike;
}

}  // namespace

std::optional<Scanner> ScannerSearch::Poll() {
  // Nothing can mean not yet or no more, which IsOver tells apart. The process must not be asked
  // again after kDone, hence the test before it.
  const std::optional<ScannerReply> reply = isOver_ ? std::nullopt : process_.Poll();
  return reply ? ScannerOf(*reply) : std::nullopt;
}

std::optional<Scanner> ScannerSearch::Next() {
  return isOver_ ? std::nullopt : ScannerOf(process_.Next(ShowThatWeWait));
}

std::optional<Scanner> ScannerSearch::ScannerOf(const ScannerReply& reply) {
  isOver_ = reply.kind != scan::Reply::kDevice;
  if (isOver_) return std::nullopt;
  const std::string title = MakeValidUtf8(reply.Text(1));
  // Three devices titled Photo become Photo, Photo (2) and Photo (3), in the order in which they
  // are found.
  const int count = ++countOfTitle_[title];
  return Scanner{reply.Text(0), count == 1 ? title : title + " (" + std::to_string(count) + ")"};
}

Scanner RequireScanner(const std::string& name) {
  if (const std::optional<Scanner> scanner = FindScanner(name)) return *scanner;
  AlertNotice(kAlertNoSuchSource, {name});
  RaiseFailure(kErrSilent);
}

ScannerAbilities QueryScanner(const Scanner& scanner) {
  const TShowProgressSection shown;
  const TProgressTask task(kTextWakingScanner);
  ScannerProcess process({scan::kDescribeJob, scanner.device});
  for (ScannerAbilities can;;) {
    const ScannerReply reply = process.Next(ShowThatWeWait);
    switch (reply.kind) {
      case scan::Reply::kSource: can.sources.push_back(reply.Text(0)); break;
      case scan::Reply::kColors: can.colors.push_back(scan::Colors(reply.Number(0))); break;
      case scan::Reply::kResolution: can.resolutions.push_back(reply.Number(0)); break;
      // The width comes first in the reply, but LongPoint takes the vertical part first. Without
      // this reply the glass keeps its default.
      case scan::Reply::kGlass: can.glass = {reply.Number(1), reply.Number(0)}; break;
      case scan::Reply::kDone: return can;
      default: RaiseFailure(kErrScannerStrangeData);
    }
  }
}
