#pragma once

#include "product/sources/scanning/scan_job.h"

// Offers what the scanner can do, beginning with what is nearest to `settings`. Cancel fails silently.
ScanSettings RunScanDialog(const Scanner& scanner, const ScannerAbilities& can, ScanSettings settings);
