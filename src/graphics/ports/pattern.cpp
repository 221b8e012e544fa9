/*
 * Copies one 8-byte pattern out of a resource that holds a list of them.
 */
#include "graphics/ports/pattern.h"

#include <algorithm>

#include "codes/foundation/resources.h"
#include "core/failure.h"
#include "foundation/resources/records.h"
#include "foundation/resources/resources.h"

Pattern GetIndexedPattern(PatternNumber list, int index) {
  Pattern pattern;
  const size_t size = pattern.rows.size();
  const std::span<const uint8_t> patterns = RequireResource(kPatternListResource, list).content;
  // Index 0 must stop here, as index - 1 would wrap to a huge offset. A list of 20 bytes holds 2
  // whole patterns, so 3 fails.
  if (index < 1 || size_t(index) > patterns.size() / size) RaiseFailure(kErrResourceNotFound);
  std::ranges::copy(patterns.subspan(size_t(index - 1) * size, size), pattern.rows.begin());
  return pattern;
}
