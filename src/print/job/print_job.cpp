/*
 * Sends a range of pages to a device. One copy of the photo serves the whole job: its pixels are
 * printed, while the layout of each page is computed from the photo itself. A page gets its
 * background first and then its pieces, each sent once with the places where it goes. EndJob is
 * reached only after the last page, so a failure or a refused page leaves the job open.
 */
#include "print/job/print_job.h"

#include "document/image/image_document.h"
#include "foundation/progress/progress.h"
#include "print/job/band_printer.h"

namespace {

constexpr RGB8 kPaperWhite = {255, 255, 255};

// Screen colours have 16 bits, of which the upper 8 are kept. Without greys the paper is either
// black or bare: a blue of {0, 0, 200} is dark enough for black.
RGB8 BackgroundOn(const PrinterPage& page, const ColorSpec& color) {
  const RGB16Color screen = color.GetScreenRGB();
  const RGB8 rgb = {uint8_t(screen.red >> 8), uint8_t(screen.green >> 8), uint8_t(screen.blue >> 8)};
  if (!page.isBlackAndWhite) return rgb;
  return RGBLuminance(rgb[0], rgb[1], rgb[2]) < 128 ? RGB8{} : kPaperWhite;
}

PrintTones TonesOf(const PrintJob& job) {
  if (job.page.isBlackAndWhite) return PrintTones::kDots;
  return job.inGreys ? PrintTones::kGreys : PrintTones::kColors;
}

void DrawPageContent(const TImageDocument& document, const PageLayout& layout, const PrintJob& job,
                     PrinterDevice& device, const PrintPoll& poll) {
  const PrintSettings& settings = document.Properties().printSettings;
  if (const RGB8 background = BackgroundOn(job.page, settings.backgroundColor); background != kPaperWhite)
    device.Fill(job.page.pageRect, background);

  const PrintResolutions resolutions(document, job.page, layout.fitScale);
  for (int done = 0; const PagePiece& piece : layout.pieces) {
    const auto step = BeginProgressStep(done++, std::ssize(layout.pieces));
    if (piece.sourceRect.IsEmpty()) continue;
    const BandRequest request = {.sourceRect = piece.sourceRect,
                                 .size = resolutions.PixelsFor(piece, job.resolution),
                                 .tones = TonesOf(job),
                                 .isNegative = settings.negative,
                                 .dotsPerInch = std::min(job.page.resolution.v, job.page.resolution.h)};
    PrintImage(document, request, PlacesOf(piece, layout, job.layout), device, poll);
  }
}

}  // namespace

void PrintPages(const TImageDocument& document, const PrintJob& job, PrinterDevice& device,
                const PrintPoll& poll) {
  const std::unique_ptr<TImageDocument> copy = CopyForPrinting(document);
  for (int number = job.firstPage; number <= job.lastPage; ++number) {
    const auto step = BeginProgressStep(number, job.lastPage + 1);
    // Asked before BeginPage, so that a refusal leaves no page half done.
    if (number > job.firstPage && job.isOnPaper && !GetPrintHooks().askToTurnPage()) return;
    device.BeginPage();
    DrawPageContent(*copy, ComputePrintPageLayout(document, job.page, job.layout, number), job, device, poll);
    poll();
    device.EndPage();
  }
  device.EndJob();
}

// Upside down is a flip both ways, and mirroring adds one from side to side. Together the two
// sideways flips cancel out, which leaves false and true.
std::vector<MapPlace> PlacesOf(const PagePiece& piece, const PageLayout& layout,
                               const LayoutOptions& options) {
  std::vector<MapPlace> places;
  for (const LongPoint offset : layout.offsets)
    places.push_back({piece.destRect + offset, piece.isUpsideDown != options.isMirrored, piece.isUpsideDown});
  return places;
}
