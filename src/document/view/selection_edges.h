#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "core/region.h"
#include "document/selection/selection.h"

class GraphicsPort;

// The marching dashes around a selection, in one view. Areas count pixels of the magnified image.
//
// The edge is found cell by cell when a cell is first drawn, and kept as bits. The dashes are opaque, so a
// step draws over the last one and touches neither the image nor the mask.
class SelectionEdges {
public:
  // Outlines this from now on; it lies within the image. Answers what has to be repainted.
  Region Follow(const SelectedArea& selection, int magnification);
  bool IsEmpty() const { return selection_.rect.IsEmpty(); }

  // Inside the port's clip. `origin` is where the image's top left corner lies, in device coordinates.
  void Draw(GraphicsPort& port, LongPoint origin);
  // Draws the next phase. The port's clip is all that is seen of the view: the rest is forgotten.
  void Advance(GraphicsPort& port, LongPoint origin);

private:
  struct Cell {
    LongRect rect;
    LongRect covered = {};  // by its edge pixels
    std::vector<uint8_t> bits = {};
  };

  // All that can hold edge pixels.
  Region Reach() const;
  void FindEdge(Cell& cell) const;
  std::vector<const Cell*> CellsIn(const Region& area);

  SelectedArea selection_;
  int magnification_ = 1;
  std::optional<bool> isFaint_;  // no pixel is as much as half selected
  int phase_ = 0;
  std::map<std::pair<int32_t, int32_t>, Cell> cells_;
};
