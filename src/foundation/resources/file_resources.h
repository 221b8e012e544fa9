#pragma once

#include <string>

#include "foundation/resources/resources.h"

// A source that is kept as it is. The resource has the file's name.
inline constexpr FourCharCode kFileResource = "FILE"_code;

inline std::string GetFileResource(ResourceNumber number) {
  const auto content = RequireResource(kFileResource, number).content;
  return {content.begin(), content.end()};
}
