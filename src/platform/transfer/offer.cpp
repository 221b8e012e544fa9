/*
 * Keeps the forms of a data object and makes each when it is first wanted. Make finds a form by
 * its type and renders it under that form's own mutex, so two forms can be made at once while two
 * requests for one form share a single rendering. Workers carries such work on threads of its own.
 */
#include "platform/transfer/offer.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "core/failure.h"

namespace platform::qt {

Offer::Offer(TDataObject object) {
  for (OfferedFormat& format : object) {
    // Held by pointer, as a mutex can't be moved when the vector grows.
    formats_.push_back(std::make_unique<Format>());
    formats_.back()->offered = std::move(format);
  }
}

std::vector<std::string> Offer::Types() const {
  std::vector<std::string> types;
  for (const auto& format : formats_) types.push_back(format->offered.type);
  return types;
}

bool Offer::Has(const std::string& type) const {
  return Find(type) != nullptr;
}

Offer::Bytes Offer::Make(const std::string& type, Asking asking) {
  Format* format = Find(type);
  if (!format) return nullptr;
  const auto run = [](const std::function<TransferBytes()>& make) {
    TransferBytes bytes;
    std::ignore = Protect([&] { bytes = make(); });
    return std::make_shared<const TransferBytes>(std::move(bytes));
  };
  // A preview is neither locked nor kept: each look makes it anew.
  if (asking == Asking::kToLook && format->offered.preview) return run(format->offered.preview);
  // What has come to nothing stays so, or each form of one thing would put the same question.
  const std::lock_guard lock(format->mutex);
  // Null means not yet tried; an empty result is not null, and so is not tried again.
  if (!format->made) format->made = run(format->offered.render);
  return format->made;
}

void Offer::Forget() {
  for (const auto& format : formats_) {
    if (const std::unique_lock lock(format->mutex, std::try_to_lock); lock) format->made = nullptr;
  }
}

Offer::Format* Offer::Find(const std::string& type) const {
  const auto found =
      std::ranges::find(formats_, type, [](const auto& format) { return format->offered.type; });
  return found == formats_.end() ? nullptr : found->get();
}

void Workers::Run(std::function<void(std::stop_token)> work) {
  // Called only to drop the futures of finished work, so that the list does not grow with each
  // run.
  std::ignore = AreBusy();
  // What the work holds goes when it is done, not when somebody next looks at its thread.
  running_.push_back(std::async(
      std::launch::async,
      [work = std::move(work), stop = stop_.get_token()]() mutable { std::exchange(work, nullptr)(stop); }));
}

bool Workers::AreBusy() {
  std::erase_if(running_, [](const std::future<void>& each) {
    return each.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
  });
  return !running_.empty();
}

}  // namespace platform::qt
