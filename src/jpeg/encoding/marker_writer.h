#pragma once

#include <cstdint>
#include <vector>

#include "jpeg/common/huffman.h"
#include "jpeg/encoder.h"
#include "jpeg/encoding/plan.h"

namespace jpeg {

// From the start of the file to just before its Huffman tables.
std::vector<uint8_t> FileHeader(const JPEGCompressParams& params, const EncoderPlan& plan);

// Those tables that have symbols.
std::vector<uint8_t> HuffmanSegment(const TableSet<HuffmanSpec>& tables);

std::vector<uint8_t> ScanHeader(const Frame& frame, const Scan& scan);

std::vector<uint8_t> Marker(int code);

}  // namespace jpeg
