#pragma once

#include <cstdint>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/printing/paper.h"

namespace platform {

// All of these return at once, and a future may be dropped without waiting for it.

struct PrinterName {
  std::string queue;
  std::string shown;
};

struct PrinterList {
  enum class Service { kAnswers, kMissing, kSilent };

  Service service = Service::kMissing;
  std::vector<PrinterName> printers = {};  // the user's default first
};

std::future<PrinterList> ListPrinters();

// Why a job would wait now.
enum class PrinterTrouble { kNone, kPaused, kNoPaper, kPaperStuck, kOpen, kNoInk, kStopped, kSilent };

struct PrinterDescription {
  std::vector<Paper> papers = {};  // its default first; none if it does not tell
  LongPoint resolution = {600, 600};
  bool isBlackAndWhite = false;  // without even greys
  PrinterTrouble trouble = PrinterTrouble::kNone;
};

// Nothing if the printer is gone or the service does not answer.
std::future<std::optional<PrinterDescription>> DescribePrinter(std::string queue);

struct QueueJob {
  std::string queue;
  std::string title;
  Paper paper;
  int copies = 1;
  // Reads the PDF, whose pages are as large as the paper, and answers how many bytes there were. It is called
  // on another thread, perhaps after the upload has been dropped, so it owns what it reads.
  std::function<size_t(int64_t position, std::span<uint8_t> bytes)> read = {};
};

// A job on its way into a queue. Unless it is kept, its end takes the job out again.
class JobUpload {
public:
  enum class Outcome { kQueued, kRefused, kNoAnswer };

  explicit JobUpload(QueueJob job);
  ~JobUpload();
  JobUpload(const JobUpload&) = delete;
  JobUpload& operator=(const JobUpload&) = delete;

  std::future<Outcome>& Result() { return result_; }
  void Keep() { isKept_ = true; }

private:
  std::future<Outcome> result_;
  std::promise<bool> verdict_;
  std::future<void> ended_;
  bool isKept_ = false;
};

}  // namespace platform
