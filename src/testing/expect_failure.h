#pragma once

#include <optional>
#include <utility>

#include "core/failure.h"

// The code that `body` fails with, if it does: EXPECT_EQ(FailureCodeOf([&] { ... }), kErrEndOfFile).
template <typename Body>
std::optional<FailureCode> FailureCodeOf(Body&& body) {
  if (const auto failure = Protect(std::forward<Body>(body))) return failure->code;
  return std::nullopt;
}
