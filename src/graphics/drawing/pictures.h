#pragma once

// Pictures, icons, colour patterns and cursors from the resources. Reading one decodes it, so keep what is
// drawn often. A picture's Size() is that of its frame; a damaged one fails with kErrResourceDamaged.

#include <optional>

#include "codes/foundation/resources.h"
#include "codes/types.h"
#include "core/geometry.h"
#include "graphics/ports/port.h"
#include "platform/image.h"

std::optional<platform::Image> GetPictureResource(PictureNumber number);
std::optional<platform::Image> GetIconResource(IconNumber number);
std::optional<platform::Image> GetPixPatternResource(PatternNumber number);

// Smoothly stretched into the port, over what is there.
void DrawPicture(GraphicsPort& port, const platform::Image& picture, const LongRect& rect);

// Tiles of up to 8 x 8 repeat from the coordinates (0, 0), larger ones from the rectangle's top left.
void FillRectWithPixPattern(GraphicsPort& port, const LongRect& rect, const platform::Image& tile);

// Cheap enough for every move of the mouse. A number without a resource shows the arrow, but kCursorWait the
// desktop's wait cursor.
void SetCursorById(CursorNumber number);
