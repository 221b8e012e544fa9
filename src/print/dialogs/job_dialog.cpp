/*
 * Poses the print dialog and turns its fields into a PrintJob with a number of copies or a file.
 * JobDialog works on its own copy of the printer choice; the fields are bound to its members, and
 * advice and enabled states are computed from them on demand. Run reads the members once the form
 * is accepted and then asks for a file if one is needed. PoseJobDialog hands the changed choice
 * back last, so a cancel at either step leaves the caller's choice as it was.
 */
#include "print/dialogs/job_dialog.h"

#include <algorithm>
#include <utility>

#include "codes/print/job.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "framework/dialogs/form.h"
#include "framework/files/file_dialog.h"
#include "print/dialogs/page_setup.h"
#include "print/dialogs/printer_fields.h"

namespace {

constexpr int32_t kHighestPage = 32767;
constexpr int32_t kMostCopies = 999;

// As they stand in the dialog.
constexpr std::pair<FourCharCode, ResolutionChoice> kResolutionRadios[] = {
    {"res3"_code, ResolutionChoice::kFinest},
    {"res2"_code, ResolutionChoice::kFiner},
    {"res1"_code, ResolutionChoice::kNormal},
    {"res0"_code, ResolutionChoice::kOwn},
};

// The bindings hold `this`, so the object must stay in place until the form is gone.
class JobDialog {
public:
  JobDialog(TImageDocument& document, const PrinterChoice& choice, const LayoutOptions& layout)
      : document_(document),
        layout_(layout),
        choice_(choice),
        hasSelection_(!SelectionToPrint(document).IsEmpty()),
        range_(layout.onlySelection && hasSelection_ ? Range::kSelection : Range::kAll),
        lastPage_(CountPrintPages(document)),
        resolution_(Resolutions().Usual()) {
    BindPrinterFields(form_, choice_);
    BindDestination();
    BindRange();
    BindResolution();
    form_.Label("advi"_code, [this] { return Advice(); });
    form_.OnChange([this] {
      // The orientation comes first, because it changes the page that the offered resolutions are
      // computed from.
      printers_.SuitOrientation(choice_, document_, Layout());
      KeepResolutionOffered();
    });
    form_.Button("setu"_code, [this] {
      PoseImagePageSetup(document_, choice_, Layout());
      // Page setup may have changed the printer or the paper in `choice_`, so the list is built
      // anew and the resolution checked again.
      RefillPapers(form_, choice_);
      KeepResolutionOffered();
    });
  }

  JobDialogOptions Run(TSettingsRecord& position) {
    form_.Run(position);
    // For a whole document the last page stays at 32767; TImagePrintHandler::PrintDocument lowers
    // it to the number of pages there are.
    JobDialogOptions options = {.job = {.page = printers_.PageOf(choice_),
                                        .layout = Layout(),
                                        .resolution = resolution_,
                                        .isOnPaper = !GoesToFile(),
                                        .lastPage = kHighestPage},
                                .copies = copies_};
    if (range_ == Range::kSelection) options.job.lastPage = 1;
    // Pages entered the wrong way round are put in order: 9 to 3 prints 3 to 9.
    if (range_ == Range::kPages)
      std::tie(options.job.firstPage, options.job.lastPage) = std::minmax(firstPage_, lastPage_);
    if (GoesToFile()) options.file = AskForFile();
    return options;
  }

  const PrinterChoice& Choice() const { return choice_; }

private:
  enum class Range { kAll, kSelection, kPages };

  bool GoesToFile() const { return toFile_ || printers_.IsPdfPrinter(choice_); }

  LayoutOptions Layout() const {
    LayoutOptions layout = layout_;
    // Without a selection the caller's flag passes through unchanged. The print handler stores the
    // returned flag, so a remembered "only the selection" survives a photo that has none.
    if (hasSelection_) layout.onlySelection = range_ == Range::kSelection;
    return layout;
  }

  PrintResolutions Resolutions() const {
    const PrinterPage page = printers_.PageOf(choice_);
    return {document_, page, ComputePrintPageLayout(document_, page, Layout()).fitScale};
  }

  void BindDestination() {
    form_.Number("copy"_code, copies_, {.range = {1, kMostCopies}}).EnabledIf([this] {
      return !GoesToFile();
    });
    // The box shows GoesToFile but sets `toFile_`. A PDF printer therefore shows it ticked and
    // disabled, and the user's own setting is back when another printer is chosen.
    form_.Check("file"_code, {toFile_, [this] { return GoesToFile(); }, [this](bool on) { toFile_ = on; }})
        .EnabledIf([this] { return !printers_.IsPdfPrinter(choice_); });
  }

  void BindRange() {
    const auto hasPages = [this] { return range_ == Range::kPages; };
    form_.Choice("rang"_code, range_);
    form_.Item("sele"_code).EnabledIf([this] { return hasSelection_; });
    form_.Number("from"_code, firstPage_, {.range = {1, kHighestPage}}).EnabledIf(hasPages);
    form_.Number("to  "_code, lastPage_, {.range = {1, kHighestPage}}).EnabledIf(hasPages);
  }

  void BindResolution() {
    std::vector<ResolutionChoice> choices;
    for (const auto& [radio, choice] : kResolutionRadios) {
      choices.push_back(choice);
      // `offered` gives each button's test its own copy, as the loop variable is gone when the
      // form calls it.
      form_.Item(radio).EnabledIf([this, offered = choice] { return Resolutions().IsOffered(offered); });
    }
    form_.Choice("reso"_code, resolution_, choices);
  }

  std::string Advice() const {
    // The notice about several pages in a file goes before the one about softness; there is room
    // for one text.
    if (GoesToFile() && CountPrintPages(document_) > 1) return GetIndexedString(kTextTwoSidesInFile);
    const bool looksSoft = Resolutions().LooksSoft() && !HasVisibleArtwork(document_);
    return looksSoft ? GetIndexedString(kTextLooksSoft) : "";
  }

  void KeepResolutionOffered() {
    // A change of printer, paper or range can withdraw the chosen resolution, which then falls
    // back to the usual one.
    if (const PrintResolutions resolutions = Resolutions(); !resolutions.IsOffered(resolution_))
      resolution_ = resolutions.Usual();
  }

  std::filesystem::path AskForFile() const {
    std::filesystem::path name = AsFileName(document_.GetTitle());
    // Any other dot belongs to the title.
    if (FileFormatForName(name)) name.replace_extension();
    // Appended, since `replace_extension` would cut a title at its last dot: "Trip 3.5" has to
    // become "Trip 3.5.pdf", not "Trip 3.pdf".
    name += ".pdf";
    return RunFileDialog({.mode = platform::ChooserMode::kSave,
                          .title = GetIndexedString(kTextPrintToFile),
                          .types = {FileTypeItem::FromText(GetIndexedString(kTextPrintFileType))},
                          .path = document_.GetFileHandler().Origin().parent_path() / name})
        .paths.front();
  }

  TImageDocument& document_;
  const LayoutOptions& layout_;
  Printers& printers_ = GetPrinters();
  PrinterChoice choice_;
  bool hasSelection_;
  Range range_;
  int32_t firstPage_ = 1;
  int32_t lastPage_;
  int32_t copies_ = 1;
  bool toFile_ = false;
  // Must be declared after the printers, the layout, the choice, the selection flag and the range:
  // its initial value comes from Resolutions(), which reads them all.
  ResolutionChoice resolution_;
  Form form_{kViewPrint};
};

}  // namespace

JobDialogOptions PoseJobDialog(TImageDocument& document, PrinterChoice& choice, const LayoutOptions& layout,
                               TSettingsRecord& position) {
  JobDialog dialog(document, choice, layout);
  JobDialogOptions options = dialog.Run(position);
  // Has to come before the assignment below, as it needs the choice from before the dialog to tell
  // what the user changed.
  GetPrinters().chosen.TakeChanges(choice, dialog.Choice());
  choice = dialog.Choice();
  return options;
}
