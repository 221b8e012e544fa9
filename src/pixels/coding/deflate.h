#pragma once

#include "pixels/coding/pieces.h"

// Packs what `make` answers for each index into one zlib stream, as PNG and PDF have them, on all cores. The
// bytes do not depend on how many there are.
void DeflateInParallel(int count, const PieceMaker& make,
                       const std::function<void(std::span<const uint8_t> packed)>& write,
                       Progress progress = Progress::kShown);
