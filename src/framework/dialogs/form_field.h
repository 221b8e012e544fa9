#pragma once

#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "codes/framework/controls.h"
#include "codes/types.h"
#include "framework/dialogs/bound.h"

class TView;

// One view of a Form, and what the form does about it.
class FormField {
public:
  using Action = std::function<void()>;
  using Condition = std::function<bool()>;

  explicit FormField(TView& view) : view_(view) {}
  virtual ~FormField() = default;

  // The user has changed it, and its variable has the new value.
  FormField& OnChange(Action action);
  // The view has sent this event, as a slider does kEventSliderReleased.
  FormField& On(EventNumber event, Action action);
  // Both are asked again after every change, and also hold for the view's label and its subviews.
  FormField& EnabledIf(Condition condition);
  FormField& ShownIf(Condition condition);

private:
  friend class Form;

  enum class When { kIfChanged, kAlways };

  // From the variable to the view.
  virtual void Show(When) {}
  // The other way; answers whether the variable has changed.
  virtual bool Take(When) { return false; }
  virtual void Remember() {}
  virtual void PutBack() {}

  template <typename Value>
  friend class BoundField;

  TView& view_;
  Action conditionsChanged_;
  std::vector<Action> changeActions_;
  std::vector<std::pair<EventNumber, Action>> eventActions_;
  Condition enabledIf_;
  Condition shownIf_;
};

// How a value gets into a view and out again.
template <typename Value>
struct FieldAccess {
  std::function<void(const Value&)> show;
  // Nothing while the entry is not valid.
  std::function<std::optional<Value>()> read;
};

// It notes what it last saw on either side, so that neither is overwritten unless the other has changed: an
// entry stays as it is being typed, and a variable is not rounded by being looked at.
template <typename Value>
class BoundField final : public FormField {
public:
  BoundField(TView& view, Bound<Value> variable, FieldAccess<Value> access)
      : FormField(view), variable_(std::move(variable)), access_(std::move(access)) {}

private:
  void Show(When when) override {
    const Value value = variable_.get();
    if (when == When::kIfChanged && inVariable_ && *inVariable_ == value) return;
    inVariable_.emplace(value);
    access_.show(value);
    inView_ = access_.read();
  }

  bool Take(When when) override {
    const std::optional<Value> value = access_.read();
    if (!value || (when == When::kIfChanged ? inView_ == value : *value == variable_.get())) return false;
    inView_ = value;
    variable_.set(*value);
    inVariable_.emplace(variable_.get());
    return true;
  }

  void Remember() override { putBack_ = variable_.remember(); }
  void PutBack() override { putBack_(); }

  Bound<Value> variable_;
  FieldAccess<Value> access_;
  std::optional<Value> inVariable_;
  std::optional<Value> inView_;
  Action putBack_;
};
