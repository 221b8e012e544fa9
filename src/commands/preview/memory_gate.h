#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

// Lets as many threads work as the memory has room for, and always one.
class MemoryGate {
public:
  explicit MemoryGate(int64_t room) : room_(room) {}

  // Waits for so many bytes, and holds them for as long as it lives.
  class Pass {
  public:
    Pass(MemoryGate& gate, int64_t bytes);
    Pass(const Pass&) = delete;
    Pass& operator=(const Pass&) = delete;
    ~Pass();

  private:
    MemoryGate& gate_;
    int64_t bytes_;
  };

private:
  const int64_t room_;
  int64_t held_ = 0;
  std::mutex mutex_;
  std::condition_variable freed_;
};
