#pragma once

#include "formats/jpeg/jpeg_options.h"

class TPreferenceSection;

// Asks whether to save with these options, or with others. Cancelling is a silent failure.
JPEGOptions AskJPEGOptions(const JPEGOptions& proposed);

void RegisterJPEGDialogClasses();
// The section "jpgL": where the options dialog was left.
TPreferenceSection& JPEGDialogSection();
