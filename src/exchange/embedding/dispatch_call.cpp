/*
 * Looks the member up by name first, so an unknown name or a put without a value ends the call
 * before an argument is touched.
 */
#include "exchange/embedding/dispatch_call.h"

#include <algorithm>

#include "framework/application/application_base.h"

std::optional<DispatchValue> DispatchCall(DispatchObject& object, DispatchKind kind, std::string_view name,
                                          std::vector<DispatchValue> arguments) {
  const std::optional<int> member = object.FindMember(name);
  if (!member || (kind == DispatchKind::kPropertyPut && arguments.empty())) return std::nullopt;
  for (const DispatchValue& argument : arguments) {
    // A callee that leaves the place unwritten then reads as false.
    if (bool* const* answer = std::get_if<bool*>(&argument)) **answer = false;
  }
  std::ranges::reverse(arguments);
  const auto noIdleTurn = Application().SuspendIdleTimer();
  return object.Invoke(*member, kind, arguments);
}
