#pragma once

// Which scanners and cameras there are, and what they can do.

#include <map>

#include "core/geometry.h"
#include "product/sources/scanning/scanner_process.h"

struct Scanner {
  std::string device;  // its driver's name for it
  std::string title;   // no two have the same
};

class ScannerSearch {
public:
  ScannerSearch() : process_({scan::kListJob}) {}

  // The next, if it has been found by now.
  std::optional<Scanner> Poll();
  // Waits for it; nothing after the last.
  std::optional<Scanner> Next();
  bool IsOver() const { return isOver_; }

private:
  std::optional<Scanner> ScannerOf(const ScannerReply& reply);

  ScannerProcess process_;
  std::map<std::string, int> countOfTitle_;
  bool isOver_ = false;
};

// By its title or its driver's name; failing that, by a title that differs in closing dots only. When there
// is none, the user is told and it fails silently.
Scanner RequireScanner(const std::string& name);

// A list is empty where the scanner offers no choice.
struct ScannerAbilities {
  std::vector<std::string> sources;  // the glass first
  std::vector<scan::Colors> colors;
  std::vector<int> resolutions;
  LongPoint glass;  // in micrometres; 0 unless a part of it can be scanned

  bool SuitsGuidedScan() const { return glass.v > 0 && glass.h > 0 && !resolutions.empty(); }
};

ScannerAbilities QueryScanner(const Scanner& scanner);
