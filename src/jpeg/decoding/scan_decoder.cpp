#include "jpeg/decoding/scan_decoder.h"

#include <bit>

#include "codes/jpeg.h"
#include "core/failure.h"
#include "jpeg/kernels/kernels.h"

namespace jpeg {
namespace {

// How many blocks such an event ends, its own among them.
int ReadEndedBlocks(BitCursor& cursor, const Event& event) {
  return (1 << event.run) + static_cast<int>(cursor.Take(event.run));
}

// Calls keep(k, value) for the AC values of a sequential block.
template <typename Keep>
bool ReadAcValues(BitCursor& cursor, const HuffmanDecoder& table, Keep keep) {
  for (int k = 1; k < kBlockSize; ++k) {
    const Event event = table.Read(cursor);
    if (event.EndsBlock()) break;
    k += event.run;
    if (k >= kBlockSize) return false;
    keep(k, event.value);
  }
  return true;
}

// Each of these coefficients has one more bit of its magnitude in the data.
[[gnu::always_inline]] inline void Correct(BitCursor& cursor, CoefficientSet coefficients, int bit,
                                           int16_t* block) {
  for (; coefficients != 0; coefficients &= coefficients - 1) {
    int16_t& value = block[kNaturalIndex[std::countr_zero(coefficients)]];
    const int gain = static_cast<int>(cursor.Take(1)) * (bit & ~value);
    const int sign = value >> 15;
    value = static_cast<int16_t>(value + ((gain ^ sign) - sign));
  }
}

}  // namespace

ScanDecoder::ScanDecoder(const MarkerReader& markers, CoefficientStore& store)
    : scan_(markers.GetScan()),
      layout_(markers.GetFrame(), scan_),
      store_(store),
      findNonZero_(FastestKernels().findNonZero),
      reader_(markers.ScanData()),
      cursor_(reader_.Start()),
      restartInterval_(markers.RestartInterval()),
      mcusToRestart_(restartInterval_) {
  const auto isAcSymbol = markers.GetFrame().IsProgressive() ? IsProgressiveAcSymbol : IsSequentialAcSymbol;
  for (const auto& [index, dc, ac] : scan_.components) {
    if (scan_.UsesDcTables() && !tables_.dc[dc])
      tables_.dc[dc].emplace(*markers.Huffman().dc[dc], IsDcSymbol);
    if (scan_.UsesAcTables() && !tables_.ac[ac])
      tables_.ac[ac].emplace(*markers.Huffman().ac[ac], isAcSymbol);
  }
}

void ScanDecoder::GoTo(const Place& place) {
  mcu_ = place.mcu;
  cursor_ = reader_.GoTo(place.data);
  mcusToRestart_ = place.mcusToRestart;
  predictions_ = place.predictions;
}

void ScanDecoder::GoToRow(int row, const Place& place) {
  GoTo(place);
  SkipMcus(row * layout_.mcuColumns - mcu_);
}

[[gnu::always_inline]] inline bool ScanDecoder::FirstDc(BitCursor& cursor, const ScanComponent& component,
                                                        int16_t* block) {
  const Event event = tables_.dc[component.dcTable]->Read(cursor);
  int16_t& prediction = predictions_[component.index];
  prediction = static_cast<int16_t>(prediction + event.value);
  block[0] = static_cast<int16_t>(prediction * (1 << scan_.shift));
  return event.run == 0;
}

inline bool ScanDecoder::WholeBlock(BitCursor& cursor, const ScanComponent& component, int16_t* block) {
  return FirstDc(cursor, component, block) &&
         ReadAcValues(cursor, *tables_.ac[component.acTable],
                      [block](int k, int value) { block[kNaturalIndex[k]] = static_cast<int16_t>(value); });
}

inline bool ScanDecoder::DcOfWholeBlock(BitCursor& cursor, const ScanComponent& component, int16_t* block) {
  return FirstDc(cursor, component, block) && tables_.ac[component.acTable]->SkipAcValues(cursor);
}

inline bool ScanDecoder::RefineDc(BitCursor& cursor, const ScanComponent&, int16_t* block) {
  block[0] = static_cast<int16_t>(block[0] | cursor.Take(1) << scan_.shift);
  return true;
}

inline bool ScanDecoder::FirstAc(BitCursor& cursor, const ScanComponent& component, int16_t* block) {
  if (endedBlocks_ > 0) {
    --endedBlocks_;
    return true;
  }
  const HuffmanDecoder& table = *tables_.ac[component.acTable];
  for (int k = scan_.first; k <= scan_.last; ++k) {
    const Event event = table.Read(cursor);
    if (event.EndsBlock()) {
      endedBlocks_ = ReadEndedBlocks(cursor, event) - 1;
      break;
    }
    k += event.run;
    if (k > scan_.last) return false;
    block[kNaturalIndex[k]] = static_cast<int16_t>(event.value * (1 << scan_.shift));
  }
  return true;
}

// Runs count only the coefficients that are still zero; the others that a run passes get their next bit.
inline bool ScanDecoder::RefineAc(BitCursor& cursor, const ScanComponent& component, int16_t* block) {
  const HuffmanDecoder& table = *tables_.ac[component.acTable];
  const int bit = 1 << scan_.shift;
  const CoefficientSet known = findNonZero_(block);
  CoefficientSet ahead = BandOf(scan_.first, scan_.last);
  while (endedBlocks_ == 0 && ahead != 0) {
    const Event event = table.Read(cursor);
    if (event.EndsBlock()) {
      endedBlocks_ = ReadEndedBlocks(cursor, event);
      break;
    }
    CoefficientSet zeros = ahead & ~known;
    for (int run = event.run; run > 0; --run) zeros &= zeros - 1;
    if (zeros == 0 || event.value < -1 || event.value > 1) return false;
    const int k = std::countr_zero(zeros);
    Correct(cursor, ahead & known & BandOf(0, k), bit, block);
    block[kNaturalIndex[k]] = static_cast<int16_t>(event.value * bit);
    ahead &= ~BandOf(0, k);
  }
  if (endedBlocks_ > 0) {
    Correct(cursor, ahead & known, bit, block);
    --endedBlocks_;
  }
  return true;
}

template <ScanDecoder::BlockDecoder kDecodeBlock>
[[gnu::flatten]] void ScanDecoder::DecodeMcus(std::span<const CoefficientStore::Track> tracks, int count) {
  BitCursor cursor = cursor_;
  for (int mcu = 0; mcu < count; ++mcu) {
    if (restartInterval_ > 0 && mcusToRestart_-- == 0) {
      cursor = reader_.Restart();
      mcusToRestart_ = restartInterval_ - 1;
      predictions_ = {};
      endedBlocks_ = 0;
    }
    for (const auto& track : tracks) {
      const bool sound = (this->*kDecodeBlock)(cursor, track.component, track.first + mcu * track.step);
      // Where the data ran out, that is the better explanation.
      reader_.Advance(cursor);
      if (!sound) {
        cursor_ = cursor;
        RaiseFailure(kErrJpegUnreadable);
      }
    }
  }
  cursor_ = cursor;
  mcu_ += count;
}

template <ScanDecoder::BlockDecoder kDecodeBlock>
void ScanDecoder::DecodeRowWith() {
  DecodeMcus<kDecodeBlock>(store_.Tracks(layout_, NextRow()), layout_.mcuColumns);
}

void ScanDecoder::SkipMcus(int count) {
  int16_t ignored;
  std::vector<CoefficientStore::Track> tracks;
  for (const ScanLayout::Block& block : layout_.blocks) tracks.push_back({&ignored, 0, block.component});
  DecodeMcus<&ScanDecoder::DcOfWholeBlock>(tracks, count);
}

void ScanDecoder::DecodeRow() {
  switch (scan_.GetKind()) {
    case Scan::Kind::kSequential:
      if (store_.ItemsPerBlock() == 1) return DecodeRowWith<&ScanDecoder::DcOfWholeBlock>();
      return DecodeRowWith<&ScanDecoder::WholeBlock>();
    case Scan::Kind::kFirstDc: return DecodeRowWith<&ScanDecoder::FirstDc>();
    case Scan::Kind::kRefineDc: return DecodeRowWith<&ScanDecoder::RefineDc>();
    case Scan::Kind::kFirstAc: return DecodeRowWith<&ScanDecoder::FirstAc>();
    case Scan::Kind::kRefineAc: return DecodeRowWith<&ScanDecoder::RefineAc>();
  }
}

}  // namespace jpeg
