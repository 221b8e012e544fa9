/*
 * Runs the print preview: a dialog shows the first page, and its button for Page Set-up poses that
 * form and shows the page again. One print handler serves from start to end, so the printer choice
 * behind the preview is also the one that the print command starts from. The classes must be
 * registered before a form that uses them is built.
 */
#include "print/preview/print_preview.h"

#include <algorithm>

#include "codes/print/job.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "framework/controls/static_text.h"
#include "framework/dialogs/form.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "graphics/ports/port.h"
#include "print/dialogs/page_setup.h"
#include "print/dialogs/paper_names.h"
#include "print/dialogs/print_handler.h"
#include "print/preview/sheet_view.h"

namespace {

class TPrintPreviewDialog : public TKVDialog {
public:
  using TKVDialog::TKVDialog;

  void ShowPage(const TImageDocument& document, const PrinterChoice& choice) {
    const Printers& printers = GetPrinters();
    // Worked out anew at each call, since Page Set-up may have changed the document's settings.
    const PrinterPage page = printers.PageOf(choice);
    const PageLayout layout = ComputePrintPageLayout(document, page, {});
    PreviewPainter painter(document, page, layout, Port().Grid().Ratio());

    const LongRect& dest = layout.whole.destRect;
    // Each side is divided by its own resolution, as dots need not be square.
    std::string facts = ExpandParamText(
        GetIndexedString(layout.fitScale < 1 ? kTextPreviewFitted : kTextPreviewSize),
        {SizeText({double(dest.Height()) / page.resolution.v, double(dest.Width()) / page.resolution.h})});
    if (document.Properties().printSettings.negative) facts += " " + GetIndexedString(kTextPreviewNegative);
    if (std::ranges::any_of(layout.pieces, &PagePiece::isUpsideDown))
      facts += " " + GetIndexedString(kTextPreviewFolded);
    if (HasDescriptionMark(document.Properties())) facts += " " + GetIndexedString(kTextPreviewDescription);
    // Must be asked before the painter is moved into the view below.
    if (painter.HasMarks()) facts += " " + GetIndexedString(kTextPreviewMarks);
    facts += "\n" + printers.TroubleWith(choice);

    RequireSubView<TSheetView>("shee"_code).SetPainter(std::move(painter));
    RequireSubView<TStaticText>("size"_code).SetText(facts);
    RequireSubView<TStaticText>("papr"_code)
        .SetText(ExpandParamText(
            GetIndexedString(kTextPreviewPaper),
            {printers.NameOf(choice).shown, printers.PaperName(choice, printers.PaperOf(choice))}));
  }
};

void PosePreview(TImagePrintHandler& handler) {
  TImageDocument& document = handler.Document();
  Form form(kViewPrintPreview);
  const auto showPage = [&] {
    // The cast throws if the form's dialog is of another class.
    dynamic_cast<TPrintPreviewDialog&>(form.Dialog()).ShowPage(document, handler.Choice());
  };
  form.Button("setu"_code, [&] {
    PoseImagePageSetup(document, handler.Choice());
    showPage();
  });
  showPage();
  // The dialog draws just the first page, so listeners are told when there are more.
  if (CountPrintPages(document) > 1) GetPrintHooks().previewOmitsPages.Emit();
  form.Run();
}

}  // namespace

void RunPrintPreview(TImageDocument& document) {
  TImagePrintHandler handler(document);
  // Comes before the preview, so that the page shown already has the orientation that will be
  // printed.
  handler.MatchOrientation();
  PosePreview(handler);
  // Not reached on Cancel, which leaves `PosePreview` as a failure.
  handler.DoPrintCommand({}, FitQuestion::kSettledByPreview);
}

void InstallPrintPreview(Features& features) {
  RegisterClass<TPrintPreviewDialog>("TPrintPreviewDialog");
  RegisterClass<TSheetView>("TSheetView");
  PhotoCommandsOf(features).Add(kCmdPrintPreview, CanPrint,
                                [](const ViewMenuState& state) { RunPrintPreview(state.document); });
}
