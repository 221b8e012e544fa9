#pragma once

#include <optional>

#include "core/failure.h"
#include "document/print_records/halftone_screen.h"

// Both ask for the file, and report a failure themselves.

// Nothing when the user has cancelled, or the file could not be read.
std::optional<HalftoneScreenSet> ReadScreenFile(FailureMessage message);
void WriteScreenFile(const HalftoneScreenSet& screens, StringNumber defaultName, FailureMessage message);
