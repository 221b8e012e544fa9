#pragma once

#include <optional>
#include <string>
#include <vector>

#include "formats/paper/paper_file.h"
#include "template_compiler/source.h"

// Where the faces of each kind of template lie. Lengths are points.

namespace template_compiler {

inline constexpr double kPointsPerMillimetre = 72 / 25.4;

struct Panel {
  std::string face;  // as data-face names it
  RealRect rect;
  std::string kind = {};  // empty unless it is a card's
  int page = 1;
  bool printsUpsideDown = false;
};

// A source is built once for each of its sheets. The two sides of a card lie one under the other.
struct Sheet {
  std::string folder;
  RealPoint size;
  std::vector<Panel> panels;  // the front first
  SheetOrientation orientation = SheetOrientation::kPortrait;
  std::optional<PaperRow> stock = {};
};

struct Region {
  PaperRegion paper;
  std::string folder;
  PaperTable stock;
};

// A4, then Letter.
std::vector<Region> RegionsWith(std::string_view paperFile);
std::vector<Sheet> SheetsFor(const Source& source, const Region& region);

}  // namespace template_compiler
