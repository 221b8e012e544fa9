#include "jpeg/decoding/row_finder.h"

#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include <algorithm>

#include "codes/jpeg.h"
#include "core/failure.h"

namespace jpeg {
namespace {

constexpr int kMcusBetweenPlaces = 32;
constexpr size_t kPiecesForEachCore = 4;
// Decoders fall into step within some hundred bytes, fine photos within a few thousand.
constexpr size_t kSmallestPiece = 4 * 1024;
constexpr size_t kLargestPiece = 64 * 1024;
// Few pieces take more than two. Without a limit, data that never make sense would take minutes.
constexpr int kGuessesForEachPiece = 16;

}  // namespace

RowFinder::RowFinder(const MarkerReader& markers)
    : markers_(markers),
      mcuColumns_(markers.GetFrame().McuColumns()),
      mcuRows_(markers.GetFrame().McuRows()),
      nothing_(markers.GetFrame(), 0),
      decoders_([this] { return std::make_unique<ScanDecoder>(markers_, nothing_); }) {
  Keep(decoders_.local()->GetPlace());
}

// Up to the next place it is not sure that the data make sense, but then a row says so itself.
int RowFinder::KnownRows() const {
  return std::min((last_.mcu + kMcusBetweenPlaces) / mcuColumns_ + 1, mcuRows_);
}

const ScanDecoder::Place& RowFinder::PlaceBefore(int row) const {
  return placesBefore_[std::min<size_t>(row, placesBefore_.size() - 1)];
}

void RowFinder::FindMore() {
  const Place start = last_;
  const auto data = start.data.data;
  const size_t count = kPiecesForEachCore * tbb::this_task_arena::max_concurrency();
  const size_t size = std::clamp(data.size() / count, kSmallestPiece, kLargestPiece);
  std::vector<std::vector<Place>> pieces(std::min(count, data.size() / size + 1));
  const auto bytesBehind = [&](size_t index) {
    return data.size() - std::min((index + 1) * size, data.size());
  };
  tbb::parallel_for(size_t{0}, pieces.size(), [&](size_t index) {
    pieces[index] = Skim(index == 0 ? start : GuessFrom({data.subspan(index * size)}), bytesBehind(index));
  });

  const auto failure = Protect([&] {
    for (size_t index = 0; index < pieces.size(); ++index) Join(pieces[index], bytesBehind(index));
  });
  if (failure && last_.mcu == start.mcu) throw *failure;
}

// The places that a decoder comes by, until it is behind the piece.
std::vector<ScanDecoder::Place> RowFinder::Skim(Place start, size_t bytesBehind) {
  ScanDecoder& decoder = *decoders_.local();
  std::vector<Place> places;
  for (int guesses = 0; guesses < kGuessesForEachPiece; ++guesses) {
    decoder.GoTo(start);
    const auto failure = Protect([&] {
      do {
        places.push_back(decoder.GetPlace());
        decoder.SkipMcus(kMcusBetweenPlaces);
      } while (places.back().data.data.size() > bytesBehind);
    });
    if (!failure || failure->code != kErrJpegUnreadable) return places;
    // So far it was out of step. If not, the true decoder will fail here too.
    places.clear();
    start = GuessFrom(decoder.GetPlace().data);
  }
  return places;
}

ScanDecoder::Place RowFinder::GuessFrom(BitReader::Place data) const {
  const int restartInterval = markers_.RestartInterval();
  if (restartInterval > 0) {
    data = {SkipCodedData(data.data)};
    if (!data.data.empty()) TakeMarker(data.data);
  }
  return {.data = data, .mcusToRestart = restartInterval};
}

// Takes the true decoder from the last place to behind the piece, by a leap where it meets one of its places.
void RowFinder::Join(const std::vector<Place>& piece, size_t bytesBehind) {
  ScanDecoder& decoder = *decoders_.local();
  decoder.GoTo(last_);
  auto guess = piece.begin();
  while (KnownRows() < mcuRows_) {
    const Place place = decoder.GetPlace();
    const bool isBehind = place.data.data.size() <= bytesBehind;
    if (isBehind || place.mcu == last_.mcu + kMcusBetweenPlaces) Keep(place);
    if (isBehind) return;

    const size_t bitsLeft = place.data.BitsLeft();
    while (guess != piece.end() && guess->data.BitsLeft() > bitsLeft) ++guess;
    if (guess == piece.end() || guess->data.BitsLeft() < bitsLeft) {
      decoder.SkipMcus(1);
      continue;
    }
    for (const Place met = *guess; guess != piece.end(); ++guess) {
      Place each = *guess;
      each.mcu += place.mcu - met.mcu;
      for (int i = 0; i < kMaxComponents; ++i)
        each.predictions[i] += place.predictions[i] - met.predictions[i];
      Keep(each);
    }
    decoder.GoTo(last_);
  }
}

void RowFinder::Keep(const Place& place) {
  const int row = DivideRoundingUp(place.mcu, mcuColumns_);
  if (row >= mcuRows_) return;
  placesBefore_.resize(row + 1, last_);
  placesBefore_[row] = last_ = place;
}

}  // namespace jpeg
