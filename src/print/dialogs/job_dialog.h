#pragma once

#include <filesystem>
#include <optional>

#include "print/job/print_job.h"

class TSettingsRecord;
struct PrinterChoice;

struct JobDialogOptions {
  PrintJob job;  // its pages may not exist
  int copies = 1;
  std::optional<std::filesystem::path> file = {};  // in place of the printer
};

// The print dialog. What the user changes of printer and paper is kept for later jobs, too. Cancel is a
// silent failure.
JobDialogOptions PoseJobDialog(TImageDocument& document, PrinterChoice& choice, const LayoutOptions& layout,
                               TSettingsRecord& position);
