/*
 * Takes a print command through its questions to the finished job. DoPrintCommand settles the
 * orientation, then the fit, then the resolution, poses the print dialog and passes its options to
 * PrintDocument. The steps share `choice_`, the handler's own copy of the chosen printer, and a
 * layout that ConfirmFit may change for the steps after it. A cancel raises a failure that ends
 * the command at that point. Printing runs inside TPrintAbortDialog, to the print queue or to a
 * file.
 */
#include "print/dialogs/print_handler.h"

#include <algorithm>
#include <utility>

#include "codes/print/job.h"
#include "codes/product/buttons.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "foundation/failure_report.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"
#include "framework/dialogs/settings_record.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "print/dialogs/abort_dialog.h"
#include "print/dialogs/paper_names.h"
#include "print/job/pdf_devices.h"
#include "shell/status_line.h"

namespace {

constexpr FourCharCode kJobDialogPosition = "prnL"_code;
constexpr int kAnswerFit = 3;

// Only the first has a field in the dialog; the others stay as the preferences have them.
struct ImagePrintOptions {
  bool onlySelection = false;
  bool separations = false;
  bool inGreys = false;
  bool thirdColorChoice = false;
  bool binaryData = false;
  bool jpegData = false;

  void Exchange(FieldExchange& fields) {
    for (bool* field : {&onlySelection, &separations, &inGreys, &thirdColorChoice, &binaryData, &jpegData})
      fields.Boolean(*field);
  }
};

PhotoCommands::Action PrintWith(const LayoutOptions& layout) {
  // Copies the layout, as the action outlives this call, and makes a new handler for each command,
  // so that it begins with a fresh list of printers.
  return [=](const ViewMenuState& state) { TImagePrintHandler(state.document).DoPrintCommand(layout); };
}

}  // namespace

TImagePrintHandler::TImagePrintHandler(TImageDocument& document)
    : document_(document), printers_(GetPrinters()) {
  printers_.Refresh();
  // Copied in the body, not in the initializer list, because Refresh has to run before the chosen
  // printer is read.
  choice_ = printers_.chosen;
}

PrinterPage TImagePrintHandler::Page() const {
  return printers_.PageOf(choice_);
}

void TImagePrintHandler::MatchOrientation(const LayoutOptions& layout) {
  printers_.SuitOrientation(choice_, document_, layout);
  const auto wanted = GetPrintHooks().describeProject(document_).value_or(ProjectLayout()).orientation;
  // A small upright design may lie on paper that the user has turned.
  if (!wanted ||
      (*wanted == PageOrientation::kPortrait && ComputePrintPageLayout(document_, Page(), {}).fits))
    return;
  choice_.orientation = *wanted;
}

void TImagePrintHandler::DoPrintCommand(LayoutOptions layout, FitQuestion fit) {
  WithFailureMessage(kTextPrintOperation, document_.GetTitle(), [&] {
    auto& stored = GetFeatures().Shared<ImagePrintOptions>();
    // After a preview the caller's layout stands as it is: neither the remembered selection nor a
    // new orientation may alter what was shown.
    if (fit == FitQuestion::kAsk) layout.onlySelection = stored.onlySelection;
    if (!layout.grid) GetPrintHooks().printingSingly.Emit(document_);
    if (fit == FitQuestion::kAsk) MatchOrientation(layout);
    // Needs the final orientation, and has to come before the resolution is checked, since an
    // answer of "fit" changes the scale.
    const bool isSettled = ConfirmFit(layout, fit);
    ConfirmResolution(layout);

    JobDialogOptions options = PoseJobDialog(
        document_, choice_, layout, GetFeatures().SectionWithCode<TSettingsRecord>(kJobDialogPosition));
    // Reached once the dialog has been accepted, so a cancel does not change the remembered
    // setting.
    if (fit == FitQuestion::kAsk) stored.onlySelection = options.job.layout.onlySelection;
    options.job.inGreys = stored.inGreys;
    // The paper may be a smaller one by now.
    if (!isSettled) ConfirmFit(options.job.layout, fit);
    PrintDocument(std::move(options));
  });
}

bool TImagePrintHandler::ConfirmFit(LayoutOptions& layout, FitQuestion question) const {
  const PageLayout fitted = ComputePrintPageLayout(document_, Page(), layout);
  if (fitted.fits) return false;
  // A grid or a project can be accepted or cancelled, but is not offered the choice between
  // fitting and cutting.
  if (layout.grid || GetPrintHooks().describeProject(document_)) {
    ConfirmOrCancel(kAlertDesignOverhangs);
    return true;
  }
  if (question == FitQuestion::kSettledByPreview) return true;

  const LongRect& source = fitted.whole.sourceRect;
  const double resolution = FixedToReal(document_.Resolution());
  // The text depends on whether the whole photo or a part of it is to be printed. The size shown
  // is pixels divided by resolution: 3000 by 2400 pixels at 300 per inch give 10 by 8 inches.
  const int answer =
      AlertWithAnswer(source == document_.GetBounds() ? kAlertPhotoOverhangs : kAlertSelectionOverhangs,
                      {SizeText({source.Height() / resolution, source.Width() / resolution})});
  if (answer == kAnswerCancel) RaiseFailure(kErrSilent);
  // What is neither cancel nor fit counts as cut.
  layout.overhang = answer == kAnswerFit ? Overhang::kFit : Overhang::kCut;
  return true;
}

void TImagePrintHandler::ConfirmResolution(const LayoutOptions& layout) const {
  const PrinterPage page = Page();
  // Asked for PostScript printers alone, at the scale that the fit has led to.
  if (page.isPostScript &&
      IsFinerThanScreen(document_, ComputePrintPageLayout(document_, page, layout).fitScale))
    ConfirmOrCancel(kAlertFinerThanScreen);
}

void TImagePrintHandler::PrintDocument(JobDialogOptions options) const {
  PrintJob& job = options.job;
  // The dialog does not check its page numbers against the photo. With two pages, 1 to 32767
  // becomes 1 to 2, while 5 to 9 becomes 5 to 2, which is empty and gets the notice.
  job.lastPage = std::min(job.lastPage, CountPrintPages(document_));
  if (job.lastPage < job.firstPage) return AlertNotice(kAlertNoSuchPages);

  const std::string text = ExpandParamText(GetString(kStringPrintingDocument), {document_.GetTitle()});
  const platform::QueueJob queued = {.queue = printers_.NameOf(choice_).queue,
                                     .title = document_.GetTitle(),
                                     .paper = printers_.PaperOf(choice_),
                                     .copies = options.copies};
  // RunWork returns after the work has ended, so the lambda may refer to local variables. The
  // device is destroyed inside it, before the place of the file is shown.
  TPrintAbortDialog::RunWork(text, [&](const PrintPoll& poll) {
    const TProgressTask task(text);
    const auto device =
        options.file ? NewFileDevice(*options.file, job.page) : NewQueueDevice(queued, job.page, poll);
    PrintPages(document_, job, *device, poll);
  });
  // Not reached when printing failed or was cancelled, as RunWork throws then.
  if (options.file) ShowWhereSaved(*options.file);
}

bool CanPrint(const ViewMenuState& state) {
  return state.depth != 16;
}

void InstallPrintCommands(Features& features) {
  RegisterClass<TPrintAbortDialog>("TPrintAbortDialog");
  // DoPrintCommand looks up these options and the section below, so both have to be set up before
  // a command can run.
  features.Remember<ImagePrintOptions>("prin"_code, 3);
  features.Section<TSettingsRecord>(kJobDialogPosition);

  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdPrint, CanPrint, PrintWith({}));
  commands.Alias(kButtonPrintAtOnce, kCmdPrint);
  commands.Add(kCmdPrintMirrored, CanPrint, PrintWith({.isMirrored = true}));
  commands.Alias(kButtonIronOn, kCmdPrintMirrored);
}
