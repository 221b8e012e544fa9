#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/tool_process.h"
#include "scanner/scan_protocol.h"

// What all jobs share.
struct ScannerService {
  ScannerService();
  ~ScannerService();

  std::filesystem::path program;
  // How long a scanner may be silent before it scans. Some warm their lamp for a minute.
  std::chrono::milliseconds patience = std::chrono::minutes(2);
  // The last job's process, which may still be letting go of the scanner.
  std::unique_ptr<platform::ToolProcess> finishing;
};

ScannerService& GetScannerService();

struct ScannerReply {
  // Both fail with kErrScannerStrangeData when there is no such thing.
  const std::string& Text(size_t field) const;
  int Number(size_t field) const;

  scan::Reply kind;
  std::vector<std::string> fields;
  std::string rows = {};
};

// One job of the scanner's program (scanner/scan_protocol.h), which is cancelled when this ends. Its trouble,
// its crash and its silence are failures. But once it scans it may be silent for minutes, since many scanners
// send nothing until they have read the whole page.
class ScannerProcess {
public:
  explicit ScannerProcess(std::vector<std::string> arguments);
  ~ScannerProcess();

  // Never waits. Neither is called again after kDone or a failure.
  std::optional<ScannerReply> Poll();
  // Escape cancels. `meanwhile` is the place to show progress.
  ScannerReply Next(const std::function<void()>& meanwhile);

private:
  using Clock = std::chrono::steady_clock;

  void WaitForLastJob();
  std::optional<ScannerReply> TakeWholeReply();

  ScannerService& service_;
  std::unique_ptr<platform::ToolProcess> tool_;
  bool holdsDevice_;
  std::string received_;
  size_t taken_ = 0;
  Clock::time_point lastHeard_;
  bool isScanning_ = false;
};
