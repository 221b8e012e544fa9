#pragma once

#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>

// How far the memory that the process holds has risen, at most, since this was made.
class PeakMemory {
public:
  PeakMemory() { std::ofstream("/proc/self/clear_refs") << "5"; }  // forgets earlier peaks

  int64_t Bytes() const { return StatusBytes("VmHWM:") - before_; }

private:
  static int64_t StatusBytes(std::string_view field) {
    std::ifstream status("/proc/self/status");
    int64_t kilobytes = 0;
    for (std::string word; status >> word;) {
      if (word == field) status >> kilobytes;
    }
    return kilobytes * 1024;
  }

  int64_t before_ = StatusBytes("VmRSS:");
};
