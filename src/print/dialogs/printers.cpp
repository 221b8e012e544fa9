/*
 * Keeps what the print service last said about its queues, and turns a stored choice of printer,
 * paper and orientation into one that can be printed on now. Refresh replaces the list and forgets
 * the old descriptions; Choose adds the description of one more queue when it is needed. Papers,
 * pages and troubles are read through KnownOf, whose lookup throws for a queue that has no entry.
 * So Refresh has to come first, and a choice of another queue than that of `chosen` has to go
 * through Choose before its papers are asked for.
 */
#include "print/dialogs/printers.h"

#include <algorithm>

#include "codes/print/job.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/settings.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "print/dialogs/abort_dialog.h"
#include "print/dialogs/paper_names.h"
#include "print/job/print_hooks.h"

namespace {

// No queue can have a blank in its name.
constexpr char kPdfPrinter[] = "Tessaly Loomprint";
constexpr int32_t kQuarterInch = platform::kPaperUnitsPerInch / 4;
constexpr LongRect kGuessedMargins = {kQuarterInch, kQuarterInch, kQuarterInch, kQuarterInch};

// A trouble that is not in this table makes TroubleWith answer with an empty text.
constexpr std::pair<platform::PrinterTrouble, ListItem> kTroubles[] = {
    {platform::PrinterTrouble::kPaused, kTextPrinterPaused},
    {platform::PrinterTrouble::kNoPaper, kTextPrinterWithoutPaper},
    {platform::PrinterTrouble::kPaperStuck, kTextPrinterJammed},
    {platform::PrinterTrouble::kOpen, kTextPrinterOpen},
    {platform::PrinterTrouble::kNoInk, kTextPrinterWithoutInk},
    {platform::PrinterTrouble::kStopped, kTextPrinterStopped},
    {platform::PrinterTrouble::kSilent, kTextPrinterSilent},
};

// For all that one command asks. A printer on the network may have to wake up first.
constexpr std::chrono::seconds kPatienceWithPrinters{20};
using Deadline = std::chrono::steady_clock::time_point;

// Taken once per command and handed on, so that in Refresh the list and the description share the
// twenty seconds.
Deadline NewDeadline() {
  return std::chrono::steady_clock::now() + kPatienceWithPrinters;
}

// A quick answer shows no dialog. Without one in time, it is `silence`.
template <typename Answer>
Answer WaitForService(std::future<Answer> future, Deadline deadline, Answer silence) {
  using std::chrono::milliseconds;
  const auto isAnswered = [&](milliseconds patience) {
    return future.wait_for(patience) == std::future_status::ready;
  };
  if (isAnswered(milliseconds(300))) return future.get();
  TPrintAbortDialog::RunWork(GetIndexedString(kTextAskingPrinters), [&](const PrintPoll& poll) {
    while (!isAnswered(milliseconds(15)) && std::chrono::steady_clock::now() < deadline) poll();
    // Polls once more, since the loop does not poll at all if the answer came while the dialog was
    // opening.
    poll();
  });
  // Looks again without waiting: the loop may have ended by the deadline, and get() would then
  // block.
  return isAnswered(milliseconds(0)) ? future.get() : silence;
}

// With borders if there is such a one. Without any of that size, it is the first of all.
platform::Paper FirstOfSize(const std::vector<platform::Paper>& papers, LongPoint size) {
  // Ranks paper of that size 2 with borders and 1 without, all other paper 0. The first of the
  // highest rank wins, hence the first of all if every rank is 0. `papers` must not be empty.
  return *std::ranges::max_element(papers, {}, [=](const platform::Paper& paper) {
    return paper.HasSize(size) ? 2 - paper.IsBorderless() : 0;
  });
}

// A square does not count as wider.
bool IsWiderThanHigh(const LongRect& rect) {
  return rect.Width() > rect.Height();
}

}  // namespace

void PrinterChoice::TakeChanges(const PrinterChoice& offered, const PrinterChoice& answered) {
  if (answered.queue != offered.queue) queue = answered.queue;
  for (const auto& [name, paper] : answered.papers) {
    const auto before = offered.papers.find(name);
    // Only papers that differ from the offered ones are copied, so queues that the user did not
    // touch keep what is stored here.
    if (before == offered.papers.end() || before->second != paper) papers[name] = paper;
  }
  // If SuitOrientation had turned the offered choice to landscape and the user left it so, both
  // are equal and nothing is stored.
  if (!answered.isOrientationChosen || answered.orientation == offered.orientation) return;
  orientation = answered.orientation;
  isOrientationChosen = true;
}

void Printers::Refresh() {
  const Deadline deadline = NewDeadline();
  list_ = WaitForService(platform::ListPrinters(), deadline, {platform::PrinterList::Service::kSilent});
  // Added even if the service is silent, which keeps the list from being empty and index 0 valid.
  list_.printers.push_back({kPdfPrinter, GetIndexedString(kTextPdfPrinter)});
  // Describes the PDF printer right here, without margins, so that GetToKnow never asks the
  // service for it.
  known_ = {{kPdfPrinter, {{.papers = StandardPapers({})}}}};
  GetToKnow(chosen, deadline);
}

void Printers::GetToKnow(const PrinterChoice& choice, Deadline deadline) {
  const std::string& queue = NameOf(choice).queue;
  if (known_.contains(queue)) return;
  // Who tires of waiting for one printer can still choose another.
  std::optional<platform::PrinterDescription> answer;
  // A failure is held back until the entry is written. Otherwise KnownOf would throw for this
  // queue after a cancel.
  const auto failure =
      Protect([&] { answer = WaitForService(platform::DescribePrinter(queue), deadline, {}); });
  Known& known = known_[queue] = {answer.value_or(platform::PrinterDescription()), answer.has_value()};
  // PaperOf takes the front of this list, so it must have papers even if the printer named none.
  if (known.description.papers.empty()) known.description.papers = StandardPapers(kGuessedMargins);
  if (failure && !failure->IsCancel()) throw *failure;
}

// A queue that is no longer listed gives 0, the default.
int Printers::IndexOf(const PrinterChoice& choice) const {
  const auto found = std::ranges::find(List(), choice.queue.value_or(""), &platform::PrinterName::queue);
  return found == List().end() ? 0 : static_cast<int>(found - List().begin());
}

bool Printers::IsPdfPrinter(const PrinterChoice& choice) const {
  return NameOf(choice).queue == kPdfPrinter;
}

// Index 0 is stored as no queue at all, so that the choice follows the default when that changes.
// An index outside the list throws.
void Printers::Choose(PrinterChoice& choice, int index) {
  choice.queue = index == 0 ? std::nullopt : std::optional(List().at(size_t(index)).queue);
  GetToKnow(choice, NewDeadline());
}

const std::vector<platform::Paper>& Printers::PapersOf(const PrinterChoice& choice) const {
  return KnownOf(choice).description.papers;
}

platform::Paper Printers::PaperOf(const PrinterChoice& choice) const {
  const std::vector<platform::Paper>& papers = PapersOf(choice);
  const auto wanted = choice.papers.find(NameOf(choice).queue);
  // The stored paper must equal an offered one in full, not just in size. One that is no longer
  // offered is passed over but stays stored.
  if (wanted != choice.papers.end() && std::ranges::count(papers, wanted->second) > 0) return wanted->second;
  // A printer leaves the factory with one of these, whatever people use where it is sold.
  const platform::Paper& own = papers.front();
  // The first paper counts as the printer's own. If that is A4 and the local size is Letter,
  // Letter is taken where the printer has it, and A4 otherwise.
  if (!own.HasSize(platform::kA4Size) && !own.HasSize(platform::kLetterSize)) return own;
  return FirstOfSize(papers, platform::LocalPaperSize());
}

void Printers::SuitPaper(PrinterChoice& choice, LongPoint size) const {
  const platform::Paper paper = FirstOfSize(PapersOf(choice), size);
  // FirstOfSize may fall back to another size, hence the first check. The second keeps a paper
  // that already fits, such as a borderless one, from being replaced by one with borders.
  if (paper.HasSize(size) && !PaperOf(choice).HasSize(size)) choice.papers[NameOf(choice).queue] = paper;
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
  // Must precede PageOf, which reads the orientation; an earlier job may have left landscape here.
  choice.orientation = PageOrientation::kPortrait;
  const PrinterPage page = PageOf(choice);
  LayoutOptions whole = layout;
  // Fitting keeps the photo's proportions, while cutting would give the rectangle the shape of the
  // page.
  whole.overhang = Overhang::kFit;
  const PageLayout upright = ComputePrintPageLayout(document, page, whole);
  // A photo of 3000 by 2000 dots that overhangs an upright page is wider than high and the paper
  // is not, so the paper is turned.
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
  // Goes from the general to the particular: without a service or printers, the state of a single
  // queue explains nothing.
  if (list_.service == Service::kMissing) return GetIndexedString(kTextNoPrintService);
  if (list_.service == Service::kSilent) return GetIndexedString(kTextPrintServiceSilent);
  // The one entry is the PDF printer, which Refresh always adds.
  if (List().size() == 1) return GetIndexedString(kTextNoPrinters);
  if (!KnownOf(choice).hasAnswered) return GetIndexedString(kTextPrinterSilent);
  const platform::PrinterTrouble trouble = KnownOf(choice).description.trouble;
  const auto found =
      std::ranges::find(kTroubles, trouble, &std::pair<platform::PrinterTrouble, ListItem>::first);
  return found == std::end(kTroubles) ? "" : GetIndexedString(found->second);
}

Printers& GetPrinters() {
  return GetFeatures().Shared<Printers>();
}
