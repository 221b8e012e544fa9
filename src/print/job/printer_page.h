#pragma once

#include "core/geometry.h"
#include "platform/printing/paper.h"

class PrintRecord;

enum class PageOrientation { kPortrait, kLandscape };

// No side of anything on a page has more dots.
inline constexpr int32_t kMostDots = 30000;

// The page as it is looked at, in the printer's dots.
struct PrinterPage {
  // A resolution that would give too many dots is halved. Fails with kErrEmptyPage.
  static PrinterPage For(const platform::Paper& paper, LongPoint resolution, PageOrientation orientation);

  int FinestResolution() const { return std::max(resolution.v, resolution.h); }
  // What a document stores of it. Other fields stay.
  void FillPrintRecord(PrintRecord& record) const;

  LongPoint resolution;  // dots per inch
  LongRect pageRect;     // what can be printed on; it begins at 0, 0
  LongRect paperRect;    // the whole sheet
  PageOrientation orientation = PageOrientation::kPortrait;
  bool isPostScript = false;
  bool isBlackAndWhite = false;  // greys must be made of dots
  bool hasDots = true;           // a file has none: it takes pixels as they are

  friend bool operator==(const PrinterPage&, const PrinterPage&) = default;
};
