/*
 * Works out how many copies a sheet takes and how much disk space the job may need. A sheet of
 * labels brings its own counts; otherwise they follow from the size of a single copy on the page.
 * GridForAnyPage puts off the same computation until it is handed a page, so each page gets a grid
 * that suits it.
 */
#include "projects/labels/sheet_grid.h"

#include <algorithm>

#include "document/image/image_document.h"

namespace {

constexpr LongPoint kUsualFittedGrid = {2, 2};
constexpr int64_t kBytesPerDot = 3;
constexpr int64_t kSpoolFactor = 3;

LabelCells CellsOf(const PaperRow& sheet, PageOrientation orientation) {
  // Brought to inches and turned like the page first, so that rows and columns are those seen on
  // the printed page.
  const PaperRow row = sheet.InInches().SwapPaperOrientation(
      orientation == PageOrientation::kPortrait ? SheetOrientation::kPortrait : SheetOrientation::kLandscape);
  return {.size = {row.labelHeight, row.labelWidth},
          .margin = {row.topMargin, row.leftMargin},
          .pitch = {row.verticalPitch, row.horizontalPitch},
          .count = {row.rows, row.columns}};
}

}  // namespace

GridChoices ComputeMaxGrid(const TImageDocument& document, const PrinterPage& page,
                           const std::optional<PaperRow>& sheet) {
  if (sheet) {
    const LabelCells cells = CellsOf(*sheet, page.orientation);
    return {cells.count, cells.count, cells};
  }
  const PageLayout single = ComputePrintPageLayout(document, page, {});
  if (single.fitScale < 1) return {{kMostCopiesInLine, kMostCopiesInLine}, kUsualFittedGrid};

  const auto count = [](int32_t room, int32_t copy) {
    // Only whole copies count: room for 3000 dots and a copy of 900 give 3. A copy without extent
    // counts as 1 dot, which avoids dividing by zero, and the result stays from 1 to
    // kMostCopiesInLine.
    return std::clamp(room / std::max(copy, 1), 1, kMostCopiesInLine);
  };
  const LongRect& copy = single.whole.destRect;
  const LongPoint grid = {count(page.pageRect.Height(), copy.Height()),
                          count(page.pageRect.Width(), copy.Width())};
  return {grid, grid};
}

std::function<SheetGrid(const PrinterPage&)> GridForAnyPage(const TImageDocument& document,
                                                            const std::optional<PaperRow>& sheet,
                                                            LongPoint copies, bool isUsual) {
  // The document is held by reference and must outlive the returned function; the sheet and the
  // counts are copies.
  return [=, &document](const PrinterPage& page) -> SheetGrid {
    const auto [largest, usual, labels] = ComputeMaxGrid(document, page, sheet);
    if (isUsual) return {usual, labels};
    // Each direction is limited by itself: 4 by 5 copies, where 3 by 6 fit, become 3 by 5.
    return {{std::min(copies.v, largest.v), std::min(copies.h, largest.h)}, labels};
  };
}

int64_t EstimateJobBytes(const TImageDocument& document, const PageLayout& layout) {
  const LongRect& copy = layout.whole.destRect;
  // Multiplied in 64 bits, since a large page passes the 32-bit range. A copy of 1000 by 1000 dots
  // takes 3,000,000 bytes; four of them, times kSpoolFactor, make 36,000,000 unless the image
  // itself is smaller.
  const int64_t printed = int64_t{copy.Height()} * copy.Width() * kBytesPerDot;
  const std::optional<int32_t> own = document.ComputeImageBytes();
  return std::ssize(layout.offsets) * (own ? std::min<int64_t>(*own, printed) : printed) * kSpoolFactor;
}
