#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "pixels/parallel.h"

// A stream of bytes whose pieces are made on all cores and taken in order. Only a few of them exist at a
// time.

// What a piece should stand for: enough to pack well, and little enough to keep all cores busy.
inline constexpr int64_t kBytesInPiece = 1 << 20;

// Runs on any thread, under the rules of parallel.h.
using PieceMaker = std::function<std::vector<uint8_t>(int index)>;
// Runs on the caller's.
using PieceTaker = std::function<void(int index, std::span<const uint8_t> bytes)>;

void MakePiecesInParallel(int count, Progress progress, const PieceMaker& make, const PieceTaker& take);
