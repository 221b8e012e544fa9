#include "jpeg/decoding/huffman_decoder.h"

#include <algorithm>

namespace jpeg {

HuffmanDecoder::HuffmanDecoder(const HuffmanSpec& spec, bool (*isPossible)(int symbol)) {
  spec.ForEachCode([&](int symbol, uint32_t code, int length) {
    const Entry entry = isPossible(symbol) ? Entry{static_cast<uint8_t>(length + SizeOf(symbol)),
                                                   static_cast<uint8_t>(RunOf(symbol)),
                                                   static_cast<uint16_t>((1 << SizeOf(symbol)) - 1)}
                                           : kImpossible;
    if (length <= kLookUpBits) {
      const int spare = kLookUpBits - length;
      std::fill_n(shortCodes_.begin() + (code << spare), 1 << spare, entry);
    } else {
      longCodes_.push_back({(code + 1) << (kMaxCodeLength - length), entry});
    }
  });
}

void HuffmanDecoder::MakeGroups() {
  for (uint32_t bits = 0; bits < shortCodes_.size(); ++bits) groups_.push_back(GroupOf(bits));
}

HuffmanDecoder::Group HuffmanDecoder::GroupOf(uint32_t bits) const {
  Group group;
  while (group.length < kLookUpBits) {
    const Entry& entry = shortCodes_[bits << group.length & (shortCodes_.size() - 1)];
    const int codeLength = entry.length - std::popcount(entry.valueMask);
    const int coefficients = group.coefficients + entry.run + 1;
    if (entry.length == 0 || group.length + codeLength > kLookUpBits || coefficients >= kBlockSize) break;
    group.length += entry.length;
    group.endsBlock = entry.valueMask == 0 && entry.run != kLongestRun;
    if (group.endsBlock) break;
    group.coefficients = coefficients;
  }
  return group;
}

HuffmanDecoder::Entry HuffmanDecoder::FindLongCode(uint32_t bits) const {
  const auto found = std::partition_point(longCodes_.begin(), longCodes_.end(),
                                          [bits](const LongCode& code) { return code.end <= bits; });
  return found != longCodes_.end() ? found->entry : kImpossible;
}

}  // namespace jpeg
