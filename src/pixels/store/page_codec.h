#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// A quick coder for runs of 32-bit words. Each record starts with a signed count c: c + 1 literal words
// follow, or, when c is negative, one word that stands 1 - c times. Lengths are multiples of four.

// Nothing when the result would not be smaller than 80 % of the page.
std::optional<std::vector<uint8_t>> CompressPage(std::span<const uint8_t> page);

// False unless `packed` fills the page exactly.
[[nodiscard]] bool ExpandPage(std::span<const uint8_t> packed, std::span<uint8_t> page);
