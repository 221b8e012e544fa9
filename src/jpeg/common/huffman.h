#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <vector>

namespace jpeg {

inline constexpr int kMaxCodeLength = 16;
inline constexpr int kMaxTables = 4;  // of each sort: DC, AC, quantisers

// A symbol is a run of zeros and the size in bits of the value behind them; DC symbols have no run. Size 0
// ends the block, or 2^run blocks and more in a progressive scan, except with the longest run: 16 zeros.
inline constexpr int kLongestRun = 15;
inline constexpr int kMaxDcSize = 11;
inline constexpr int kMaxAcSize = 10;
inline constexpr int kMostSymbols = 256;  // in one table

constexpr int SymbolOf(int run, int size) {
  return run << 4 | size;
}
constexpr int RunOf(int symbol) {
  return symbol >> 4;
}
constexpr int SizeOf(int symbol) {
  return symbol & 15;
}

// What samples of 8 bits can need. The tables of some files list more.
constexpr bool IsDcSymbol(int symbol) {
  return symbol <= kMaxDcSize;
}
constexpr bool IsProgressiveAcSymbol(int symbol) {
  return SizeOf(symbol) <= kMaxAcSize;
}
constexpr bool IsSequentialAcSymbol(int symbol) {
  const bool isValue = SizeOf(symbol) > 0;
  return IsProgressiveAcSymbol(symbol) && (isValue || RunOf(symbol) == 0 || RunOf(symbol) == kLongestRun);
}

// A Huffman table as a file holds it.
struct HuffmanSpec {
  std::array<uint8_t, kMaxCodeLength> counts{};  // of the codes of length 1, 2, ...
  std::vector<uint8_t> symbols;                  // by rising code

  // Calls visit(symbol, code, length) by rising code.
  template <typename Visit>
  void ForEachCode(Visit visit) const {
    uint32_t code = 0;
    auto symbol = symbols.begin();
    for (int length = 1; length <= kMaxCodeLength; ++length, code *= 2) {
      for (int left = counts[length - 1]; left > 0; --left) visit(*symbol++, code++, length);
    }
  }
};

// Something for each Huffman table of an image.
template <typename Table>
struct TableSet {
  std::array<Table, kMaxTables> dc{};
  std::array<Table, kMaxTables> ac{};

  template <typename Result>
  TableSet<Result> Map(Result (*convert)(const Table&)) const {
    TableSet<Result> results;
    std::transform(dc.begin(), dc.end(), results.dc.begin(), convert);
    std::transform(ac.begin(), ac.end(), results.ac.begin(), convert);
    return results;
  }
};

// Coded data begins with the top bit of its first byte.
inline uint64_t SwapBigEndian(uint64_t word) {
  return std::endian::native == std::endian::little ? __builtin_bswap64(word) : word;
}

inline uint64_t LoadBits(const uint8_t* bytes) {
  uint64_t word;
  std::memcpy(&word, bytes, sizeof word);
  return SwapBigEndian(word);
}

inline void StoreBits(uint64_t bits, uint8_t* bytes) {
  const uint64_t word = SwapBigEndian(bits);
  std::memcpy(bytes, &word, sizeof word);
}

}  // namespace jpeg
