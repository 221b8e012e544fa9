#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

// Keeps a listener connected for as long as it lives. It may outlive the signal.
class [[nodiscard]] Connection {
public:
  Connection() = default;
  Connection(Connection&&) = default;
  Connection& operator=(Connection&&) = default;

private:
  template <typename...>
  friend class Signal;

  explicit Connection(std::shared_ptr<const void> listener) : listener_(std::move(listener)) {}

  std::shared_ptr<const void> listener_;
};

// News that any number of others may listen to, in the order in which they connected. For the main thread.
//
// A listener may connect and disconnect anyone, and destroy the signal: who has left is not called any more,
// and who has joined hears only the next news.
template <typename... Arguments>
class Signal {
public:
  using Listener = std::function<void(Arguments...)>;

  Signal() = default;
  Signal(const Signal&) = delete;
  Signal& operator=(const Signal&) = delete;

  Connection Connect(Listener listener) const {
    std::erase_if(listeners_, [](const auto& entry) { return entry.expired(); });
    const auto kept = std::make_shared<const Listener>(std::move(listener));
    listeners_.push_back(kept);
    return Connection(kept);
  }

  void Emit(Arguments... arguments) {
    for (const auto& entry : Listeners(listeners_)) {
      if (const auto listener = entry.lock()) (*listener)(arguments...);
    }
  }

private:
  using Listeners = std::vector<std::weak_ptr<const Listener>>;

  mutable Listeners listeners_;
};
