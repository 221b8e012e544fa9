#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "jpeg/common/block_store.h"
#include "jpeg/common/frame.h"
#include "jpeg/common/huffman.h"
#include "jpeg/encoding/huffman_tables.h"

namespace jpeg {

// Rows of a scan's MCUs with no marker among them. A stretch owes nothing to any other, so all can be coded
// at the same time.
struct Stretch {
  const Scan* scan;
  const ScanLayout* layout;
  int firstRow;
  int rows;
};

struct HuffmanCode {
  uint16_t bits = 0;
  uint16_t length = 0;
};
using CodeTable = std::array<HuffmanCode, 256>;  // by symbol

TableSet<CodeTable> CodeTablesOf(const TableSet<HuffmanSpec>& specs);

// Adds the symbols that coding the stretch would take.
void CountSymbols(const Stretch& stretch, const BlockStore<QuantisedBlock>& store,
                  TableSet<SymbolCounts>& counts);

// Replaces `bytes` by the coded data, ready for the file. The tables must have all its symbols.
void CodeStretch(const Stretch& stretch, const BlockStore<QuantisedBlock>& store,
                 const TableSet<CodeTable>& tables, std::vector<uint8_t>& bytes);

}  // namespace jpeg
