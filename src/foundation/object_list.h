#pragma once

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "core/failure.h"

// A list that may be changed, emptied or even destroyed while it is walked:
//
//   for (TView* view : subviews) view->Close();
//   for (TView* view : subviews.Backward()) ...
//
// A walk visits no entry twice and none that was removed. It visits a new entry only if that was put among
// those still to come, so never one added at the far end. Take the entry by value: a reference to it
// lasts only until the list changes. Indexes count from 0. Where nothing changes during a walk, use a vector.
template <typename T>
class TObjectList {
  enum class Direction { kForward, kBackward };

public:
  class Cursor {
  public:
    Cursor(const Cursor&) = delete;
    Cursor& operator=(const Cursor&) = delete;
    ~Cursor() {
      if (!list_) return;
      Cursor** link = &list_->cursors_;
      while (*link != this) link = &(*link)->next_;
      *link = next_;
    }

    const T& operator*() const { return list_->items_[*current_]; }
    void operator++() {
      current_.reset();
      if (list_ && first_ < end_) current_ = direction_ == Direction::kForward ? first_++ : --end_;
    }
    bool operator==(std::default_sentinel_t) const { return !current_; }

  private:
    friend TObjectList;

    Cursor(const TObjectList& list, Direction direction)
        : list_(&list), next_(list.cursors_), direction_(direction), end_(list.Count()) {
// GCC does not see that the destructor takes the pointer out again.
#pragma GCC diagnostic push
#ifndef __clang__
#pragma GCC diagnostic ignored "-Wdangling-pointer"
#endif
      list.cursors_ = this;
#pragma GCC diagnostic pop
      ++*this;
    }

    void Inserted(size_t index) {
      if (index < first_ || (index == first_ && direction_ == Direction::kBackward)) ++first_;
      if (index < end_) ++end_;
    }
    void Deleted(size_t index) {
      if (index < first_) --first_;
      if (index < end_) --end_;
    }

    const TObjectList* list_;
    Cursor* next_;
    Direction direction_;
    size_t first_ = 0;  // the entries still to come are [first_, end_)
    size_t end_;
    std::optional<size_t> current_;
  };

  struct BackwardWalk {
    const TObjectList& list;
    Cursor begin() const { return list.NewCursor(Direction::kBackward); }
    std::default_sentinel_t end() const { return {}; }
  };

  TObjectList() = default;
  TObjectList(const TObjectList&) = delete;
  TObjectList& operator=(const TObjectList&) = delete;
  ~TObjectList() {
    for (Cursor* cursor = cursors_; cursor; cursor = cursor->next_) cursor->list_ = nullptr;
  }

  Cursor begin() const {
    return NewCursor(Direction::kForward);
  }
  std::default_sentinel_t end() const {
    return {};
  }
  BackwardWalk Backward() const {
    return {*this};
  }
  // For the standard algorithms; good until the list changes.
  std::span<const T> Items() const {
    return items_;
  }

  size_t Count() const {
    return items_.size();
  }
  bool IsEmpty() const {
    return items_.empty();
  }
  const T& At(size_t index) const {
    if (index >= Count()) FailProgramError();
    return items_[index];
  }
  const T& First() const {
    return At(0);
  }
  const T& Last() const {
    return At(Count() - 1);
  }

  template <typename Predicate>
  std::optional<size_t> FindIndex(Predicate matches) const {
    const auto found = std::find_if(items_.begin(), items_.end(), matches);
    if (found == items_.end()) return std::nullopt;
    return found - items_.begin();
  }
  std::optional<size_t> IndexOf(const T& item) const {
    return FindIndex([&](const T& other) { return other == item; });
  }
  bool Contains(const T& item) const {
    return IndexOf(item).has_value();
  }

  void InsertAt(size_t index, T item) {
    if (index > Count()) FailProgramError();
    items_.insert(items_.begin() + index, std::move(item));
    for (Cursor* cursor = cursors_; cursor; cursor = cursor->next_) cursor->Inserted(index);
  }
  void InsertFirst(T item) {
    InsertAt(0, std::move(item));
  }
  void AddLast(T item) {
    InsertAt(Count(), std::move(item));
  }

  // Hands the entry out, so an owned object dies only when the list is in order again.
  T DeleteAt(size_t index) {
    if (index >= Count()) FailProgramError();
    T item = std::move(items_[index]);
    items_.erase(items_.begin() + index);
    for (Cursor* cursor = cursors_; cursor; cursor = cursor->next_) cursor->Deleted(index);
    return item;
  }
  T PopLast() {
    return DeleteAt(Count() - 1);
  }
  // Removes the first such entry and answers whether there was one.
  bool Remove(const T& item) {
    const std::optional<size_t> index = IndexOf(item);
    if (index) DeleteAt(*index);
    return index.has_value();
  }
  void DeleteAll() {
    while (!IsEmpty()) PopLast();
  }

private:
  Cursor NewCursor(Direction direction) const {
    return Cursor(*this, direction);
  }

  std::vector<T> items_;
  mutable Cursor* cursors_ = nullptr;
};
