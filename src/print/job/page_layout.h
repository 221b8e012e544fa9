#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "core/geometry.h"
#include "print/job/print_hooks.h"
#include "print/job/printer_page.h"

class TImageDocument;

using RealExtent = BasicPoint<double>;

// In inches, the way round that the page lies.
struct LabelCells {
  RealExtent size;
  RealExtent margin;  // from the corner of the sheet to that of the first label
  RealExtent pitch;
  LongPoint count;
};

// Several copies on one sheet.
struct SheetGrid {
  LongPoint copies = {1, 1};  // rows and columns
  std::optional<LabelCells> labels = {};
};

// What becomes of a photo that is larger than the page. A project is never scaled to it.
enum class Overhang { kCut, kFit };

struct LayoutOptions {
  bool onlySelection = false;  // if there is one
  Overhang overhang = Overhang::kFit;
  bool isMirrored = false;
  // Several copies, worked out for the page that they are to lie on. Null: one copy.
  std::function<SheetGrid(const PrinterPage&)> grid = {};
};

// A rectangle of the image, and where it goes on the page.
struct PagePiece {
  LongRect sourceRect;
  LongRect destRect;
  bool isUpsideDown = false;

  friend bool operator==(const PagePiece&, const PagePiece&) = default;
};

struct PageLayout {
  PagePiece whole;                        // the first copy
  std::vector<PagePiece> pieces;          // what is printed of it: all, or its panels
  std::vector<LongPoint> offsets = {{}};  // of each copy from the first
  double fitScale = 1;
  bool fits = true;  // without being cut, or fitted to the page
};

// Pages count from 1.
int CountPrintPages(const TImageDocument& document);
PageLayout ComputePrintPageLayout(const TImageDocument& document, const PrinterPage& page,
                                  const LayoutOptions& options, int pageNumber = 1);

// Empty without a selection inside the image.
LongRect SelectionToPrint(const TImageDocument& document);
