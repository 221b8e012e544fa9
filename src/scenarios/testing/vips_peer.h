#pragma once

// For the benchmarks that race libvips.

#include <cstdlib>
#include <string>
#include <vector>
#include <vips/vips8>

#include "pixels/flat_buffer.h"
#include "pixels/store/virtual_memory.h"
#include "testing/best_times.h"

// Gives both sides room to work in memory, and the program a display that is only there.
inline void StartRacingVips(const char* program) {
  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  if (VIPS_INIT(program)) vips_error_exit(nullptr);
  // Or it would answer a repeated job from its cache.
  vips_cache_set_max(0);
  VirtualMemorySettings roomy = ConfiguredVirtualMemory();
  roomy.budget = int64_t{1} << 30;
  InitVirtualMemory(roomy);
}

inline vips::VImage ToVips(const std::vector<const TPixelBuffer*>& channels) {
  const LongRect bounds = channels.front()->Bounds();
  const int bands = static_cast<int>(channels.size());
  std::vector<uint8_t> bytes(size_t{1} * bounds.Height() * bounds.Width() * bands);
  for (int band = 0; band < bands; ++band) {
    LoadPlaneFromPixelBuffer(*channels[band], bounds, Plane{&bytes[band], bounds.Width() * bands, bands});
  }
  return vips::VImage(vips_image_new_from_memory_copy(bytes.data(), bytes.size(), bounds.Width(),
                                                      bounds.Height(), bands, VIPS_FORMAT_UCHAR));
}

inline void Race(const std::string& task, const std::function<void()>& theirs,
                 const std::function<void()>& ours) {
  RegisterJob(task + "/vips", Cores::kAll, theirs);
  RegisterJob(task + "/ours", Cores::kAll, ours);
}

inline double RatioOf(BestTimes& times, const std::string& task) {
  return times.Milliseconds(task + "/ours") / times.Milliseconds(task + "/vips");
}
