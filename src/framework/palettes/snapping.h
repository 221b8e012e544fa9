#pragma once

// Where dragged and newly shown palettes go. Plain geometry: all rectangles are outlines in the work area.

#include <optional>
#include <span>
#include <vector>

#include "core/geometry.h"

// Edges attract each other from this far.
inline constexpr int32_t kSnapDistance = 16;

struct SnapSurroundings {
  LongRect workArea;
  std::vector<LongRect> palettes;  // of two that attract equally, the first wins
};

struct Snap {
  LongPoint offset;
  int strength = 1;  // 1 at a palette, 3 at an edge of the work area

  friend bool operator==(const Snap&, const Snap&) = default;
};

// With a pointer in `thrownToward`, the outline first goes to the edge on that side of the work area.
std::optional<Snap> ComputeSnap(const LongRect& outline, const SnapSurroundings& around,
                                std::optional<LongPoint> thrownToward = {});

// Follows the pointer through one drag. A snap takes hold only when it is near and the pointer has really
// moved, and then holds for as long as there is one.
class SnappingDrag {
public:
  SnappingDrag(const LongRect& outline, LongPoint start, SnapSurroundings around);

  // Both answer where the outline is now.
  LongRect Follow(LongPoint pointer);
  LongRect ThrowToward(LongPoint pointer);

private:
  LongRect outline_;
  LongPoint start_;
  SnapSurroundings around_;
  bool moved_ = false;
  bool engaged_ = false;
};

// Moves it inside. Of one that is too large, the top left corner stays in sight.
LongRect PinOutline(const LongRect& outline, const LongRect& area);

enum class PaletteCorner { kTopLeft, kBottomLeft, kTopRight, kBottomRight };

// The free place nearest to the corner: along that side first, then further in. The corner if all is full.
LongRect FindFreePlace(LongPoint size, PaletteCorner corner, const SnapSurroundings& around);

// The work area without the palettes that stand along its left and right sides, but at least half of it.
LongRect AreaBetweenPalettes(const SnapSurroundings& around);
