/*
 * Talks with the print service on detached threads and hands the results back through futures.
 * Listing and describing printers each open a connection, ask and are done. An upload creates a
 * job, sends the PDF in pieces and reports the outcome; after a success its thread waits for the
 * verdict that the destructor of JobUpload gives. Unless the verdict is to keep the job, the
 * thread cancels it.
 */
#include "platform/printing/print_service.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "core/run_detached.h"
#include "core/scope_guard.h"
#include "platform/printing/cups_connection.h"
#include "platform/printing/printer_trouble.h"

namespace platform {
namespace {

using std::chrono::seconds;
using Outcome = JobUpload::Outcome;

constexpr seconds kPatienceWithService{3};
// A printer on the network may have to wake up first.
constexpr seconds kPatienceWithPrinter{20};
constexpr seconds kWaitForWithdrawal{1};
constexpr size_t kUploadedAtOnce = 1 << 20;

PrinterList AskForPrinters() {
  // Tested first, since looking up a function without the library counts as a program error.
  if (!HasCupsLibrary()) return {PrinterList::Service::kMissing};
  CupsConnection connection(kPatienceWithService);
  if (!connection.Get()) return {PrinterList::Service::kMissing};
  if (!connection.Answers()) return {PrinterList::Service::kSilent};

  cups_dest_t* found = nullptr;
  const int count = CUPS_CALL(cupsGetDests2)(connection.Get(), &found);
  const ScopeExit release([&] { CUPS_CALL(cupsFreeDests)(count, found); });
  // No printers after a timeout means that the service fell silent, not that its list is empty.
  if (count == 0 && connection.HasGivenUp()) return {PrinterList::Service::kSilent};

  PrinterList list{PrinterList::Service::kAnswers};
  for (const cups_dest_t& printer : std::span(found, size_t(count))) {
    // An instance is a set of saved options for a queue, not another printer.
    if (printer.instance) continue;
    const char* info = CUPS_CALL(cupsGetOption)("printer-info", printer.num_options, printer.options);
    list.printers.insert(printer.is_default ? list.printers.begin() : list.printers.end(),
                         {printer.name, info && *info ? info : printer.name});
  }
  return list;
}

std::optional<LongPoint> DotsPerInch(ipp_attribute_t* resolution) {
  LongPoint dots;
  ipp_res_t unit = IPP_RES_PER_INCH;
  dots.h = CUPS_CALL(ippGetResolution)(resolution, 0, &dots.v, &unit);
  // Converts at 2.54 centimetres to the inch, rounded: 118 per centimetre gives (29972 + 50) / 100
  // = 300 per inch.
  if (unit == IPP_RES_PER_CM) dots = {(dots.v * 254 + 50) / 100, (dots.h * 254 + 50) / 100};
  return dots.IsBeyond({}) ? std::optional(dots) : std::nullopt;
}

std::optional<PrinterDescription> AskAboutPrinter(const std::string& name) {
  CupsConnection connection(kPatienceWithPrinter);
  const CupsQueue queue(connection, name);
  if (!queue.Exists()) return std::nullopt;

  PrinterDescription description;
  for (const Paper& paper : queue.Papers()) {
    const auto isAlike = [&](const Paper& other) {
      return other.size == paper.size && other.IsBorderless() == paper.IsBorderless();
    };
    // Sheets whose margins leave nothing to print on are dropped. Of sheets that are alike the
    // first stays, so the default keeps its place in front.
    const bool hasRoom = paper.size.IsBeyond(paper.margins.TopLeft() + paper.margins.BottomRight());
    if (hasRoom && std::ranges::none_of(description.papers, isAlike)) description.papers.push_back(paper);
  }
  description.resolution = DotsPerInch(queue.Default("printer-resolution")).value_or(description.resolution);
  // A printer that also takes monochrome can print greys, so bi-level must be the only one of the
  // three.
  description.isBlackAndWhite = queue.Supports(CUPS_PRINT_COLOR_MODE, "bi-level") &&
                                !queue.Supports(CUPS_PRINT_COLOR_MODE, CUPS_PRINT_COLOR_MODE_MONOCHROME) &&
                                !queue.Supports(CUPS_PRINT_COLOR_MODE, CUPS_PRINT_COLOR_MODE_COLOR);
  description.trouble = FindPrinterTrouble(queue);
  return description;
}

// Answers its number, or 0.
int CreateJob(CupsConnection& connection, const QueueJob& job) {
  const CupsQueue queue(connection, job.queue);
  if (!queue.Exists()) return 0;
  cups_option_t* options = nullptr;
  // Each of these calls takes the count so far and returns the new one; the array may move as it
  // grows, hence the address of `options`.
  int count = queue.AddPaperOption(job.paper, 0, &options);
  count = CUPS_CALL(cupsAddIntegerOption)(CUPS_COPIES, job.copies, count, &options);
  // Each side is a job of its own, and the user turns the sheet in between.
  count = CUPS_CALL(cupsAddOption)(CUPS_SIDES, CUPS_SIDES_ONE_SIDED, count, &options);
  // Or the filters shrink the page to fit within the margins once more.
  count = CUPS_CALL(cupsAddOption)("print-scaling", "none", count, &options);
  const int number =
      CUPS_CALL(cupsCreateJob)(connection.Get(), job.queue.c_str(), job.title.c_str(), count, options);
  CUPS_CALL(cupsFreeOptions)(count, options);
  return number;
}

bool SendDocument(CupsConnection& connection, const QueueJob& job, int number,
                  const std::function<bool()>& isAbandoned) {
  http_t* http = connection.Get();
  if (CUPS_CALL(cupsStartDocument)(http, job.queue.c_str(), number, job.title.c_str(), CUPS_FORMAT_PDF, 1) !=
      HTTP_STATUS_CONTINUE)
    return false;
  std::vector<uint8_t> piece(kUploadedAtOnce);
  for (int64_t position = 0; !isAbandoned();) {
    // Patience counts anew from each piece, so a long document may take more than 20 seconds in
    // all.
    connection.NoteProgress();
    const size_t length = job.read(position, piece);
    // Nothing read means the end of the PDF. The statuses up to this one are the three kinds of
    // success.
    if (length == 0)
      return CUPS_CALL(cupsFinishDocument)(http, job.queue.c_str()) <= IPP_STATUS_OK_CONFLICTING;
    if (CUPS_CALL(cupsWriteRequestData)(http, reinterpret_cast<char*>(piece.data()), length) !=
        HTTP_STATUS_CONTINUE)
      break;
    position += int64_t(length);
  }
  return false;
}

// On a connection of its own, and before the job's is closed: that would leave an empty job in the queue.
void Withdraw(const QueueJob& job, int number) {
  // The job's own connection may have been abandoned or given up, and would then fail at its next
  // wait.
  const CupsConnection connection(kPatienceWithService);
  if (connection.Get()) CUPS_CALL(cupsCancelJob2)(connection.Get(), job.queue.c_str(), number, 1);
}

void Upload(const QueueJob& job, std::promise<Outcome>& outcome, std::future<bool>& isKept) {
  // A verdict before the outcome can only be no.
  const auto isAbandoned = [&] { return isKept.wait_for(seconds(0)) == std::future_status::ready; };
  CupsConnection connection(kPatienceWithPrinter, isAbandoned);
  const int number = CreateJob(connection, job);
  // Declared after `connection`, so it runs before that closes, on every way out. A number of 0
  // means that there is no job to withdraw.
  ScopeExit withdraw([&] {
    if (number != 0) Withdraw(job, number);
  });
  try {
    if (number == 0 || !SendDocument(connection, job, number, isAbandoned))
      return outcome.set_value(!connection.Get() || connection.HasGivenUp() ? Outcome::kNoAnswer
                                                                            : Outcome::kRefused);
  } catch (const std::exception&) {
    return outcome.set_exception(std::current_exception());
  }
  outcome.set_value(Outcome::kQueued);
  // Blocks until the JobUpload ends, which is when the verdict is set.
  if (isKept.get()) withdraw.Dismiss();
}

}  // namespace

std::future<PrinterList> ListPrinters() {
  return RunDetached(AskForPrinters);
}

std::future<std::optional<PrinterDescription>> DescribePrinter(std::string queue) {
  return RunDetached([queue = std::move(queue)] { return AskAboutPrinter(queue); });
}

JobUpload::JobUpload(QueueJob job) {
  std::promise<Outcome> outcome;
  // Must be taken before the promise moves to the thread.
  result_ = outcome.get_future();
  ended_ = RunDetached([job = std::move(job), outcome = std::move(outcome),
                        isKept = verdict_.get_future()]() mutable { Upload(job, outcome, isKept); });
}

JobUpload::~JobUpload() {
  // Frees the thread from its wait, or stops an upload still under way. The wait below ends after
  // a second at most, even if the withdrawal has not.
  verdict_.set_value(isKept_);
  // The program may be about to end.
  ended_.wait_for(kWaitForWithdrawal);
}

}  // namespace platform
