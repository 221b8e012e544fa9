/*
 * Runs the scanner's program for one job and cuts its output into replies. The constructor waits
 * for the process of the job before, then starts its own; Poll takes what has arrived, and Next
 * repeats Poll until there is a reply. When a job that holds the device ends, its process moves to
 * the shared service, where the next job finds it and waits for it.
 */
#include "product/sources/scanning/scanner_process.h"

#include <charconv>
#include <sstream>

#include "codes/product/sources.h"
#include "core/failure.h"
#include "foundation/files/paths.h"
#include "foundation/progress/abort.h"
#include "framework/features/features.h"
#include "platform/folders.h"

namespace {

constexpr std::chrono::milliseconds kTurnOfScanner{20};
constexpr size_t kLongestReplyLine = 4096;
constexpr int kExitCodeOfMissingLibrary = 127;

FailureCode FailureOfTrouble(scan::Trouble trouble) {
  using enum scan::Trouble;
  switch (trouble) {
    case kCancelled: return kErrSilent;  // by a button on the scanner
    case kBusy: return kErrScannerBusy;
    case kJammed: return kErrScannerJammed;
    case kCoverOpen: return kErrScannerCoverOpen;
    case kNoSheets: return kErrScannerEmpty;
    case kAccessDenied: return kErrScannerForbidden;
    case kStrangeData: return kErrScannerStrangeData;
    default: return kErrScannerFailed;
  }
}

ScannerReply ParseReplyLine(const std::string& line) {
  if (line.empty()) RaiseFailure(kErrScannerStrangeData);
  ScannerReply reply = {static_cast<scan::Reply>(line.front()), {}};
  // The first character is the kind and the second is skipped; the fields follow. A line of one
  // character has no fields: the minimum keeps substr from starting beyond the end, which would
  // throw.
  std::istringstream fields(line.substr(std::min<size_t>(2, line.size())));
  for (std::string field; std::getline(fields, field, scan::kFieldSeparator);) reply.fields.push_back(field);
  return reply;
}

}  // namespace

ScannerService::ScannerService() : program(platform::ProgramFolder() / scan::kProgramName) {}

// Who quits right after Cancel still wants the scanner to stop.
ScannerService::~ScannerService() {
  if (finishing) finishing->LetGo();
}

ScannerService& GetScannerService() {
  return GetFeatures().Shared<ScannerService>();
}

const std::string& ScannerReply::Text(size_t field) const {
  if (field >= fields.size()) RaiseFailure(kErrScannerStrangeData);
  return fields[field];
}

int ScannerReply::Number(size_t field) const {
  const std::string& text = Text(field);
  int number = 0;
  // An empty field, one that doesn't begin with a number, or a number too large for int fails.
  if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc())
    RaiseFailure(kErrScannerStrangeData);
  return number;
}

ScannerProcess::ScannerProcess(std::vector<std::string> arguments)
    : service_(GetScannerService()), holdsDevice_(arguments.front() != scan::kListJob) {
  if (!FileExistsAsFile(service_.program)) RaiseFailure(kErrNoScanningService);
  WaitForLastJob();
  arguments.insert(arguments.begin(), service_.program);
  tool_ = std::make_unique<platform::ToolProcess>(platform::ToolRequest{std::move(arguments)});
  lastHeard_ = Clock::now();
}

// Nobody waits while the scanner's head goes back.
ScannerProcess::~ScannerProcess() {
  tool_->EndInput();
  // Only a process that may hold the device is kept for the next job to wait for; that of a list
  // job goes with this object.
  if (holdsDevice_) service_.finishing = std::move(tool_);
}

void ScannerProcess::WaitForLastJob() {
  const auto end = Clock::now() + scan::kTimeToCleanUp;
  while (service_.finishing && !service_.finishing->ExitCode() && Clock::now() < end) {
    // Escape leaves the old process in the service, so the next job waits for it again.
    CheckForAbort();
    // The output is thrown away, but it must be read, or a program with a full pipe could block
    // and never exit.
    service_.finishing->TakeOutput();
    service_.finishing->Wait(kTurnOfScanner);
  }
  service_.finishing.reset();
}

std::optional<ScannerReply> ScannerProcess::Poll() {
  for (;;) {
    // Replies that have already arrived go out before more output is read, so one read may serve
    // several calls.
    if (std::optional<ScannerReply> reply = TakeWholeReply()) {
      if (reply->kind == scan::Reply::kFailed)
        RaiseFailure(FailureOfTrouble(scan::Trouble(reply->Number(0))));
      isScanning_ |= reply->kind == scan::Reply::kPlace;
      return reply;
    }
    // In this order, or its last words could be missed.
    const std::optional<int> exitCode = tool_->ExitCode();
    const std::string output = tool_->TakeOutput();
    // The program has ended and nothing whole is left in the buffer, so the reply that the caller
    // waits for can't come any more.
    if (output.empty() && exitCode)
      RaiseFailure(exitCode == kExitCodeOfMissingLibrary ? kErrNoScanningService : kErrScannerCrashed);
    if (output.empty()) break;
    // What has been taken is erased only when more arrives; until then taken_ just moves forward,
    // which spares moving the rest for each reply.
    received_.erase(0, std::exchange(taken_, 0)).append(output);
    lastHeard_ = Clock::now();
  }
  // The patience counts from the last output, not from the start of the job, and no longer applies
  // once a kPlace reply has come.
  if (isScanning_ || Clock::now() - lastHeard_ < service_.patience) return std::nullopt;
  tool_->Kill();
  RaiseFailure(kErrScannerSilent);
}

ScannerReply ScannerProcess::Next(const std::function<void()>& meanwhile) {
  for (;;) {
    CheckForAbort();
    meanwhile();
    if (std::optional<ScannerReply> reply = Poll()) return std::move(*reply);
    tool_->Wait(kTurnOfScanner);
  }
}

// Gives nothing until the line and the rows after it are complete. taken_ moves only at the very
// end, so a reply that is still growing is parsed afresh on the next call.
std::optional<ScannerReply> ScannerProcess::TakeWholeReply() {
  const size_t lineEnd = received_.find('\n', taken_);
  // This also measures a line whose end hasn't come, so output without line ends can't fill the
  // memory.
  if (std::min(lineEnd, received_.size()) - taken_ > kLongestReplyLine) RaiseFailure(kErrScannerStrangeData);
  if (lineEnd == std::string::npos) return std::nullopt;
  ScannerReply reply = ParseReplyLine(received_.substr(taken_, lineEnd - taken_));

  const int bytes = reply.kind == scan::Reply::kRows ? reply.Number(0) : 0;
  if (bytes < 0 || bytes > scan::kLargestRowsReply) RaiseFailure(kErrScannerStrangeData);
  // The rows follow their line as plain bytes, in which a line end means nothing. With the line
  // end at 10 and 300 bytes of rows, 311 bytes must be there.
  if (received_.size() < lineEnd + 1 + bytes) return std::nullopt;
  reply.rows = received_.substr(lineEnd + 1, bytes);
  taken_ = lineEnd + 1 + bytes;
  return reply;
}
