/*
 * Asks how many copies of a photo go on a sheet, previews that sheet and prints it. TQLNUpDialog
 * holds the chosen counts. A new paper brings new limits and resets the counts, while a change of
 * a count only redraws the preview. The preview, the disk check and the print command all get
 * their layout from the same options, so they agree. The current paper is shared through
 * GetPapers() and should be set before the dialog opens.
 */
#include "projects/labels/n_up_dialog.h"

#include <cmath>
#include <cstdio>

#include "codes/pixels.h"
#include "codes/projects/labels.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "foundation/files/volumes.h"
#include "foundation/resources/resources.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/menus/menu.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "graphics/drawing/drawing.h"
#include "platform/folders.h"
#include "platform/look.h"
#include "print/dialogs/print_handler.h"
#include "print/dialogs/printers.h"
#include "print/preview/sheet_view.h"
#include "projects/labels/sheet_grid.h"
#include "projects/paper/label_sheet_dialog.h"
#include "projects/paper/papers.h"

namespace {

constexpr FourCharCode kAcrossPopup = "chrz"_code;
constexpr FourCharCode kDownPopup = "cvrt"_code;

// The sheet as it will be printed, with a line around each label.
class TQLNUpPreview : public TSheetView {
public:
  using TSheetView::TSheetView;

  // Labels come in inches and the page in dots, so each corner goes through inDots, and the
  // painter then brings the rectangle to the scale of the preview. Without labels only the sheet
  // is shown.
  void ShowSheet(PreviewPainter painter, const PrinterPage& page, const std::optional<LabelCells>& labels) {
    labels_.clear();
    const auto inDots = [&](double down, double across) {
      // Margins count from the edge of the paper, hence paperRect and not the printable part. At
      // 300 dots to the inch, half an inch down is 150 dots below the top of the paper.
      return page.paperRect.TopLeft() + Round({down * page.resolution.v, across * page.resolution.h});
    };
    // Goes row by row. With 3 columns, index 7 is row 2 and column 1, both counted from 0; the
    // division drops its remainder before the pitch multiplies it.
    for (int32_t index = 0; labels && index < labels->count.v * labels->count.h; ++index) {
      const double top = labels->margin.v + index / labels->count.h * labels->pitch.v;
      const double left = labels->margin.h + index % labels->count.h * labels->pitch.h;
      labels_.push_back(painter.FromDots(
          LongRect::FromPoints(inDots(top, left), inDots(top + labels->size.v, left + labels->size.h))));
    }
    // Moved only now, because the loop still needs the painter.
    SetPainter(std::move(painter));
  }

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override {
    // The sheet is drawn first, or it would cover the lines.
    TSheetView::Draw(port, area);
    SetForeColorRGB(port, ToRGB16Color(platform::look::kOff));
    for (const LongRect& label : labels_)
      FrameRectWithPen(port, label.PlusSides({0, 0, 1, 1}) + PageCorner());
  }

private:
  std::vector<LongRect> labels_;
};

std::string PaperText() {
  const std::optional<PaperRow>& sheet = GetPapers().Current();
  if (!sheet) return GetIndexedString(kTextPlainPaper);
  // The sizes are shown as the table gives them, in inches for letter paper and in millimetres
  // otherwise, height before width: 1 by 2.5 inches reads 1.00" x 2.50".
  const char* unit = sheet->region == PaperRegion::kLetter ? "\"" : "mm";
  char size[64];
  std::snprintf(size, sizeof size, " %.2f%s x %.2f%s", sheet->labelHeight, unit, sheet->labelWidth, unit);
  return sheet->group + " " + sheet->name + size;
}

void SetPopupCount(TPopup& popup, int count, int chosen) {
  // Starts from an empty menu, or the numbers for the former paper would stay in front of the new
  // ones. Items count from 1, so an item's place is also its number of copies.
  popup.SetMenu(TMenu(0, {}), 0);
  for (int number = 1; number <= count; ++number) popup.AppendItem(std::to_string(number));
  popup.SetCurrentItem(chosen);
}

// A label that was drawn for its cell must not meet it sideways.
PrinterChoice PaperForSheet(const TImageDocument& document) {
  const Printers& printers = GetPrinters();
  // A copy, so the printer's own choice stays as it was. A project that names an orientation
  // overrides the one chosen there, and a label sheet decides the paper size.
  PrinterChoice choice = printers.chosen;
  if (const auto project = GetPrintHooks().describeProject(document))
    choice.orientation = project->orientation.value_or(choice.orientation);
  if (const std::optional<PaperRow>& sheet = GetPapers().Current())
    printers.SuitPaper(choice,
                       sheet->region == PaperRegion::kLetter ? platform::kLetterSize : platform::kA4Size);
  return choice;
}

class TQLNUpDialog {
public:
  explicit TQLNUpDialog(TImagePrintHandler& handler) : handler_(handler) {
    // Comes first, because it fills the popups and sets the two counts that are tied together
    // below.
    FollowPaper();
    form_.Choice(kAcrossPopup, lastColumn_).OnChange([this] { ShowSheet(); });
    form_.Choice(kDownPopup, lastRow_).OnChange([this] { ShowSheet(); });
    form_.Label("sta2"_code, PaperText);
    form_.Label("once"_code,
                [this] { return IsFoldedCardAlone() ? GetIndexedString(kTextFoldedCardFitsOnce) : ""; });
    // The old counts may not fit the new paper, so they go back to its usual grid. Cancel leaves
    // paper and counts alone.
    form_.Button("ptyp"_code, [this] {
      if (RunLabelSheetDialog()) FollowPaper();
    });
    form_.AcceptIf([this] { return CheckRoomOnDisk(); });
  }

  LayoutOptions Run() {
    form_.Run();
    return Options();
  }

private:
  LayoutOptions Options() const {
    // The popups are kept as places from 0: lastRow_ 2 and lastColumn_ 1 mean 3 copies down and 2
    // across. Copies equal to the usual grid are marked as such, so that another page may use its
    // own usual grid.
    const LongPoint copies = {lastRow_ + 1, lastColumn_ + 1};
    return {.grid =
                GridForAnyPage(handler_.Document(), GetPapers().Current(), copies, copies == choices_.usual)};
  }

  PageLayout Layout() const {
    return ComputePrintPageLayout(handler_.Document(), handler_.Page(), Options());
  }

  void FollowPaper() {
    // The paper and its orientation are settled before the grid, which is measured on the
    // handler's page.
    handler_.Choice() = PaperForSheet(handler_.Document());
    choices_ = ComputeMaxGrid(handler_.Document(), handler_.Page(), GetPapers().Current());
    const auto& [largest, usual, labels] = choices_;
    lastRow_ = usual.v - 1;
    lastColumn_ = usual.h - 1;
    SetPopupCount(form_.Get<TPopup>(kDownPopup), largest.v, usual.v);
    SetPopupCount(form_.Get<TPopup>(kAcrossPopup), largest.h, usual.h);
    // Last, since the preview reads the counts and the labels set above.
    ShowSheet();
  }

  void ShowSheet() {
    const PrinterPage page = handler_.Page();
    const double ratio = form_.Dialog().Port().Grid().Ratio();
    form_.Get<TQLNUpPreview>("prvw"_code)
        .ShowSheet({handler_.Document(), page, Layout(), ratio}, page, choices_.labels);
  }

  bool IsFoldedCardAlone() const {
    // More than one panel on page 1 makes it a folded card. The note needs both: such a card, and
    // room for only one of it.
    return choices_.largest == LongPoint{1, 1} && ProjectOf(handler_.Document()).PanelsOnPage(1).size() > 1;
  }

  bool CheckRoomOnDisk() const {
    const std::optional<DiskSpace> space = GetDiskSpace(platform::TemporaryFilesFolder());
    // When the free space cannot be told, the job goes ahead. An estimate that equals the free
    // space is already too much.
    if (!space || EstimateJobBytes(handler_.Document(), Layout()) < space->freeBytes) return true;
    AlertNotice(kAlertScratchFull,
                {GetIndexedString(kTextTooManyCopies), GetIndexedString(kTextChooseFewerCopies)});
    return false;
  }

  // Not owned; the handler must outlive the dialog.
  TImagePrintHandler& handler_;
  int lastRow_ = 0;
  int lastColumn_ = 0;
  GridChoices choices_;
  Form form_{kViewNUp};
};

}  // namespace

void RunNUpDialog(TImageDocument& document) {
  TImagePrintHandler handler(document);
  if (CountPrintPages(document) > 1) GetPrintHooks().previewOmitsPages.Emit();
  // The dialog is an argument, so it is over before printing starts, and a cancel leaves before
  // anything is printed. Its options hold the paper and the counts by value and refer only to the
  // document.
  handler.DoPrintCommand(TQLNUpDialog(handler).Run(), FitQuestion::kSettledByPreview);
}

void StartWithPaperOfFrontDocument() {
  // Reload also forgets the current paper, so it must come before the selection. With no view in
  // front, the paper stays plain.
  GetPapers().Reload();
  if (const TImageView* view = ActiveImageView()) GetPapers().SelectPaperOf(view->Document());
}

void InstallNUp(Features& features) {
  RegisterClass<TQLNUpPreview>("TQLNUpPreview");
  // A sheet chosen for labels must not linger when a photo is printed singly.
  features.Listen(GetPrintHooks().printingSingly,
                  [](const TImageDocument&) { GetPapers().ClearCurrentPaper(); });
  PhotoCommandsOf(features).Add(kCmdSeveralOnSheet, CanPrint, [](const ViewMenuState& state) {
    StartWithPaperOfFrontDocument();
    RunNUpDialog(state.document);
  });
}
