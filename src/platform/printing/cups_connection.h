#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/printing/cups_library.h"
#include "platform/printing/paper.h"

namespace platform {

// To the print service, for the thread that makes it. Its calls block.
class CupsConnection {
public:
  // A call fails when nothing has moved for that long, or sooner once `isAbandoned` says so.
  explicit CupsConnection(std::chrono::seconds patience, std::function<bool()> isAbandoned = {});
  ~CupsConnection() { CUPS_CALL(httpClose)(http_); }
  CupsConnection(const CupsConnection&) = delete;
  CupsConnection& operator=(const CupsConnection&) = delete;

  // Null if there is no service.
  http_t* Get() const { return http_; }
  // An empty list of printers does not tell.
  bool Answers();
  bool HasGivenUp() const { return hasGivenUp_; }
  void NoteProgress() { lastProgress_ = std::chrono::steady_clock::now(); }

private:
  bool WaitsOn();

  std::chrono::seconds patience_;
  std::function<bool()> isAbandoned_;
  std::chrono::steady_clock::time_point lastProgress_;
  http_t* http_;
  bool hasGivenUp_ = false;
};

// One queue of the service.
class CupsQueue {
public:
  CupsQueue(CupsConnection& connection, const std::string& name);
  ~CupsQueue();
  CupsQueue(const CupsQueue&) = delete;
  CupsQueue& operator=(const CupsQueue&) = delete;

  bool Exists() const { return info_ != nullptr; }
  // As the list of printers tells it. Empty if it does not.
  std::string Fact(const char* name) const;
  // Whether the printer itself can be asked, past its queue.
  bool HasReachableDevice() const;
  // The caller deletes the answer. Null if there is none within some seconds.
  ipp_t* AskDevice(std::vector<const char*> attributes) const;
  // The default first. A size may come several times.
  std::vector<Paper> Papers() const;
  // Null if it does not tell.
  ipp_attribute_t* Default(const char* option) const;
  bool Supports(const char* option, const char* value) const;
  // As cupsAddOption.
  int AddPaperOption(const Paper& paper, int count, cups_option_t** options) const;

private:
  std::vector<cups_size_t> Sizes() const;
  std::optional<cups_size_t> DefaultSize() const;

  http_t* http_;
  cups_dest_t* destination_;
  cups_dinfo_t* info_;
};

}  // namespace platform
