#include <algorithm>
#include <utility>
#include <vector>

#include <queue>

#include "jpeg/encoding/huffman_tables.h"

namespace jpeg {
namespace {

// Symbols are ranked by size and then by run; that settles ties. The last rank is no symbol: it is counted
// once and then dropped, which leaves the code of all ones free.
constexpr int kReservedRank = (std::max(kMaxDcSize, kMaxAcSize) + 1) * (kLongestRun + 1);
using ForEachRank = std::array<int, kReservedRank + 1>;

int SymbolOfRank(int rank) {
  return SymbolOf(rank % (kLongestRun + 1), rank / (kLongestRun + 1));
}

// Huffman's merging, without a limit to the lengths. Ranks that were never counted get 0.
ForEachRank CodeLengths(const SymbolCounts& counts) {
  using Tree = std::pair<uint64_t, int>;  // its weight, and the rank that stands for it
  const auto mergesLater = [](const Tree& a, const Tree& b) {
    return a.first != b.first ? a.first > b.first : a.second < b.second;
  };
  std::priority_queue<Tree, std::vector<Tree>, decltype(mergesLater)> trees(mergesLater);
  ForEachRank treeOf;
  for (int rank = 0; rank <= kReservedRank; ++rank) {
    treeOf[rank] = rank;
    const uint64_t weight = rank == kReservedRank ? 1 : counts[SymbolOfRank(rank)];
    if (weight > 0) trees.push({weight, rank});
  }

  ForEachRank lengths{};
  while (trees.size() > 1) {
    const Tree lightest = trees.top();
    trees.pop();
    const Tree second = trees.top();
    trees.pop();
    trees.push({lightest.first + second.first, second.second});
    for (int rank = 0; rank <= kReservedRank; ++rank) {
      if (treeOf[rank] == lightest.second) treeOf[rank] = second.second;
      if (treeOf[rank] == second.second) ++lengths[rank];
    }
  }
  return lengths;
}

// Two codes that are too long part: one moves up, the other joins a shorter code, which moves down.
void LimitLengths(std::vector<int>& codesOfLength) {
  for (int length = static_cast<int>(codesOfLength.size()) - 1; length > kMaxCodeLength; --length) {
    while (codesOfLength[length] > 0) {
      int shorter = length - 2;
      while (codesOfLength[shorter] == 0) --shorter;
      codesOfLength[length] -= 2;
      ++codesOfLength[length - 1];
      --codesOfLength[shorter];
      codesOfLength[shorter + 1] += 2;
    }
  }
}

}  // namespace

HuffmanSpec OptimalTable(const SymbolCounts& counts) {
  const ForEachRank lengths = CodeLengths(counts);
  const int longest = *std::max_element(lengths.begin(), lengths.end());
  if (longest == 0) return {};

  HuffmanSpec spec;
  std::vector<int> codesOfLength(longest + 1);
  for (int length = 1; length <= longest; ++length) {
    for (int rank = 0; rank <= kReservedRank; ++rank) {
      if (lengths[rank] != length) continue;
      ++codesOfLength[length];
      if (rank != kReservedRank) spec.symbols.push_back(static_cast<uint8_t>(SymbolOfRank(rank)));
    }
  }
  LimitLengths(codesOfLength);
  const int limit = std::min(longest, kMaxCodeLength);
  --codesOfLength[limit];
  std::copy_n(codesOfLength.begin() + 1, limit, spec.counts.begin());
  return spec;
}

}  // namespace jpeg
