/*
 * Counts the bytes held under a mutex. A request larger than all the room gets in once nothing
 * else is held.
 */
#include "commands/preview/memory_gate.h"

MemoryGate::Pass::Pass(MemoryGate& gate, int64_t bytes) : gate_(gate), bytes_(bytes) {
  std::unique_lock lock(gate.mutex_);
  gate.freed_.wait(lock, [&] { return gate.held_ == 0 || gate.held_ + bytes <= gate.room_; });
  gate.held_ += bytes;
}

MemoryGate::Pass::~Pass() {
  const std::lock_guard lock(gate_.mutex_);
  gate_.held_ -= bytes_;
  // Waiters want different amounts, so each has to look again.
  gate_.freed_.notify_all();
}
