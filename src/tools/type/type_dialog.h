#pragma once

#include "pixels/masks/shape.h"
#include "tools/type/type_settings.h"

class TSettingsRecord;

// Lets the user change the settings, for a photo of so many pixels to a point, which may allow no smooth
// edges. Cancel leaves them as they were and fails silently. Shift, held as it opens, allows larger letters.
void RunTypeDialog(TypeSettings& settings, double pixelsPerPoint, AntiAlias allowed,
                   TSettingsRecord& position);
