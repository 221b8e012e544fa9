#include "print/dialogs/printers.h"

#include <algorithm>

#include "codes/print/job.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/settings.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "print/dialogs/abort_dialog.h"
#include "print/dialogs/paper_names.h"
#include "print/job/pdf_devices.h"

namespace {

// No queue can have a blank in its name.
constexpr char kPdfPrinter[] = "Tessaly Loomprint";
constexpr int32_t kQuarterInch = platform::kPaperUnitsPerInch / 4;
constexpr LongRect kGuessedMargins = {kQuarterInch, kQuarterInch, kQuarterInch, kQuarterInch};

// A quick answer shows no dialog.
template <typename Answer>
Answer WaitForService(std::future<Answer> future) {
  if (future.wait_for(std::chrono::milliseconds(300)) == std::future_status::ready) return future.get();
  Answer answer;
  TPrintAbortDialog::RunWork(GetIndexedString(kTextAskingPrinters),
                             [&](const PrintPoll& poll) { answer = AwaitAnswer(future, poll); });
  return answer;
}

bool IsWiderThanHigh(const LongRect& rect) {
  return rect.Width() > rect.Height();
}

}  // namespace

void Printers::Refresh() {
  list_ = WaitForService(platform::ListPrinters());
  list_.printers.push_back({kPdfPrinter, GetIndexedString(kTextPdfPrinter)});
  known_ = {{kPdfPrinter, {{.papers = StandardPapers({})}}}};
  if (!chosen.isOrientationChosen) chosen.orientation = PageOrientation::kPortrait;
  GetToKnow(chosen);
}

void Printers::GetToKnow(const PrinterChoice& choice) {
  const std::string& queue = NameOf(choice).queue;
  if (known_.contains(queue)) return;
  // Who tires of waiting for one printer can still choose another.
  std::optional<platform::PrinterDescription> answer;
  const auto failure = Protect([&] { answer = WaitForService(platform::DescribePrinter(queue)); });
  Known& known = known_[queue] = {answer.value_or(platform::PrinterDescription()), answer.has_value()};
  if (known.description.papers.empty()) known.description.papers = StandardPapers(kGuessedMargins);
  if (failure && !failure->IsCancel()) throw *failure;
}

int Printers::IndexOf(const PrinterChoice& choice) const {
  const auto found = std::ranges::find(List(), choice.queue.value_or(""), &platform::PrinterName::queue);
  return found == List().end() ? 0 : static_cast<int>(found - List().begin());
}

bool Printers::IsPdfPrinter(const PrinterChoice& choice) const {
  return NameOf(choice).queue == kPdfPrinter;
}

void Printers::Choose(PrinterChoice& choice, int index) {
  choice.queue = index == 0 ? std::nullopt : std::optional(List().at(size_t(index)).queue);
  GetToKnow(choice);
}

const std::vector<platform::Paper>& Printers::PapersOf(const PrinterChoice& choice) const {
  return KnownOf(choice).description.papers;
}

platform::Paper Printers::PaperOf(const PrinterChoice& choice) const {
  const std::vector<platform::Paper>& papers = PapersOf(choice);
  const auto wanted = choice.papers.find(NameOf(choice).queue);
  if (wanted != choice.papers.end() && std::ranges::count(papers, wanted->second) > 0) return wanted->second;
  // The first of the local size, with borders if there is such a one.
  return *std::ranges::max_element(papers, {},
                                   [local = platform::LocalPaperSize()](const platform::Paper& paper) {
                                     return paper.HasSize(local) ? 2 - paper.IsBorderless() : 0;
                                   });
}

PrinterPage Printers::PageOf(const PrinterChoice& choice) const {
  const platform::PrinterDescription& printer = KnownOf(choice).description;
  PrinterPage page = PrinterPage::For(PaperOf(choice), printer.resolution, choice.orientation);
  page.isPostScript = GetPrintMode() == PrintMode::kPostScript;
  page.isBlackAndWhite = printer.isBlackAndWhite;
  page.hasDots = !IsPdfPrinter(choice);
  return page;
}

void Printers::SuitOrientation(PrinterChoice& choice, const TImageDocument& document,
                               const LayoutOptions& layout) const {
  if (choice.isOrientationChosen || layout.grid || GetPrintHooks().describeProject(document)) return;
  choice.orientation = PageOrientation::kPortrait;
  const PrinterPage page = PageOf(choice);
  LayoutOptions whole = layout;
  whole.overhang = Overhang::kFit;
  const PageLayout upright = ComputePrintPageLayout(document, page, whole);
  if (!upright.fits && IsWiderThanHigh(upright.whole.destRect) != IsWiderThanHigh(page.paperRect))
    choice.orientation = PageOrientation::kLandscape;
}

std::string Printers::PaperName(const PrinterChoice& choice, const platform::Paper& paper) const {
  const std::string size = PaperSizeName(paper);
  return paper.IsBorderless() && !IsPdfPrinter(choice)
             ? ExpandParamText(GetIndexedString(kTextBorderless), {size})
             : size;
}

std::string Printers::TroubleWith(const PrinterChoice& choice) const {
  using Service = platform::PrinterList::Service;
  if (list_.service == Service::kMissing) return GetIndexedString(kTextNoPrintService);
  if (list_.service == Service::kSilent) return GetIndexedString(kTextPrintServiceSilent);
  if (List().size() == 1) return GetIndexedString(kTextNoPrinters);
  return KnownOf(choice).hasAnswered ? "" : GetIndexedString(kTextPrinterSilent);
}

Printers& GetPrinters() {
  return GetFeatures().Shared<Printers>();
}
