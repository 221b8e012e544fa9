#pragma once

#include <functional>
#include <span>

#include "core/geometry.h"

// Work on all cores. The work runs on any thread: it may lock tiles, load and store planes and copy
// between buffers, but must leave windows, progress and settings alone. No two calls may write the same
// pixel, nor one-bit pixels that share a byte. The first failure stops the work and is raised in the caller.
// Started from inside such work, all of these run as plain loops.

enum class Progress {
  // Runs to its end without a look at the keyboard.
  kSilent,
  // Fills the progress step that is open, and Escape cancels. For the main thread.
  kShown,
};

void ParallelFor(int count, Progress progress, const std::function<void(int index)>& work);

// For the pieces of a TTileIterator or TBandIterator.
void ForEachPieceInParallel(std::span<const LongRect> pieces, Progress progress,
                            const std::function<void(const LongRect& piece)>& work);

// One after the other on the main thread, each inside a progress step of its size; Escape cancels.
void ForEachPieceInOrder(std::span<const LongRect> pieces,
                         const std::function<void(const LongRect& piece)>& work);
