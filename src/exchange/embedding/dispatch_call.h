#pragma once

// Calls by name, to an object of another program.

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

class DispatchObject;

// A pointer to a plain value is a place for an answer.
using DispatchValue = std::variant<std::monostate, bool, int32_t, double, std::string, DispatchObject*, bool*,
                                   int32_t*, double*, std::string*>;

enum class DispatchKind { kMethod, kPropertyGet, kPropertyPut };

class DispatchObject {
public:
  virtual ~DispatchObject() = default;

  virtual std::optional<int> FindMember(std::string_view name) = 0;
  // Gets the last argument first. Answers nothing if it fails.
  virtual std::optional<DispatchValue> Invoke(int member, DispatchKind kind,
                                              std::span<const DispatchValue> arguments) = 0;
};

// Nothing if there is no such member, nothing to put, or the call fails. No idle turn runs meanwhile.
std::optional<DispatchValue> DispatchCall(DispatchObject& object, DispatchKind kind, std::string_view name,
                                          std::vector<DispatchValue> arguments = {});
