/*
 * Turns the quantised blocks of a stretch into Huffman symbols and extra bits. One StretchCoder
 * serves both passes: over a SymbolCounter it only tallies symbols for building tables, and over a
 * BitWriter it produces the bytes, so both see the same symbols. It walks the MCUs row by row and
 * hands each block to the method for the scan's kind. Blocks that end early are held back and
 * merged, and must be put out before any later symbol and at the end of the stretch.
 */
#include "jpeg/encoding/scan_coder.h"

#include <bit>
#include <cstdlib>
#include <cstring>

#include "jpeg/common/markers.h"

namespace jpeg {
namespace {

// The length of such a run goes into the upper half of a symbol, where 15 already means sixteen
// zeros. That leaves up to 14 extra bits, hence 2^15 - 1 blocks.
constexpr int kMaxEndedBlocks = 32767;
// In bits. The limit also bounds what a single block can release into the window of BitWriter.
constexpr size_t kMaxHeldCorrections = 256;

// The coder runs over one of two outputs, which are small enough to be copied into registers.

class SymbolCounter {
public:
  using Tables = TableSet<SymbolCounts>;

  // Extra bits do not influence the tables, so only the symbol counts.
  static void Put(SymbolCounts& counts, int symbol, uint32_t, int) { ++counts[symbol]; }
  static void PutBits(uint64_t, int) {}
  static void EndBlock() {}
};

// Collects plain bits in a window without looking at its end or for 0xFF bytes; both are seen to between
// blocks.
class BitWriter {
public:
  using Tables = const TableSet<CodeTable>;

  // The end is looked at only after a block, so a block may begin just below kWindowSize and must
  // fit into the reserve.
  static constexpr size_t kWindowSize = 4096;
  static constexpr size_t kBlockReserve = 512;  // the longest block, what was held back for it, and one store
  using Window = std::array<uint8_t, kWindowSize + kBlockReserve>;

  // Copies share the window and the vector but not the position, so only one copy may be written
  // to until it is assigned back.
  BitWriter(Window& window, std::vector<uint8_t>& bytes)
      : window_(window.data()), next_(window_), bytes_(&bytes) {}

  // Joins both parts into one store: code 101 with the two extra bits 01 becomes 10101.
  // `extraBits` must fit in `extraLength`, or it would spoil the code.
  void Put(const CodeTable& table, int symbol, uint32_t extraBits, int extraLength) {
    const HuffmanCode code = table[symbol];
    PutBits(uint32_t{code.bits} << extraLength | extraBits, code.length + extraLength);
  }

  // 1 to 56 of them.
  void PutBits(uint64_t bits, int length) {
    // At most 7 bits are left from before, so 56 more make 63 and none is lost. With no bits at
    // all, the shift by 64 - count_ would be undefined.
    bits_ = bits_ << length | bits;
    count_ += length;
    // Moves the pending bits to the top, which drops stale ones above them. Only whole bytes are
    // passed over; 7 + 10 = 17 bits advance by two bytes, and the one left is stored again next
    // time.
    StoreBits(bits_ << (64 - count_), next_);
    next_ += count_ / 8;
    count_ %= 8;
  }

  void EndBlock() {
    if (next_ >= window_ + kWindowSize) [[unlikely]] {
      Drain();
    }
  }

  // Fills the last byte with ones.
  void Finish() {
    // With 3 bits pending this adds 0xFF >> 3, five ones. It has to come before Drain, which takes
    // whole bytes only.
    if (count_ > 0) PutBits(0xFF >> count_, 8 - count_);
    Drain();
  }

private:
  // Bits short of a byte stay in `bits_`, so this can happen between any two blocks.
  void Drain() {
    AppendEscaped(window_, next_, *bytes_);
    next_ = window_;
  }

  // Puts a zero behind each 0xFF, so that a reader does not take it for a marker: FF D8 becomes FF
  // 00 D8. The stretches between are copied whole.
  [[gnu::noinline]] static void AppendEscaped(const uint8_t* from, const uint8_t* end,
                                              std::vector<uint8_t>& bytes) {
    while (const auto* prefix = static_cast<const uint8_t*>(std::memchr(from, kMarkerPrefix, end - from))) {
      bytes.insert(bytes.end(), from, prefix + 1);
      bytes.push_back(0);
      from = prefix + 1;
    }
    bytes.insert(bytes.end(), from, end);
  }

  uint8_t* window_;
  uint8_t* next_;
  std::vector<uint8_t>* bytes_;
  uint64_t bits_ = 0;  // the lowest `count_` do not fill a byte yet
  unsigned count_ = 0;
};

// Puts a value behind at most 15 zeros. A negative one goes as the complement of its magnitude.
template <typename Output, typename Table>
void PutValue(Output& output, Table& table, int run, int value) {
  const auto magnitude = static_cast<uint32_t>(std::abs(value));
  const int size = std::bit_width(magnitude);
  // For -5 the size is 3 and (-5 - 1) & 7 = 2, or 010, the complement of 101. Zero, which occurs
  // as a DC difference, has size 0 and no extra bits.
  output.Put(table, SymbolOf(run, size), (value + (value >> 31)) & ((1 << size) - 1), size);
}

// Puts these coefficients, none of them zero, as valueAt(k) gives them; answers the place behind the last.
template <typename Output, typename Table, typename ValueAt>
int PutAcValues(Output& output, Table& table, CoefficientSet coefficients, int first, ValueAt valueAt) {
  int next = first;
  // Bit k stands for zigzag place k; each round clears the lowest one set.
  for (; coefficients != 0; coefficients &= coefficients - 1) {
    const int k = std::countr_zero(coefficients);
    int run = k - next;
    // Each such symbol stands for sixteen zeros. A run of 35 takes two of them and leaves 3 for
    // the value's own symbol.
    for (; run > kLongestRun; run -= kLongestRun + 1) output.Put(table, SymbolOf(kLongestRun, 0), 0, 0);
    const int value = valueAt(k);
    if (value == 0) __builtin_unreachable();  // spares PutValue a test
    PutValue(output, table, run, value);
    next = k + 1;
  }
  return next;
}

// Codes one stretch and is then used up: the DC predictions begin at zero, as a decoder's do
// behind a marker. It keeps references to the stretch, tables and output, which must outlive it.
template <typename Output>
class StretchCoder {
public:
  StretchCoder(const Stretch& stretch, typename Output::Tables& tables, Output& output)
      : stretch_(stretch), scan_(*stretch.scan), tables_(tables), output_(output) {}

  // The method is a template argument, so each kind of scan gets its own loop and no choice is
  // made per block.
  void Code(const BlockStore<QuantisedBlock>& store) {
    switch (scan_.GetKind()) {
      case Scan::Kind::kSequential: CodeWith<&StretchCoder::WholeBlock>(store); break;
      case Scan::Kind::kFirstDc: CodeWith<&StretchCoder::FirstDc>(store); break;
      case Scan::Kind::kRefineDc: CodeWith<&StretchCoder::RefineDc>(store); break;
      case Scan::Kind::kFirstAc: CodeWith<&StretchCoder::FirstAc>(store); break;
      case Scan::Kind::kRefineAc: CodeWith<&StretchCoder::RefineAc>(store); break;
    }
  }

private:
  using BlockCoder = void (StretchCoder::*)(Output&, const ScanComponent&, const QuantisedBlock&);

  // The bits that refine known coefficients follow the next symbol. One block has fewer than 64.
  struct Corrections {
    uint64_t bits = 0;
    int count = 0;
  };

  template <BlockCoder kCodeBlock>
  [[gnu::flatten]] void CodeWith(const BlockStore<QuantisedBlock>& store) {
    // A local copy can stay in registers. It must be written back at the end, or the caller's
    // Finish would miss the last bits.
    Output output = output_;
    for (int row = stretch_.firstRow; row < stretch_.firstRow + stretch_.rows; ++row) {
      const auto tracks = store.Tracks(*stretch_.layout, row);
      // Each track is one block position within the MCU, and `step` leads to the same position in
      // the next MCU.
      for (int mcu = 0; mcu < stretch_.layout->mcuColumns; ++mcu) {
        for (const auto& track : tracks) {
          (this->*kCodeBlock)(output, track.component, track.first[mcu * track.step]);
          output.EndBlock();
        }
      }
    }
    // A run of ended blocks cannot go on past the stretch. Does nothing for scans that hold none.
    PutEndedBlocks(output);
    output_ = output;
  }

  void WholeBlock(Output& output, const ScanComponent& component, const QuantisedBlock& block) {
    FirstDc(output, component, block);
    auto& table = tables_.ac[component.acTable];
    const int next = PutAcValues(output, table, block.nonZero & BandOf(1, kBlockSize - 1), 1,
                                 [&block](int k) { return block.values[kNaturalIndex[k]]; });
    // The end-of-block symbol is left out when place 63 itself was coded, as the reader then knows
    // that the block is full.
    if (next < kBlockSize) output.Put(table, SymbolOf(0, 0), 0, 0);
  }

  void FirstDc(Output& output, const ScanComponent& component, const QuantisedBlock& block) {
    // Rounds down, not towards zero, so that refining is just the next bit of the two's
    // complement: -5 >> 1 = -3, and with the bit 1 it is -3 * 2 + 1 = -5 again.
    const int value = block.values[0] >> scan_.shift;
    PutValue(output, tables_.dc[component.dcTable], 0, value - predictions_[component.index]);
    predictions_[component.index] = value;
  }

  void RefineDc(Output& output, const ScanComponent&, const QuantisedBlock& block) {
    output.PutBits(block.values[0] >> scan_.shift & 1, 1);
  }

  void FirstAc(Output& output, const ScanComponent& component, const QuantisedBlock& block) {
    const CoefficientSet coefficients = Reaching(block, scan_.shift);
    // The held run belongs to earlier blocks, so it has to precede this block's first symbol.
    if (coefficients != 0) PutEndedBlocks(output);
    const int next =
        PutAcValues(output, tables_.ac[component.acTable], coefficients, scan_.first, [&](int k) {
          const int value = block.values[kNaturalIndex[k]];
          // With a shift of 1, -5 gives (-5 + 1) >> 1 = -2, where a plain shift would give -3. The
          // result is not zero, because Reaching left out smaller magnitudes.
          return (value + ((value >> 31) & ((1 << scan_.shift) - 1))) >> scan_.shift;  // towards zero
        });
    if (next <= scan_.last) EndBlockEarly(output, {});
  }

  // `known` coefficients were sent in earlier passes and get one correction bit; `fresh` ones
  // become nonzero in this pass. `ahead` is the part of the band not yet passed, and passTo
  // removes places from it as it sends their corrections, so each is sent once.
  void RefineAc(Output& output, const ScanComponent& component, const QuantisedBlock& block) {
    auto& table = tables_.ac[component.acTable];
    const CoefficientSet known = Reaching(block, scan_.shift + 1);
    CoefficientSet fresh = Reaching(block, scan_.shift) & ~known;
    CoefficientSet ahead = BandOf(scan_.first, scan_.last);
    const auto passTo = [&](int k) {
      PutCorrections(output, CorrectionsOf(block, ahead & known & BandOf(0, k)));
      ahead &= ~BandOf(0, k);
    };

    if (fresh != 0) PutEndedBlocks(output);
    for (; fresh != 0; fresh &= fresh - 1) {
      const int k = std::countr_zero(fresh);
      int run = 0;
      // Only places that are still zero count towards the run; known ones are skipped. The
      // sixteenth zero completes a symbol, followed by the corrections up to that place, and
      // counting starts anew.
      for (auto zeros = ahead & ~known & BandOf(0, k - 1); zeros != 0; zeros &= zeros - 1) {
        if (++run <= kLongestRun) continue;
        output.Put(table, SymbolOf(kLongestRun, 0), 0, 0);
        passTo(std::countr_zero(zeros));
        run = 0;
      }
      // A fresh coefficient has magnitude 1 at this shift, so its size is 1 and the extra bit is
      // its sign, 1 for positive.
      output.Put(table, SymbolOf(run, 1), block.values[kNaturalIndex[k]] > 0, 1);
      passTo(k);
    }
    // Known coefficients behind the last fresh one still owe their corrections, which travel with
    // the end of the block.
    if (ahead != 0) EndBlockEarly(output, CorrectionsOf(block, ahead & known));
  }

  // The coefficients of the band whose magnitude reaches this bit.
  CoefficientSet Reaching(const QuantisedBlock& block, int bit) const {
    const CoefficientSet nonZero = block.nonZero & BandOf(scan_.first, scan_.last);
    // Spares the loop: whatever is not zero reaches bit 0.
    if (bit == 0) return nonZero;
    CoefficientSet reaching = 0;
    for (CoefficientSet rest = nonZero; rest != 0; rest &= rest - 1) {
      const int k = std::countr_zero(rest);
      reaching |= CoefficientSet{std::abs(block.values[kNaturalIndex[k]]) >> bit != 0} << k;
    }
    return reaching;
  }

  Corrections CorrectionsOf(const QuantisedBlock& block, CoefficientSet coefficients) const {
    Corrections corrections;
    for (; coefficients != 0; coefficients &= coefficients - 1, ++corrections.count) {
      const int magnitude = std::abs(block.values[kNaturalIndex[std::countr_zero(coefficients)]]);
      // The lowest place ends up in the highest bit and so is written first.
      corrections.bits = corrections.bits << 1 | (magnitude >> scan_.shift & 1);
    }
    return corrections;
  }

  // PutBits takes no more than 56 bits, and a block can have 63. Of 40 bits, the upper 8 go first
  // and then the other 32.
  static void PutCorrections(Output& output, Corrections corrections) {
    constexpr int kHalf = 32;
    if (corrections.count > kHalf) {
      output.PutBits(corrections.bits >> kHalf, corrections.count - kHalf);
      corrections = {static_cast<uint32_t>(corrections.bits), kHalf};
    }
    if (corrections.count > 0) output.PutBits(corrections.bits, corrections.count);
  }

  // Blocks with nothing new in the rest of their band share one symbol, which waits until it is complete.
  void EndBlockEarly(Output& output, Corrections corrections) {
    // Comes before this block is counted, so the run that goes out holds only earlier blocks with
    // their own corrections.
    if (heldBits_ + corrections.count > kMaxHeldCorrections) PutEndedBlocks(output);
    if (corrections.count > 0) held_.push_back(corrections);
    heldBits_ += corrections.count;
    if (++endedBlocks_ == kMaxEndedBlocks) PutEndedBlocks(output);
  }

  void PutEndedBlocks(Output& output) {
    if (endedBlocks_ == 0) return;
    // A run of 300 has length 8 and the extra bits 300 - 256 = 44. A single block has length 0,
    // which is the ordinary end-of-block symbol.
    const int length = std::bit_width(endedBlocks_) - 1;
    // The first component will do, since a progressive AC scan has just one.
    output.Put(tables_.ac[scan_.components.front().acTable], SymbolOf(length, 0),
               endedBlocks_ - (1 << length), length);
    for (const Corrections& corrections : held_) PutCorrections(output, corrections);
    held_.clear();
    heldBits_ = 0;
    endedBlocks_ = 0;
  }

  const Stretch& stretch_;
  const Scan& scan_;
  typename Output::Tables& tables_;
  Output& output_;
  std::array<int, kMaxComponents> predictions_{};
  unsigned endedBlocks_ = 0;
  std::vector<Corrections> held_;
  size_t heldBits_ = 0;
};

// Symbols that the spec lacks keep a length of 0.
CodeTable CodeTableOf(const HuffmanSpec& spec) {
  CodeTable table;
  spec.ForEachCode([&table](int symbol, uint32_t code, int length) {
    table[symbol] = {static_cast<uint16_t>(code), static_cast<uint16_t>(length)};
  });
  return table;
}

}  // namespace

TableSet<CodeTable> CodeTablesOf(const TableSet<HuffmanSpec>& specs) {
  return specs.Map(CodeTableOf);
}

// Leaves earlier counts in place, so several stretches can be tallied into one set.
void CountSymbols(const Stretch& stretch, const BlockStore<QuantisedBlock>& store,
                  TableSet<SymbolCounts>& counts) {
  SymbolCounter counter;
  StretchCoder(stretch, counts, counter).Code(store);
}

void CodeStretch(const Stretch& stretch, const BlockStore<QuantisedBlock>& store,
                 const TableSet<CodeTable>& tables, std::vector<uint8_t>& bytes) {
  bytes.clear();
  // Left uninitialised, as bytes are read only after they were written. It must outlive the
  // writer, which points into it.
  BitWriter::Window window;
  BitWriter writer(window, bytes);
  StretchCoder(stretch, tables, writer).Code(store);
  writer.Finish();
}

}  // namespace jpeg
