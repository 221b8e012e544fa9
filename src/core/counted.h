#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <utility>

// Base of the large things that documents, commands and views share.
class TCountedObject {
public:
  TCountedObject(const TCountedObject&) = delete;
  TCountedObject& operator=(const TCountedObject&) = delete;
  virtual ~TCountedObject() = default;

  int ReferenceCount() const { return count_; }

protected:
  TCountedObject() = default;

private:
  template <typename>
  friend class TCountedRef;

  void AddCount() const { ++count_; }
  void DropCount() const;

  mutable std::atomic<int> count_ = 0;
};

// Keeps a counted object alive. The count is in the object, so a reference can be made from a plain
// pointer at any time.
template <typename T>
class TCountedRef {
public:
  TCountedRef() = default;
  TCountedRef(std::nullptr_t) {}
  explicit TCountedRef(T* object) : object_(object) {
    if (object_) object_->AddCount();
  }
  TCountedRef(const TCountedRef& other) : TCountedRef(other.object_) {}
  TCountedRef(TCountedRef&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <std::derived_from<T> Derived>
  TCountedRef(const TCountedRef<Derived>& other) : TCountedRef(other.Get()) {}
  ~TCountedRef() {
    if (object_) object_->DropCount();
  }

  // Takes the new object before it drops the old one, which may be what keeps the new one alive.
  TCountedRef& operator=(TCountedRef other) noexcept {
    Swap(other);
    return *this;
  }
  void Swap(TCountedRef& other) noexcept { std::swap(object_, other.object_); }
  void Clear() { *this = nullptr; }

  T* Get() const { return object_; }
  T& operator*() const { return *object_; }
  T* operator->() const { return object_; }
  explicit operator bool() const { return object_ != nullptr; }

  friend bool operator==(const TCountedRef&, const TCountedRef&) = default;

private:
  T* object_ = nullptr;
};

template <typename T, typename... Arguments>
TCountedRef<T> MakeCounted(Arguments&&... arguments) {
  return TCountedRef<T>(new T(std::forward<Arguments>(arguments)...));
}
