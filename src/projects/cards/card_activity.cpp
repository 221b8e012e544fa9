/*
 * Asks for a fold or postcard shape and then offers the designs for it. One class serves three
 * rows of the activity list; the button of the row decides the purpose, and purpose and kind
 * together name the folder whose templates are listed.
 */
#include "projects/cards/card_activity.h"

#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "codes/projects/cards.h"
#include "product/controller/button_commands.h"
#include "product/controller/product_hooks.h"

namespace {

// Relies on the buttons and CardKind having the same order without gaps: the first button gives
// the kind with value 0, the next one 1.
std::optional<CardKind> KindOfButton(ButtonNumber button) {
  if (button < kButtonSideFoldedTwice || button > kButtonTallPostcard) return std::nullopt;
  return static_cast<CardKind>(button - kButtonSideFoldedTwice);
}

}  // namespace

std::vector<ActivityRow> TQLCardActivity::Rows() {
  const auto row = [](ButtonNumber button) {
    return Row(button, MakeActivity<TQLCardActivity>,
               {kButtonSideFoldedTwice, kButtonTopFoldedTwice, kButtonSideFoldedOnce, kButtonTopFoldedOnce,
                kButtonWidePostcard, kButtonTallPostcard, kButtonShowCardDesigns});
  };
  return {row(kButtonGreetingCard), row(kButtonInvitation), row(kButtonPostcard)};
}

TQLCardActivity::TQLCardActivity(const ActivityRow& row)
    : TQLProjectActivity(row),
      purpose_(row.button == kButtonInvitation ? CardPurpose::kInvitation : CardPurpose::kGreeting) {}

bool TQLCardActivity::DoCommand(ButtonNumber button) {
  if (const std::optional<CardKind> kind = KindOfButton(button)) {
    kind_ = kind;
    PostTip(kTipChoiceMade);
  } else if (button == kButtonShowCardDesigns) {
    ShowCardDesigns();
  } else {
    return TQLProjectActivity::DoCommand(button);
  }
  return true;
}

void TQLCardActivity::ShowCardDesigns() const {
  // The kind is dereferenced below, so without one the user is advised and no picker opens.
  if (!kind_) return AdviseOrAlert(kTipChoiceMissing, kAlertChoiceMissing);
  PickForNewProject(ListTemplates(CardFolder(purpose_, *kind_)),
                    [](const std::filesystem::path& file) { OpenTemplateAsProject(file, kTipCardSides); });
}

void TQLCardActivity::AdjustButton(PageButton& button) const {
  // Without the first test, an unset kind would equal the nullopt of every unrelated button and
  // light them all.
  if (kind_ && KindOfButton(button.number) == kind_) button.lit = true;
  TQLProjectActivity::AdjustButton(button);
}

bool TQLCardActivity::IsDone(ButtonNumber button) const {
  // One chosen kind makes all six kind buttons count as done.
  return KindOfButton(button) ? kind_.has_value() : TQLProjectActivity::IsDone(button);
}

TipNumber TQLCardActivity::TipOnArrival() const {
  return ShownStep() == kPageStepCardDesign && !kind_ ? kTipChoiceMissing
                                                      : TQLProjectActivity::TipOnArrival();
}
