/*
 * Makes pieces in parallel batches and hands each batch over in order before the next starts,
 * which bounds the memory in use.
 */
#include "pixels/coding/pieces.h"

#include <algorithm>
#include <optional>

#include "foundation/progress/progress.h"

void MakePiecesInParallel(int count, Progress progress, const PieceMaker& make, const PieceTaker& take) {
  constexpr int kPiecesAtOnce = 32;
  for (int first = 0; first < count; first += kPiecesAtOnce) {
    const int batch = std::min(kPiecesAtOnce, count - first);
    std::optional<TProgressPart> part;
    // A share of what is left: 70 pieces give 32/70, 32/38 and 6/6.
    if (progress == Progress::kShown) part.emplace(static_cast<double>(batch) / (count - first));
    std::vector<std::vector<uint8_t>> pieces(batch);
    ParallelFor(batch, progress, [&](int index) { pieces[index] = make(first + index); });
    for (int index = 0; index < batch; ++index) take(first + index, pieces[index]);
  }
}
