#pragma once

#include <concepts>
#include <functional>
#include <type_traits>
#include <utility>

template <typename Type>
concept WholeNumberOrEnum = std::integral<Type> || std::is_enum_v<Type>;

// What a field of a Form shows and changes: a variable, or two functions where the field's value is not the
// one that is kept.
//
//   {[&] { return ToPercent(opacity); }, [&](int percent) { opacity = FromPercent(percent); }}
template <typename Value>
struct Bound {
  // Whole numbers and enums of any type stand for each other.
  template <typename Variable>
  requires std::same_as<Variable, Value> ||
      (WholeNumberOrEnum<Variable>&& WholeNumberOrEnum<Value>)Bound(Variable& variable)
      : Bound(
            variable, [&variable] { return static_cast<Value>(variable); },
            [&variable](Value value) { variable = static_cast<Variable>(value); }) {}

  // Cancel calls the setter with what the getter answered at first.
  Bound(std::function<Value()> getter, std::function<void(Value)> setter)
      : get(getter), set(setter), remember([=] {
          return [=, first = getter()] {
            if (getter() != first) setter(first);
          };
        }) {}

  // For functions that lose something, as by rounding: Cancel puts `variable` itself back.
  template <typename Variable>
  Bound(Variable& variable, std::function<Value()> getter, std::function<void(Value)> setter)
      : get(std::move(getter)),
        set(std::move(setter)),
        remember([&variable] { return [&variable, first = variable] { variable = first; }; }) {}

  std::function<Value()> get;
  std::function<void(Value)> set;
  // Answers a function that puts back what there is now.
  std::function<std::function<void()>()> remember;
};
