#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string>
#include <vector>

#include "platform/transfer/data_object.h"

namespace platform::qt {

// Tells apart a look at what is dragged from the wish to have it.
enum class Asking { kToHave, kToLook };

// A data object while other programs may ask for it, from any thread. What has been made stays until Forget.
class Offer {
public:
  using Bytes = std::shared_ptr<const TransferBytes>;

  explicit Offer(TDataObject object);

  std::vector<std::string> Types() const;
  bool Has(const std::string& type) const;
  // Empty if it can't be made, null if nothing of that type is offered. Waits if another thread is making it.
  Bytes Make(const std::string& type, Asking asking = Asking::kToHave);
  // Never waits: what is being made stays.
  void Forget();

private:
  struct Format {
    OfferedFormat offered;
    std::mutex mutex;
    Bytes made;
  };

  Format* Find(const std::string& type) const;

  std::vector<std::unique_ptr<Format>> formats_;
};

// Runs work on threads that end before this does.
class Workers {
public:
  ~Workers() { stop_.request_stop(); }

  void Run(std::function<void(std::stop_token)> work);
  bool AreBusy();

private:
  std::stop_source stop_;
  std::vector<std::future<void>> running_;  // each waits for its thread as it goes
};

}  // namespace platform::qt
