/*
 * Connects the printer, paper, orientation and note fields of a form to a PrinterChoice. The print
 * dialog and the page setup share it. The list of papers depends on the printer, so it is refilled
 * when another one is picked, and by callers that change the choice themselves.
 */
#include "print/dialogs/printer_fields.h"

#include <algorithm>

#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/menus/menu.h"
#include "print/dialogs/printers.h"

namespace {

// Counts from zero; a paper that is not in the list gives the list's length.
int IndexOfPaper(const PrinterChoice& choice) {
  const std::vector<platform::Paper>& papers = GetPrinters().PapersOf(choice);
  return static_cast<int>(std::ranges::find(papers, GetPrinters().PaperOf(choice)) - papers.begin());
}

}  // namespace

void RefillPapers(Form& form, const PrinterChoice& choice) {
  auto& popup = form.Get<TPopup>("papr"_code);
  // Emptied first, as the items below are appended.
  popup.SetMenu(TMenu(0, {}), 0);
  for (const platform::Paper& paper : GetPrinters().PapersOf(choice))
    popup.AppendItem(GetPrinters().PaperName(choice, paper));
  // The popup counts its items from one.
  popup.SetCurrentItem(IndexOfPaper(choice) + 1);
}

void BindPrinterFields(Form& form, PrinterChoice& choice) {
  Printers& printers = GetPrinters();
  for (const platform::PrinterName& printer : printers.List())
    form.Get<TPopup>("prnt"_code).AppendItem(printer.shown);
  RefillPapers(form, choice);

  // The lambdas refer to `choice`, which must outlive the form.
  form.Choice("prnt"_code, {choice, [&] { return printers.IndexOf(choice); },
                            [&](int index) { printers.Choose(choice, index); }})
      .OnChange([&] { RefillPapers(form, choice); });
  const auto choosePaper = [&](int index) {
    // Kept under the printer's queue, so that a printer gets its own paper back when the user
    // returns to it.
    choice.papers[printers.NameOf(choice).queue] = printers.PapersOf(choice).at(size_t(index));
  };
  form.Choice("papr"_code, {choice, [&] { return IndexOfPaper(choice); }, choosePaper});
  // Records that the orientation is the user's own choice and not one found by the program.
  form.Choice("orie"_code, choice.orientation).OnChange([&] { choice.isOrientationChosen = true; });
  form.Label("note"_code, [&] { return printers.TroubleWith(choice); });
}
