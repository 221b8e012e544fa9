#pragma once

#include <filesystem>
#include <optional>

#include "print/job/print_job.h"

class TSettingsRecord;

struct JobDialogOptions {
  PrintJob job;  // its pages may not exist
  int copies = 1;
  std::optional<std::filesystem::path> file = {};  // in place of the printer
};

// The print dialog. What it says of printer and paper becomes the program's choice. Cancel is a silent
// failure.
JobDialogOptions PoseJobDialog(TImageDocument& document, const LayoutOptions& layout,
                               TSettingsRecord& position);
