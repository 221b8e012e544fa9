#pragma once

#include <cstdint>

#include "core/geometry.h"

class TPalettePanel;

// The numbers are stored.
enum class ThumbnailKind : int16_t { kNone, kSmall, kMedium, kLarge };

// The longer side becomes 30, 54 or 78, the other at least 1. Zero for kNone.
LongPoint ThumbnailSize(ThumbnailKind kind, LongPoint imageSize);

// Asks for the size of a panel's thumbnails, and answers whether it has changed. Cancel fails silently.
bool PaletteOptionsDialog(const TPalettePanel& panel, ThumbnailKind& kind);
