#include "formats/tiff/rows/lzw.h"

#include <algorithm>
#include <cstring>
#include <numeric>

namespace tif {
namespace {

constexpr uint32_t kSingleBytes = 256;
constexpr uint32_t kClearCode = 256;
constexpr uint32_t kEndCode = 257;
constexpr uint32_t kFirstString = 258;
constexpr uint32_t kLastWrittenString = 4092;
constexpr int kNarrowest = 9;
constexpr int kWidest = 12;
constexpr uint32_t kCodeCount = 1 << kWidest;
// Strings up to this length are copied in one step, along with whatever follows them.
constexpr size_t kShortString = 16;

// Also counts the strings, since the width of the codes follows them.
class CodeWriter {
public:
  explicit CodeWriter(uint8_t* to) : to_(to) {}

  uint32_t NextCode() const { return nextCode_; }
  void CountString() { width_ += ++nextCode_ == 1u << width_; }
  void Clear() {
    Put(kClearCode);
    width_ = kNarrowest;
    nextCode_ = kFirstString;
  }

  // Stores three bytes each time and keeps those that are whole, which spares it a branch.
  void Put(uint32_t code) {
    bits_ = bits_ << width_ | code;
    bitCount_ += width_;
    const uint32_t top = bits_ << (24 - bitCount_);
    for (int i = 0; i < 3; ++i) to_[i] = static_cast<uint8_t>(top >> (16 - 8 * i));
    to_ += bitCount_ >> 3;
    bitCount_ &= 7;
  }
  uint8_t* End() const { return to_ + (bitCount_ > 0); }

private:
  uint8_t* to_;
  uint32_t bits_ = 0;
  int bitCount_ = 0;
  int width_ = kNarrowest;
  uint32_t nextCode_ = kFirstString;
};

// From a code and a byte to the code of both. A slot holds the key above the code, or 0.
class StringTable {
public:
  // Of this key, or the empty one where it belongs.
  uint32_t& SlotOf(uint32_t key) {
    uint32_t at = key * 0x9E3779B1u >> (32 - kSlotBits);
    while (slots_[at] != 0 && slots_[at] >> kWidest != key) at = (at + 1) % slots_.size();
    return slots_[at];
  }
  void Clear() { slots_.fill(0); }

private:
  static constexpr int kSlotBits = 15;
  std::array<uint32_t, 1 << kSlotBits> slots_ = {};
};

}  // namespace

size_t EncodeLZW(std::span<const uint8_t> bytes, uint8_t* to) {
  CodeWriter writer(to);
  writer.Clear();
  if (!bytes.empty()) {
    StringTable table;
    uint32_t current = bytes.front();
    for (const uint8_t byte : bytes.subspan(1)) {
      const uint32_t key = current << 8 | byte;
      uint32_t& slot = table.SlotOf(key);
      if (slot != 0) {
        current = slot % kCodeCount;
        continue;
      }
      writer.Put(current);
      current = byte;
      if (writer.NextCode() > kLastWrittenString) {
        writer.Clear();
        table.Clear();
      } else {
        slot = key << kWidest | writer.NextCode();
        writer.CountString();
      }
    }
    writer.Put(current);
    writer.CountString();  // as the decoder will
  }
  writer.Put(kEndCode);
  return writer.End() - to;
}

LZWDecoder::LZWDecoder() : history_(kSingleBytes) {
  std::iota(history_.begin(), history_.end(), 0);
  for (uint32_t code = 0; code < kSingleBytes; ++code) strings_[code] = {code, 1};
}

void LZWDecoder::StartStrip() {
  state_ = {};
  taken_ = filled_ = 0;
}

std::optional<size_t> LZWDecoder::DecodeLZW(std::span<const uint8_t> packed, std::span<uint8_t> to) {
  constexpr size_t kBytesAtOnce = 1 << 15;
  for (std::span<const uint8_t> rest = packed;;) {
    const size_t count = std::min(filled_ - taken_, to.size());
    std::copy_n(history_.data() + taken_, count, to.data());
    taken_ += count;
    to = to.subspan(count);
    if (to.empty()) return packed.size() - rest.size();
    ForgetWhatIsOver();
    if (!DecodeStrings(rest, std::min(to.size(), kBytesAtOnce))) return std::nullopt;
  }
}

void LZWDecoder::ForgetWhatIsOver() {
  if (state_.previousLength == 0) filled_ = kSingleBytes;
  if (state_.nextCode == kCodeCount) filled_ = strings_.back().start + strings_.back().length;
  taken_ = filled_;
}

// Stops early at a clear code.
bool LZWDecoder::DecodeStrings(std::span<const uint8_t>& packed, size_t wanted) {
  const size_t goal = filled_ + wanted;
  history_.resize(std::max(history_.size(), goal + kCodeCount + kShortString));
  // In registers: any byte that is stored might otherwise be one of them.
  uint8_t* const history = history_.data();
  auto [bits, bitCount, width, nextCode, previousLength] = state_;
  const uint8_t *next = packed.data(), *const end = next + packed.size();
  auto at = static_cast<uint32_t>(filled_);

  while (at < goal) {
    if (bitCount < width) {
      for (; bitCount <= 48 && next != end; bitCount += 8) bits = bits << 8 | *next++;
      if (bitCount < width) return false;
    }
    bitCount -= width;
    const uint32_t code = bits >> bitCount & ((1u << width) - 1);
    if (code == kClearCode) {
      width = kNarrowest;
      nextCode = kFirstString;
      previousLength = 0;
      break;
    }
    if (previousLength > 0 && nextCode < kCodeCount) {
      strings_[nextCode++] = {at - previousLength, previousLength + 1};
      width += nextCode + 1 == 1u << width && width < kWidest;
    }
    if (code == kEndCode || code >= nextCode) return false;

    const auto [start, length] = strings_[code];
    history[at] = history[start];  // the newest string ends with this byte
    if (length <= kShortString) {
      std::memmove(history + at, history + start, kShortString);
    } else {
      std::memmove(history + at, history + start, length);
    }
    at += previousLength = length;
  }
  state_ = {bits, bitCount, width, nextCode, previousLength};
  filled_ = at;
  packed = {next, end};
  return true;
}

}  // namespace tif
