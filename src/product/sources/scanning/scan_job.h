#pragma once

#include "product/sources/scanning/scanners.h"

class TImageDocument;

// The scanner takes the nearest that it can do.
struct ScanSettings {
  std::string source = {};  // empty: the glass
  scan::Colors colors = scan::Colors::kColor;
  int resolution = 300;
};

struct ScanJob {
  Scanner scanner;
  ScanSettings settings;
  int mostSheets = 1;
  std::optional<LongRect> area = {};  // in micrometres; none: all there is
};

struct ScannedSheet {
  std::unique_ptr<TImageDocument> photo;  // grey or RGB, 8 bits, without a window
  int resolution;
  LongPoint corner;  // on the glass, in micrometres
  bool lengthWasUnknown;
};

// Adds each sheet when it is whole, so those before a failure are not lost. Shows progress; Escape cancels.
void RunScanJob(const ScanJob& job, std::vector<ScannedSheet>& sheets);
