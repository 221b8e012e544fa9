/*
 * Turns a tree of boxes into frames by measuring from the leaves up and placing from the root
 * down. Measure finds the least length a box can do with; Place writes the frame of a box and
 * hands each child its stretch, measuring the children again on the way. Children that follow each
 * other and the columns of a grid both become tracks, so Distribute shares leftover room among
 * them by one rule. The callbacks run after both axes are done, when the frames are complete.
 */
#include "resource_compiler/layout.h"

#include <algorithm>
#include <numeric>

// All widths are settled before any height, because the height of a text depends on its width. Each
// function here works along one axis.

namespace resource_compiler {
namespace {

using enum Orientation;

struct Stretch {
  int start = 0;
  int length = 0;
};

// One of several things that follow each other: a child of a row or a column, or a column of a grid.
struct Track {
  int gapBefore = 0;
  int length = 0;
  bool grows = false;
};

int Measure(const Box& box, Orientation axis);
void Place(Box& box, Orientation axis, Stretch stretch);

int TotalLength(const std::vector<Track>& tracks) {
  return std::accumulate(tracks.begin(), tracks.end(), 0,
                         [](int sum, const Track& track) { return sum + track.gapBefore + track.length; });
}

// Those that grow share the room that is left over.
std::vector<Stretch> Distribute(const std::vector<Track>& tracks, Stretch room) {
  // Ten spare units for three growing tracks go out as 3, 3 and 4: each share is divided by the
  // growing tracks still to come, so no remainder is lost. With too little room the spare is
  // negative, and the growing tracks shrink instead.
  int spare = room.length - TotalLength(tracks);
  auto growing = static_cast<int>(std::ranges::count(tracks, true, &Track::grows));
  std::vector<Stretch> stretches;
  int end = room.start;
  for (const Track& track : tracks) {
    const int share = track.grows ? spare / growing-- : 0;
    spare -= share;
    stretches.push_back({end + track.gapBefore, track.length + share});
    end = stretches.back().start + stretches.back().length;
  }
  return stretches;
}

// Rows stack sideways, columns and grids downward; a scrolled box stacks along neither axis.
bool StacksAlong(const Box& box, Orientation axis) {
  return box.arrangement != Arrangement::kScrolled &&
         (box.arrangement == Arrangement::kRow) == (axis == kHorizontal);
}

std::vector<Track> TracksOfChildren(const Box& box, Orientation axis) {
  std::vector<Track> tracks;
  const Box* previous = nullptr;
  for (const Box& child : box.children) {
    Track track{.length = Measure(child, axis), .grows = child.grows};
    // A space gets no gap and is passed over as a neighbour: in A, space, B the gap before B still
    // weighs the spacing of A against that of B.
    if (previous && !child.isSpace) {
      track.gapBefore =
          box.gap.value_or(std::max(previous->spacing.Coordinate(axis), child.spacing.Coordinate(axis)));
    }
    tracks.push_back(track);
    if (!child.isSpace) previous = &child;
  }
  return tracks;
}

// Calls visit(cell, first column, last column).
template <typename Row, typename Visit>
void ForEachCell(Row& row, Visit visit) {
  // A cell with span 2 that starts in column 1 covers columns 1 and 2, and the next cell starts in
  // column 3.
  size_t column = 0;
  for (auto& cell : row.children) {
    visit(cell, column, column + cell.span - 1);
    column += cell.span;
  }
}

std::vector<Track> ColumnsOfGrid(const Box& grid) {
  std::vector<Track> columns;
  const auto makeRoom = [&](const Box& cell, size_t first, size_t last) {
    while (columns.size() <= last)
      columns.push_back({columns.empty() ? 0 : grid.gap.value_or(platform::look::kGap)});
    // Columns of 40 and 50 with a gap of 8 between them offer 98 to a cell that spans both; if it
    // needs 120, the last column gets the missing 22. The gap before the first column lies outside
    // the cell and does not count.
    const int room =
        TotalLength({columns.begin() + first, columns.begin() + last + 1}) - columns[first].gapBefore;
    columns[last].length += std::max(0, Measure(cell, kHorizontal) - room);
    columns[last].grows |= cell.grows;
  };
  // Cells that span come last: they only add what the single ones leave wanting.
  for (const bool spanning : {false, true}) {
    for (const Box& row : grid.children) {
      if (!row.isGridRow) continue;
      ForEachCell(row, [&](const Box& cell, size_t first, size_t last) {
        if ((first != last) == spanning) makeRoom(cell, first, last);
      });
    }
  }
  return columns;
}

int MeasureChildren(const Box& box, Orientation axis) {
  if (StacksAlong(box, axis)) return TotalLength(TracksOfChildren(box, axis));
  // With a least size of its own, a scrolled box ignores how long its content is; without one it
  // goes on and asks for the length of its largest child.
  if (box.arrangement == Arrangement::kScrolled && box.leastSize.Coordinate(axis) > 0) return 0;

  int length = box.arrangement == Arrangement::kGrid ? TotalLength(ColumnsOfGrid(box)) : 0;
  for (const Box& child : box.children) {
    if (axis == kVertical || !child.isGridRow) length = std::max(length, Measure(child, axis));
  }
  return length;
}

int BothMargins(const Box& box, Orientation axis) {
  return (box.margins.TopLeft() + box.margins.BottomRight()).Coordinate(axis);
}

int Measure(const Box& box, Orientation axis) {
  // Uses the width that the horizontal pass left in the frame, so a height measured before that
  // pass would be wrong.
  const int content = axis == kVertical && box.heightForWidth ? box.heightForWidth(box.frame.Width())
                                                              : MeasureChildren(box, axis);
  // The least size includes the margins: a least size of 100 against a content of 80 with margins
  // of 12 on both sides gives 104.
  return std::max(box.leastSize.Coordinate(axis), content + BothMargins(box, axis));
}

void PlaceAligned(Box& box, Orientation axis, Stretch room, Alignment alignment) {
  const int length = Measure(box, axis);
  switch (alignment) {
    case Alignment::kStart: return Place(box, axis, {room.start, length});
    case Alignment::kCenter: return Place(box, axis, {room.start + (room.length - length) / 2, length});
    case Alignment::kEnd: return Place(box, axis, {room.start + room.length - length, length});
    case Alignment::kFill: return Place(box, axis, room);
  }
}

void SetStretch(LongRect& frame, Orientation axis, Stretch stretch) {
  (axis == kVertical ? frame.top : frame.left) = stretch.start;
  (axis == kVertical ? frame.bottom : frame.right) = stretch.start + stretch.length;
}

void PlaceGridAcross(Box& grid, Stretch room) {
  const std::vector<Stretch> columns = Distribute(ColumnsOfGrid(grid), room);
  for (Box& row : grid.children) {
    if (!row.isGridRow) {
      PlaceAligned(row, kHorizontal, room, row.inColumn);
      continue;
    }
    // Set directly and not through Place, which would arrange the cells by this row alone and
    // ignore the shared columns.
    SetStretch(row.frame, kHorizontal, room);
    ForEachCell(row, [&](Box& cell, size_t first, size_t last) {
      const int start = columns[first].start;
      PlaceAligned(cell, kHorizontal, {start, columns[last].start + columns[last].length - start},
                   cell.inCell);
    });
  }
}

void Place(Box& box, Orientation axis, Stretch stretch) {
  SetStretch(box.frame, axis, stretch);
  const Stretch room{stretch.start + box.margins.TopLeft().Coordinate(axis),
                     stretch.length - BothMargins(box, axis)};

  if (StacksAlong(box, axis)) {
    const std::vector<Stretch> stretches = Distribute(TracksOfChildren(box, axis), room);
    // Every child has a track, spaces included, so the indices match.
    for (size_t i = 0; i < stretches.size(); ++i) Place(box.children[i], axis, stretches[i]);
  } else if (box.arrangement == Arrangement::kGrid) {
    PlaceGridAcross(box, room);
  } else if (box.arrangement == Arrangement::kScrolled) {
    for (Box& child : box.children) PlaceAligned(child, axis, room, Alignment::kStart);
  } else {
    for (Box& child : box.children)
      PlaceAligned(child, axis, room, axis == kVertical ? child.inRow : child.inColumn);
  }
}

void AnnounceFrames(const Box& box) {
  if (box.onPlaced) box.onPlaced(box.frame);
  for (const Box& child : box.children) AnnounceFrames(child);
}

}  // namespace

void LayOut(Box& root) {
  for (const Orientation axis : {kHorizontal, kVertical}) Place(root, axis, {0, Measure(root, axis)});
  AnnounceFrames(root);
}

}  // namespace resource_compiler
