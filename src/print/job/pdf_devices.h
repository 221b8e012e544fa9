#pragma once

#include <chrono>
#include <filesystem>
#include <future>
#include <memory>

#include "platform/printing/print_service.h"
#include "print/job/print_document.h"
#include "print/job/printer_device.h"
#include "print/job/printer_page.h"

// Collects all pages. The file appears, or is replaced, only when the job ends.
std::unique_ptr<PrinterDevice> NewFileDevice(const std::filesystem::path& path, const PrinterPage& page);

// Each page becomes a job of its own when it ends, so that the paper can be turned in between. `job` needs no
// `read`.
std::unique_ptr<PrinterDevice> NewQueueDevice(platform::QueueJob job, const PrinterPage& page,
                                              PrintPoll poll);

// Waits for the print service. Who cancels at the last moment has cancelled, too.
template <typename Answer>
Answer AwaitAnswer(std::future<Answer>& answer, const PrintPoll& poll) {
  while (answer.wait_for(std::chrono::milliseconds(15)) != std::future_status::ready) poll();
  poll();
  return answer.get();
}
