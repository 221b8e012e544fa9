/*
 * Finds the outline of a selection in square cells of the magnified image, keeps each as a bitmap
 * and paints a dash pattern through it. Draw asks CellsIn for the cells under the clip, which has
 * FindEdge work out those not yet kept. Follow empties that store for a new selection or
 * magnification, and Advance steps the pattern and drops cells out of sight. Cells are keyed and
 * stored relative to the image, so scrolling changes only the origin passed in.
 */
#include "document/view/selection_edges.h"

#include <algorithm>
#include <cmath>

#include "codes/document/view.h"
#include "document/view/mask_outline.h"
#include "document/view/rows/view_rows.h"
#include "foundation/coordinates.h"
#include "graphics/ports/pattern.h"
#include "graphics/ports/port.h"
#include "pixels/rows/byte_rows.h"

namespace {

constexpr int32_t kEdgeCellSize = 128;
constexpr int32_t kEdgeCellRowBytes = kEdgeCellSize / 8;
constexpr int kDashPhases = 8;

}  // namespace

// The old outline comes from the covered parts of the kept cells, the new one from Reach.
// Faintness is cleared here and measured again by the next Draw.
Region SelectionEdges::Follow(const SelectedArea& selection, int magnification) {
  std::vector<LongRect> drawn;
  for (const auto& [place, cell] : std::exchange(cells_, {})) {
    if (!cell.covered.IsEmpty()) drawn.push_back(cell.covered);
  }
  selection_ = selection;
  magnification_ = magnification;
  isFaint_.reset();
  return IsEmpty() ? Region(drawn) : Region(drawn) | Reach();
}

// Rounded outward, so that even the smallest rectangle is seen.
Region SelectionEdges::Reach() const {
  // At 1:3 a selection of {4, 4, 5, 5} becomes {1, 1, 2, 2}. A solid one is cut down to a frame
  // one pixel wide, unless it is too thin to have an inside.
  const LongRect zoomed =
      LongRect::FromPoints(ZoomLongPoint(selection_.rect.TopLeft(), magnification_, Rounding::kDown),
                           ZoomLongPoint(selection_.rect.BottomRight(), magnification_, Rounding::kUp));
  const LongRect inner = zoomed.InsetByPoint({1, 1});
  return selection_.isSolid && !inner.IsEmpty() ? Region(zoomed) - inner : Region(zoomed);
}

// Runs on several threads at once, so it writes to its own cell alone. For a mask, isFaint_ must
// already be set.
void SelectionEdges::FindEdge(Cell& cell) const {
  std::vector<uint8_t> bytes(kEdgeCellSize * kEdgeCellRowBytes);
  const BitPlane bits = {bytes.data(), kEdgeCellRowBytes};
  if (selection_.isSolid) {
    for (const LongRect& side : (Reach() & cell.rect).Rects()) {
      for (LongPoint at = side.TopLeft(); at.v < side.bottom; ++at.v) {
        for (at.h = side.left; at.h < side.right; ++at.h) bits.Put(at - cell.rect.TopLeft(), true);
      }
    }
  } else {
    DrawMaskOutlineZoomed(bits, cell.rect, *selection_.mask, selection_.rect,
                          *isFaint_ ? MaskInside::kAnyNonZero : MaskInside::kFromHalf, magnification_);
  }

  const LongRect used =
      rows::GetBoundsNotEqualTo({bytes.data(), kEdgeCellRowBytes}, {kEdgeCellSize, kEdgeCellRowBytes}, 0);
  if (used.IsEmpty()) return;
  // The bounds were taken over bytes, so columns are multiplied by 8: bytes 2 to 3 become pixels
  // 16 to 24.
  cell.covered = LongRect{used.top, used.left * 8, used.bottom, used.right * 8} + cell.rect.TopLeft();
  cell.bits = std::move(bytes);
}

std::vector<const SelectionEdges::Cell*> SelectionEdges::CellsIn(const Region& area) {
  const LongRect bounds = area.Bounds();
  std::vector<const Cell*> found;
  std::vector<Cell> missing;
  for (int32_t top = AlignDown(bounds.top, 0, kEdgeCellSize); top < bounds.bottom; top += kEdgeCellSize) {
    for (int32_t left = AlignDown(bounds.left, 0, kEdgeCellSize); left < bounds.right;
         left += kEdgeCellSize) {
      const LongRect rect = LongRect::At({top, left}, {kEdgeCellSize, kEdgeCellSize});
      if (!area.Overlaps(rect)) continue;
      if (const auto known = cells_.find({top, left}); known != cells_.end()) {
        found.push_back(&known->second);
      } else {
        missing.push_back({rect});
      }
    }
  }

  ParallelFor(static_cast<int>(missing.size()), Progress::kSilent,
              [&](int index) { FindEdge(missing[index]); });
  // The map is changed on this thread, after the parallel work. Its nodes stay put on insertion,
  // so pointers found earlier remain valid. Cells without an edge are kept too and need no second
  // search.
  for (Cell& cell : missing) {
    const std::pair place = {cell.rect.top, cell.rect.left};
    found.push_back(&cells_.emplace(place, std::move(cell)).first->second);
  }
  return found;
}

void SelectionEdges::Draw(GraphicsPort& port, LongPoint origin) {
  if (IsEmpty()) return;
  // Has to come before CellsIn, since FindEdge reads it. A solid selection is settled without
  // touching the mask.
  if (!isFaint_) isFaint_ = !selection_.isSolid && selection_.mask->IsRectBelowHalf(selection_.rect);
  const Pattern pattern = GetIndexedPattern(*isFaint_ ? kPatternFaintEdges : kPatternEdges, phase_ + 1);
  const int scale = std::max(static_cast<int>(std::lround(port.Grid().Ratio())), 1);

  for (const Cell* cell : CellsIn(port.DeviceClip().MovedBy(-origin) & Reach())) {
    if (cell->covered.IsEmpty()) continue;
    const ConstBitPlane bits = {cell->bits.data(), kEdgeCellRowBytes};
    port.Paint(cell->covered + origin, [&](platform::Image& pixels, const Region& part, LongPoint offset) {
      for (const LongRect& rect : part.Rects()) {
        // Goes from the pixels' coordinates to those of the image. Anchoring the pattern there
        // makes dashes meet across cells and rectangles.
        const LongPoint corner = rect.TopLeft() + offset - origin;
        rows::DrawEdgeMask(bits.From(corner - cell->rect.TopLeft()),
                           {pixels.Row(rect.top) + rect.left, pixels.DeviceSize().h}, rect.Size(),
                           {pattern.rows, corner, scale});
      }
    });
  }
}

void SelectionEdges::Advance(GraphicsPort& port, LongPoint origin) {
  const Region seen = port.DeviceClip().MovedBy(-origin);
  std::erase_if(cells_, [&](const auto& entry) { return !seen.Overlaps(entry.second.rect); });
  phase_ = (phase_ + 1) % kDashPhases;
  Draw(port, origin);
}
