#pragma once

#include "pixels/coding/pieces.h"

// Packs what `make` answers for each index into one zlib stream, as PNG and PDF have them, on all cores. The
// bytes do not depend on how many there are.
void DeflateInParallel(int count, const PieceMaker& make,
                       const std::function<void(std::span<const uint8_t> packed)>& write,
                       Progress progress = Progress::kShown);

// The same for bytes that come from one thread, some megabytes at a time, and are not kept for long: it packs
// only runs, which is several times as fast.
class TDeflateStream {
public:
  using Writer = std::function<void(std::span<const uint8_t> packed)>;

  explicit TDeflateStream(Writer write);

  void Add(std::span<const uint8_t> bytes);
  void Finish();

private:
  Writer write_;
  uint32_t sum_ = 1;
};
