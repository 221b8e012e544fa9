/*
 * Replaces ^0 to ^3 with the matching parameter in one left-to-right scan; any other caret, even a
 * last one, is copied.
 */
#include "foundation/text/param_text.h"

std::string ExpandParamText(std::string_view text, const ParamText& params) {
  std::string expanded;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '^' && i + 1 < text.size() && text[i + 1] >= '0' && text[i + 1] <= '3') {
      expanded += params[static_cast<size_t>(text[++i] - '0')];
    } else {
      expanded += text[i];
    }
  }
  return expanded;
}
