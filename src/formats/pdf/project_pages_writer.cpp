#include "formats/pdf/project_pages_writer.h"

#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "foundation/progress/abort.h"
#include "print/job/pdf_pages.h"
#include "print/job/print_job.h"

namespace {

constexpr LongPoint kDotsPerInch = {600, 600};

// A card gets a whole sheet, since it is folded in the middle and its sides lie for turning that over. All
// else fills its page.
PrinterPage PageFor(const TImageDocument& project) {
  const auto orientation = GetPrintHooks().describeProject(project).value_or(ProjectLayout()).orientation;
  PrinterPage page = PrinterPage::For({platform::LocalPaperSize()}, kDotsPerInch,
                                      orientation.value_or(PageOrientation::kPortrait));
  page.hasDots = false;
  if (HasProjectPages(project) && ComputePrintPageLayout(project, page, {}).fits) return page;

  const auto resize = [&](LongPoint size) { page.pageRect = page.paperRect = LongRect::OfSize(size); };
  resize({kMostDots, kMostDots});
  resize(ComputePrintPageLayout(project, page, {}).whole.destRect.Size());
  return page;
}

}  // namespace

void WriteProjectPages(const TImageDocument& project, TDiskFile& file) {
  const PrintJob job = {.page = PageFor(project), .isOnPaper = false, .lastPage = CountPrintPages(project)};
  PdfPages pages(file, job.page, SheetTurn::kAsLookedAt);
  PrintPages(project, job, pages, [] { CheckForAbort(); });
}
