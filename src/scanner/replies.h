#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "scanner/scan_protocol.h"

// The way to the editor. Once that has stopped listening, all that is sent is dropped.
class Replies {
public:
  // Takes the standard output for itself: what a driver prints there goes to the standard error.
  Replies();

  void Send(scan::Reply reply, const std::vector<std::string>& fields = {}) const;
  void SendNumbers(scan::Reply reply, const std::vector<int>& numbers) const;
  void SendRows(std::span<const uint8_t> samples) const;
  // From any thread. It frees one that waits in a Send.
  void HangUp() const;

private:
  void Write(const void* bytes, size_t count) const;

  int channel_;
};
