// The time from starting the binary with a 24-megapixel JPEG to the paint that leaves nothing pending, beside
// the time that djpeg needs just to decode that file.

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <vector>

#include "app/testing/private_home.h"
#include "app/testing/program_process.h"
#include "app/testing/program_timing.h"
#include "jpeg/testing/reference_tools.h"
#include "testing/temporary_folder.h"

namespace {

constexpr int kRounds = 11;

double MillisecondsOfDjpeg(const std::filesystem::path& photo) {
  const auto start = std::chrono::steady_clock::now();
  ProgramProcess process({"djpeg", "-outfile", "/dev/null", photo}, "/usr/bin/env");
  if (process.WaitForExit() != 0) {
    std::fprintf(stderr, "djpeg failed:\n%s", process.ErrorOutput().c_str());
    std::exit(EXIT_FAILURE);
  }
  return MillisecondsSince(start);
}

}  // namespace

int main() {
  const PrivateHome home;
  const char* platform = ChoosePlatformForTiming();
  const std::filesystem::path photo = home.Path() / "photo.jpg";
  // As a camera writes it.
  PutFile(photo, jpeg::Cjpeg(jpeg::MakePhoto(6000, 4000), "-quality 92"));

  // In turns, so that both meet the same load.
  std::vector<double> ours;
  std::vector<double> theirs;
  for (int round = 0; round < kRounds; ++round) {
    ours.push_back(MillisecondsUntilReady("brevanto", {photo}));
    theirs.push_back(MillisecondsOfDjpeg(photo));
  }

  std::printf("A JPEG of 6000 x 4000 pixels and %.1f MB (%s, median of %d):\n",
              static_cast<double>(std::filesystem::file_size(photo)) / 1e6, platform, kRounds);
  std::printf("  brevanto, from its start to the whole photo  %6.1f ms\n", Median(ours));
  std::printf("  djpeg, decoding only                         %6.1f ms\n", Median(theirs));
  std::printf("open %.2f\n", Median(ours) / Median(theirs));
}
