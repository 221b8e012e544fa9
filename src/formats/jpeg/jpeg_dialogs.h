#pragma once

#include "formats/jpeg/jpeg_options.h"

class Features;

// Asks whether to save with these options, or with others. Cancelling is a silent failure.
JPEGOptions AskJPEGOptions(const JPEGOptions& proposed);

void InstallJPEGDialogs(Features& features);
