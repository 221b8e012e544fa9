#pragma once

#include <tbb/enumerable_thread_specific.h>

#include <cstddef>
#include <memory>
#include <vector>

#include "jpeg/decoding/marker_reader.h"
#include "jpeg/decoding/scan_decoder.h"

namespace jpeg {

// Finds out on all cores where the rows of MCUs start in the data of a sequential scan of all components.
//
// Nothing in the data tells where a code starts. But a decoder that is set down anywhere soon falls into step
// with the true one by chance, and from then on only its count of MCUs and its sums of DC differences are
// off. So each core skims pieces of the data from a guessed start and notes places on its way. Then the true
// decoder goes on from the end of each piece until it comes by a place that was noted in the next.
class RowFinder {
public:
  explicit RowFinder(const MarkerReader& markers);

  // So many rows from the top can be decoded, each on its own.
  int KnownRows() const;
  // At or before the start of a known row; for ScanDecoder::GoToRow.
  const ScanDecoder::Place& PlaceBefore(int row) const;

  // Reads on, but maybe not as far as another row. Fails where the data do, once all rows before are known.
  void FindMore();

private:
  using Place = ScanDecoder::Place;

  std::vector<Place> Skim(Place start, size_t bytesBehind);
  Place GuessFrom(BitReader::Place data) const;
  void Join(const std::vector<Place>& piece, size_t bytesBehind);
  void Keep(const Place& place);

  const MarkerReader& markers_;
  const int mcuColumns_;
  const int mcuRows_;
  CoefficientStore nothing_;  // is ever stored
  tbb::enumerable_thread_specific<std::unique_ptr<ScanDecoder>> decoders_;
  Place last_;                       // of the true places
  std::vector<Place> placesBefore_;  // the nearest true one for each row, as far as `last_`
};

}  // namespace jpeg
