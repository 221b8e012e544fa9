/*
 * Models the lid as a colour that changes smoothly across the scan, for each plane a sum of five
 * terms in x and y. Find starts from the median colour of a ring near the edge, then three times
 * picks the pixels that agree with the model, fits it to them and sets the tolerance from their
 * errors. Fit and ColorNear share TermsAt, so the factors keep their meaning.
 */
#include "filters/scans/scanner_lid.h"

#include <numeric>

// Takes a copy, as it reorders the values, and needs at least one. Of an even number it answers
// the upper middle one: the third of four.
double MedianOf(std::vector<double> values) {
  const auto middle = values.begin() + std::ssize(values) / 2;
  std::ranges::nth_element(values, middle);
  return *middle;
}

std::optional<ScannerLid> ScannerLid::Find(const Block& scan, int32_t margin) {
  // The ring lies between one and three margins from the edge. The check for an empty inside comes
  // first, so small scans end here.
  const LongRect inside = scan.Area().InsetByPoint({3 * margin, 3 * margin});
  if (inside.IsEmpty()) return std::nullopt;
  std::vector<LongPoint> ring;
  ForEachPixel(scan.Area().InsetByPoint({margin, margin}), [&](LongPoint at) {
    if (!inside.ContainsPoint(at)) ring.push_back(at);
  });
  const auto medianOver = [](const std::vector<LongPoint>& pixels, auto valueAt) {
    std::vector<double> values(pixels.size());
    std::ranges::transform(pixels, values.begin(), valueAt);
    return MedianOf(std::move(values));
  };

  ScannerLid lid;
  lid.size_ = scan.Size();
  for (size_t plane = 0; plane < Block::kColors; ++plane) {
    // A median, so that a print across less than half of the ring does not spoil the first guess.
    lid.factors_[plane][0] = medianOver(ring, [&](LongPoint at) { return ColorAt(scan, at)[plane]; });
  }
  for (int round = 0; round < 3; ++round) {
    std::vector<LongPoint> plain = ring;
    std::erase_if(plain, [&](LongPoint at) { return !lid.ShowsAt(scan, at); });
    // Under 40% is no plain lid: of 1000 ring pixels, 399 are too few. It also keeps an empty list
    // from the fit and the median.
    if (plain.size() * 10 < ring.size() * 4) return std::nullopt;
    lid.Fit(scan, plain);
    const double error = medianOver(plain, [&](LongPoint at) { return lid.DifferenceAt(scan, at); });
    // A median error of 2 / 255 gives 8 / 255. The next round picks its pixels by this new
    // tolerance.
    lid.tolerance_ = float(std::max(4.0 / 255, 4 * error));
  }
  return lid;
}

Color ScannerLid::ColorNear(LongPoint at) const {
  const Terms terms = TermsAt(at);
  Color color;
  std::ranges::transform(factors_, color.begin(), [&](const Terms& factors) {
    return float(std::inner_product(terms.begin(), terms.end(), factors.begin(), 0.0));
  });
  return color;
}

ScannerLid::Terms ScannerLid::TermsAt(LongPoint at) const {
  // Both run from about -0.5 to 0.5 whatever the size, so that the sums in Fit stay of similar
  // magnitude. The size must be set before this is called.
  const double x = double(at.h) / size_.h - 0.5, y = double(at.v) / size_.v - 0.5;
  return {1, x, y, x * x, y * y};
}

float ScannerLid::DifferenceAt(const Block& scan, LongPoint at) const {
  const Color seen = ColorAt(scan, at), lid = ColorNear(at);
  return std::max({std::abs(seen[0] - lid[0]), std::abs(seen[1] - lid[1]), std::abs(seen[2] - lid[2])});
}

// By least squares. Each equation has the three colours' right sides after its terms.
void ScannerLid::Fit(const Block& scan, const std::vector<LongPoint>& pixels) {
  std::array<std::array<double, kTerms + Block::kColors>, kTerms> equations = {};
  for (const LongPoint at : pixels) {
    const Terms terms = TermsAt(at);
    const Color color = ColorAt(scan, at);
    for (size_t row = 0; row < kTerms; ++row) {
      for (size_t column = 0; column < equations[row].size(); ++column)
        equations[row][column] += terms[row] * (column < kTerms ? terms[column] : color[column - kTerms]);
    }
  }
  // Clears each pivot's column in all other rows, not just those below, so that each term can then
  // be had by one division.
  for (size_t pivot = 0; pivot < kTerms; ++pivot) {
    equations[pivot][pivot] += 1e-6;  // for pixels that all lie in a line
    for (size_t row = 0; row < kTerms; ++row) {
      if (row == pivot) continue;
      // Taken before the loop, which changes the element it is made from.
      const double factor = equations[row][pivot] / equations[pivot][pivot];
      for (size_t column = 0; column < equations[row].size(); ++column)
        equations[row][column] -= factor * equations[pivot][column];
    }
  }
  for (size_t plane = 0; plane < Block::kColors; ++plane) {
    for (size_t term = 0; term < kTerms; ++term)
      factors_[plane][term] = equations[term][kTerms + plane] / equations[term][term];
  }
}
