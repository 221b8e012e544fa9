#pragma once

#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <thread>
#include <utility>

namespace tbb {

template <typename Value>
class enumerable_thread_specific {
public:
  enumerable_thread_specific() : make_([] { return Value(); }) {}
  explicit enumerable_thread_specific(std::function<Value()> make) : make_(std::move(make)) {}

  Value& local() {
    const std::lock_guard lock(mutex_);
    Value*& value = ofThread_[std::this_thread::get_id()];
    if (!value) value = &values_.emplace_back(make_());
    return *value;
  }

  auto begin() { return values_.begin(); }
  auto end() { return values_.end(); }

private:
  std::function<Value()> make_;
  std::mutex mutex_;
  std::deque<Value> values_;
  std::map<std::thread::id, Value*> ofThread_;
};

}  // namespace tbb
