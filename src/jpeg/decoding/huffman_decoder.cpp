#include "jpeg/decoding/huffman_decoder.h"

#include <algorithm>

namespace jpeg {

HuffmanDecoder::HuffmanDecoder(const HuffmanSpec& spec) {
  spec.ForEachCode([this](int symbol, uint32_t code, int length) {
    const Entry entry{static_cast<uint8_t>(length + SizeOf(symbol)), static_cast<uint8_t>(RunOf(symbol)),
                      static_cast<uint16_t>((1 << SizeOf(symbol)) - 1)};
    if (length <= kLookUpBits) {
      const int spare = kLookUpBits - length;
      std::fill_n(shortCodes_.begin() + (code << spare), 1 << spare, entry);
    } else {
      longCodes_.push_back({(code + 1) << (kMaxCodeLength - length), entry});
    }
  });
}

HuffmanDecoder::Entry HuffmanDecoder::FindLongCode(uint32_t bits) const {
  const auto found = std::partition_point(longCodes_.begin(), longCodes_.end(),
                                          [bits](const LongCode& code) { return code.end <= bits; });
  return found != longCodes_.end() ? found->entry : Entry{kMaxCodeLength, Event::kImpossibleRun, 1};
}

}  // namespace jpeg
