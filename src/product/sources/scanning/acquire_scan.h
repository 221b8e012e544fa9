#pragma once

// The two ways to scan. Each takes a scanner's title and ends with at least one new photo, or fails; what the
// user has cancelled or has been told already fails silently.

#include "product/sources/scanning/scan_job.h"

// The user chooses the settings. A feeder gives as many photos as may be opened.
void AcquireWithDialog(const std::string& name);

// Looks for the print in a quick scan of all the glass, scans only that part and straightens it. Where none
// is found, it scans all.
void AcquireStraightened(const std::string& name, const ScanSettings& settings);
