// paging_bench [side]: lays a layer of noise over a photo of noise with an eighth of the memory that this
// needs, and again with all of it, as far as the machine has it. The last line gives how much longer paging
// takes, and how far the process went over its budget. The largest side, 30000, takes minutes and 9 GB of
// scratch space.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "compositing/compositor.h"
#include "compositing/testing/peak_memory.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/testing/test_block.h"
#include "pixels/testing/test_pixels.h"

namespace {

constexpr int64_t kMegabyte = 1 << 20;
constexpr int kUsualSide = 8000;
constexpr int kChannelsAtOnce = 10;  // photo, layer with its transparency, and result

double SecondsToComposite(int side, int64_t budget) {
  VirtualMemorySettings settings = ConfiguredVirtualMemory();
  settings.budget = std::min(budget, settings.budget);
  InitVirtualMemory(settings);

  const LongRect bounds{0, 0, side, side};
  ChannelSet photo, layer;
  for (int slot = 0; slot < 3; ++slot) {
    photo[slot] = NewBufferOf(bounds, Noise(1 + slot));
    layer[slot] = NewBufferOf(bounds, Noise(4 + slot));
  }
  layer[kTransparencySlot] = NewBufferOf(bounds, Noise(7));

  const auto start = std::chrono::steady_clock::now();
  CompositeRect(layer, photo, bounds, {}, {});
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

int main(int argc, char** argv) {
  const int side = argc > 1 && std::atoi(argv[1]) > 0 ? std::atoi(argv[1]) : kUsualSide;
  const int64_t needed = int64_t{side} * side * kChannelsAtOnce;
  const int64_t budget = std::max(needed / 8, 8 * kMegabyte);

  const PeakMemory peak;
  const double paged = SecondsToComposite(side, budget);
  const double excess = double(peak.Bytes() - budget) / kMegabyte;
  const double inMemory = SecondsToComposite(side, 2 * needed);

  std::printf("paged: %.3f s in %lld MB; in memory: %.3f s\n", paged,
              static_cast<long long>(budget / kMegabyte), inMemory);
  std::printf("slower %.1f excessMB %.0f\n", paged / inMemory, excess);
}
