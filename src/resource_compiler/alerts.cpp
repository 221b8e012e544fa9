/*
 * Compiles an alert statement into one binary record and adds it to a library. CompileAlert reads
 * each line of the block into an AlertItem, gathering paragraphs and buttons apart. It then joins
 * the two lists: the icon first, the paragraphs in their written order, and the buttons last, with
 * the default at the very end. Input that breaks a rule goes to Refuse with a message that says
 * what to change.
 */
#include "resource_compiler/alerts.h"

#include <algorithm>
#include <string>
#include <vector>

#include "foundation/resources/records.h"

namespace resource_compiler {
namespace {

constexpr int kUsualAnswer = 1;
constexpr int kEscapeAnswer = 2;

struct AlertItem {
  std::string_view className;
  std::string text;
  int id = 0;
  uint32_t style = 0;

  bool IsDefault() const { return style & kAlertItemDefault; }
};

std::optional<int> TakeIcon(Arguments& arguments) {
  return arguments.TakeChoice({{"stop", static_cast<int>(AlertIcon::kStop)},
                               {"question", static_cast<int>(AlertIcon::kQuestion)},
                               {"warning", static_cast<int>(AlertIcon::kWarning)},
                               {"information", static_cast<int>(AlertIcon::kInformation)}});
}

AlertItem ReadParagraph(const Statement& line, Arguments& arguments) {
  AlertItem item{"static"};
  // A value may come without text; a headline or a text may not.
  if (line.keyword == "value") {
    item.className = "useritem";
    item.text = arguments.TakeText().value_or("");
  } else if (line.keyword == "headline" || line.keyword == "text") {
    item.text = arguments.RequireText();
  } else {
    RefuseKeyword(line, "headline, text, value or button");
  }
  if (line.keyword == "headline") item.style |= kAlertItemHeadline;
  if (arguments.TakeFlag("soft")) item.style |= kAlertItemSoft;
  if (arguments.TakeFlag("small")) item.style |= kAlertItemSmall;
  return item;
}

void AddButton(Arguments& arguments, std::vector<AlertItem>& buttons) {
  AlertItem button{.className = "button", .id = arguments.RequireNumber(kCount)};
  button.text = arguments.RequireText();
  if (arguments.TakeFlag("default")) button.style = kAlertItemDefault;

  // Both checks run before the new button is added, so that it isn't compared with itself.
  if (std::ranges::count(buttons, button.id, &AlertItem::id) > 0) {
    Refuse(arguments.Where(),
           "another button answers " + std::to_string(button.id) + "; give each its own number");
  }
  if (button.IsDefault() && std::ranges::any_of(buttons, &AlertItem::IsDefault)) {
    Refuse(arguments.Where(), "another button is the default; only one can be");
  }
  buttons.push_back(button);
}

// The default comes last, and the button that Escape presses before it.
void ArrangeButtons(std::vector<AlertItem>& buttons) {
  // The list must not be empty, as front() is taken when no button answers 1; CompileAlert checks
  // this before the call.
  if (std::ranges::none_of(buttons, &AlertItem::IsDefault)) {
    const auto usual = std::ranges::find(buttons, kUsualAnswer, &AlertItem::id);
    (usual == buttons.end() ? buttons.front() : *usual).style = kAlertItemDefault;
  }
  // False sorts before true and the default is the first key, so buttons 1, 2 and 3 with 1 as
  // default come out as 3, 2, 1. The sort is stable, which leaves the rest in their written order.
  std::ranges::stable_sort(buttons, {}, [](const AlertItem& button) {
    return std::pair(button.IsDefault(), button.id == kEscapeAnswer);
  });
}

// Both texts vary in length, so an item can be found only by walking the record from its start;
// the order and width of these writes are part of the format.
RecordWriter AlertRecord(const std::vector<AlertItem>& items) {
  RecordWriter record;
  record.WriteZeros(8);
  record.Write16(std::ssize(items));
  for (const AlertItem& item : items) {
    record.WriteTerminatedText(item.className);
    record.WriteTerminatedText(item.text);
    record.Write16(item.id);
    record.WriteZeros(8);
    record.Write32(item.style);
  }
  return record;
}

}  // namespace

void CompileAlert(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  Arguments arguments = catalog.ArgumentsOf(statement);
  const int number = arguments.RequireNumber(kAlertKind.number);
  const std::optional<int> icon = TakeIcon(arguments);

  std::vector<AlertItem> items;
  std::vector<AlertItem> buttons;
  for (const Statement& line : arguments.TakeBlock()) {
    Arguments lineArguments = catalog.ArgumentsOf(line);
    if (line.keyword == "button") {
      AddButton(lineArguments, buttons);
    } else {
      items.push_back(ReadParagraph(line, lineArguments));
    }
    lineArguments.Finish();
  }
  arguments.Finish();
  // Checked before the icon is inserted, because an icon alone would make the list look as if the
  // alert said something.
  if (items.empty()) Refuse(statement.where, "this alert says nothing; give it a `headline` or a `text`");
  if (buttons.empty()) Refuse(statement.where, "this alert has no button; add `button 1 \"OK\"`");

  if (icon) items.insert(items.begin(), {.className = "static", .id = *icon});
  ArrangeButtons(buttons);
  items.insert(items.end(), buttons.begin(), buttons.end());
  library.Add(kAlertResource, number, AlertRecord(items));
}

}  // namespace resource_compiler
