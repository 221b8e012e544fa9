#pragma once

#include <array>
#include <cstdint>

#include "jpeg/common/huffman.h"
#include "jpeg/encoding/plan.h"

namespace jpeg {

// How often each symbol is coded.
using SymbolCounts = std::array<uint64_t, 256>;

// Tables that suit most photos at the plan's scale. For coarse scales they lack the symbols of large values.
TableSet<HuffmanSpec> PresetTables(const EncoderPlan& plan);
bool PresetsAreComplete(const EncoderPlan& plan);

// The presets if they have every symbol counted, or else ones that have all symbols.
TableSet<HuffmanSpec> PresetTablesFor(const EncoderPlan& plan, const TableSet<SymbolCounts>& counts);

// The shortest code for these counts; without symbols when nothing was counted.
HuffmanSpec OptimalTable(const SymbolCounts& counts);

}  // namespace jpeg
