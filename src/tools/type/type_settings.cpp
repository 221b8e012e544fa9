/*
 * Rescales the type settings between photos and exchanges them with the preferences, field by
 * field in a fixed order.
 */
#include "tools/type/type_settings.h"

#include <algorithm>
#include <cmath>

#include "foundation/preferences/field_exchange.h"

void TypeSettings::ScaleTo(double newScale) {
  // A size of 24 chosen at scale 1 becomes 48 at scale 2.
  for (int* length : {&size, &leading, &spacing})
    *length =
        std::clamp(static_cast<int>(std::lround(*length * newScale / scale)), kLeastSpacing, kMostLength);
  // The shared lower limit suits spacing, which may be negative, but not the size.
  size = std::max(size, 1);
  scale = newScale;
}

void TypeSettings::Exchange(FieldExchange& fields) {
  // The scale itself is not exchanged, so the lengths must be those for scale 1.
  ScaleTo(1);
  fields.Short(size, 1, kMostLength);
  fields.Short(style, kFacePlain, UINT8_MAX);
  fields.Short(alignment, TypeAlignment::kRight, TypeAlignment::kBottom);
  // The number 2 passes the range check but names no alignment.
  if (alignment > TypeAlignment::kCentre && alignment < TypeAlignment::kTop) alignment = TypeAlignment::kLeft;
  fields.Short(leading, 0, kMostLength);
  fields.Short(spacing, kLeastSpacing, kMostLength);
  fields.Boolean(inPoints);
  fields.Boolean(antiAlias);
  // The section has room for two more choices, which nobody is offered.
  bool verticalUnderline = false;
  bool showsSize = true;
  fields.Boolean(verticalUnderline);
  fields.Boolean(showsSize);
  fields.Boolean(showsFont);
  fields.CountedString(fontName);
}
