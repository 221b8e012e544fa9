#pragma once

#include <optional>

#include "filters/base/field.h"

// The colour of a scanner's lid, which may change gently across the scan.
class ScannerLid {
public:
  // From a ring inside the margin, where the scanner's frame may show. Nothing if that ring is not plain.
  static std::optional<ScannerLid> Find(const Block& scan, int32_t margin);

  Color ColorNear(LongPoint at) const;
  bool ShowsAt(const Block& scan, LongPoint at) const { return DifferenceAt(scan, at) < tolerance_; }

private:
  static constexpr size_t kTerms = 5;
  using Terms = std::array<double, kTerms>;

  Terms TermsAt(LongPoint at) const;
  float DifferenceAt(const Block& scan, LongPoint at) const;
  void Fit(const Block& scan, const std::vector<LongPoint>& pixels);

  LongPoint size_;
  std::array<Terms, Block::kColors> factors_ = {};
  float tolerance_ = 12 / 255.0f;
};

double MedianOf(std::vector<double> values);
