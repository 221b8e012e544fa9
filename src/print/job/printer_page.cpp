/*
 * Turns a sheet and its margins into dots, as the page is looked at, and stores the result in a
 * print record. `For` first turns the sheet, then lowers the resolution until the sheet fits, and
 * converts the margins last, since they must use the final resolution.
 */
#include "print/job/printer_page.h"

#include <cmath>
#include <utility>

#include "codes/print/job.h"
#include "core/failure.h"
#include "document/print_records/print_record.h"

namespace {

int32_t DotsOf(int32_t length, int32_t resolution) {
  return int32_t(std::lround(double(length) * resolution / platform::kPaperUnitsPerInch));
}

// The top of what is printed sideways lies at the left edge of the sheet.
platform::Paper Sideways(const platform::Paper& paper) {
  const LongRect& margins = paper.margins;
  return {{paper.size.h, paper.size.v},
          {.top = margins.left, .left = margins.bottom, .bottom = margins.right, .right = margins.top}};
}

}  // namespace

PrinterPage PrinterPage::For(const platform::Paper& paper, LongPoint resolution,
                             PageOrientation orientation) {
  const bool isSideways = orientation == PageOrientation::kLandscape;
  const auto [size, margins] = isSideways ? Sideways(paper) : paper;
  if (isSideways) std::swap(resolution.v, resolution.h);
  // A side of 40 inches at 1200 gives 48000 dots; one halving brings it to 24000. Both axes are
  // halved together to keep their ratio.
  while (DotsOf(size.v, resolution.v) > kMostDots || DotsOf(size.h, resolution.h) > kMostDots)
    resolution = {resolution.v / 2, resolution.h / 2};

  const auto dots = [=](LongPoint at) {
    return LongPoint{DotsOf(at.v, resolution.v), DotsOf(at.h, resolution.h)};
  };
  const LongPoint offset = dots(margins.TopLeft());
  // The far edge is rounded as a position on the sheet and shifted afterwards, so that it lies on
  // the same grid of dots as the sheet.
  const LongRect page = LongRect::OfSize(dots(size - margins.BottomRight()) - offset);
  if (page.IsEmpty()) RaiseFailure(kErrEmptyPage);
  return {resolution, page, LongRect::At(-offset, dots(size)), orientation};
}

void PrinterPage::FillPrintRecord(PrintRecord& record) const {
  constexpr int16_t kPostScriptDevice = 0x300;
  constexpr int16_t kOtherDevice = 0x100;
  record.driverVersion = 1;
  record.vertRes = PinToShort(resolution.v);
  record.horzRes = PinToShort(resolution.h);
  record.pageRect = ToShortRect(pageRect);
  record.paperRect = ToShortRect(paperRect);
  record.deviceKind = isPostScript ? kPostScriptDevice : kOtherDevice;
  // 6000 dots at 600 per inch become 1200; a fraction is dropped.
  record.pageHeight120 = PinToShort(pageRect.Height() * 120 / resolution.v);
  record.pageWidth120 = PinToShort(pageRect.Width() * 120 / resolution.h);
}
