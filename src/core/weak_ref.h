#pragma once

#include <cstddef>
#include <memory>

// Base of objects that others point to without owning them: the current target, the hot view, a window
// that may close while an event for it waits.
class TWeakTarget {
public:
  TWeakTarget(const TWeakTarget&) = delete;
  TWeakTarget& operator=(const TWeakTarget&) = delete;

protected:
  TWeakTarget() = default;
  ~TWeakTarget() = default;

  // For a derived destructor that calls out: nobody should find the object half destroyed.
  void ClearWeakRefs() { life_.reset(); }

private:
  template <typename>
  friend class TWeakRef;

  std::shared_ptr<const void> life_ = std::make_shared<char>();
};

// A pointer that turns null when its object goes.
template <typename T>
class TWeakRef {
public:
  TWeakRef() = default;
  TWeakRef(std::nullptr_t) {}
  TWeakRef(T* object) : object_(object) {
    if (object) life_ = static_cast<const TWeakTarget*>(object)->life_;
  }

  T* Get() const { return life_.expired() ? nullptr : object_; }
  T& operator*() const { return *Get(); }
  T* operator->() const { return Get(); }
  explicit operator bool() const { return !life_.expired(); }

  friend bool operator==(const TWeakRef& ref, const T* object) { return ref.Get() == object; }

private:
  T* object_ = nullptr;
  std::weak_ptr<const void> life_;
};
