/*
 * Compiles pages and activities, and checks actions. What an action or an activity says is read
 * into a ButtonFace, which a page copies into the record of each of its buttons unless the line
 * there says otherwise. All three entry points go through ReadButtonFace, so its demands hold for
 * each button, whether it is checked, compiled or copied.
 */
#include "resource_compiler/pages.h"

#include <string>
#include <vector>

#include "foundation/resources/page_records.h"

namespace resource_compiler {
namespace {

// What an `action` or an `activity` says.
struct ButtonFace {
  int number = 0;
  std::string title;
  int icon = 0;
  std::string help;
  // Of an activity.
  std::string firstPageTitle;
  std::vector<int> steps;
};

// A block may have several `steps` lines; their pages form one list in the order in which they are
// written.
std::vector<int> ReadSteps(const std::vector<Statement>& block, const Catalog& catalog) {
  std::vector<int> steps;
  for (const Statement& line : block) {
    if (line.keyword != "steps") RefuseKeyword(line, "steps");
    Arguments arguments = catalog.ArgumentsOf(line);
    while (const auto page = arguments.TakeNumber(kPageKind.number)) {
      catalog.Require(kPageKind, *page, line.where);
      steps.push_back(*page);
    }
    arguments.Finish();
  }
  return steps;
}

ButtonFace ReadButtonFace(const Statement& statement, const Catalog& catalog) {
  Arguments arguments = catalog.ArgumentsOf(statement);
  ButtonFace face;
  face.number = arguments.RequireNumber(kActionKind.number);
  face.title = arguments.RequireText();
  face.icon = arguments.TakeNumber(kIconKind.number, "icon").value_or(0);
  face.help = arguments.TakeText("help").value_or("");
  if (statement.keyword == kActivityKind.keyword) {
    // The first page is called like the button unless the activity gives it a title of its own.
    face.firstPageTitle = arguments.TakeText("title").value_or(face.title);
    face.steps = ReadSteps(arguments.TakeBlock(), catalog);
  }
  arguments.Finish();
  if (face.icon != 0) catalog.Require(kIconKind, face.icon, statement.where);
  // Because help is required here, WritePageButton always has a text to fall back on.
  if (face.help.empty()) Refuse(statement.where, "this button explains nothing; give it help=\"...\"");
  return face;
}

void WritePageButton(const Statement& line, const Catalog& catalog, RecordWriter& record) {
  const bool startsActivity = line.keyword == kActivityKind.keyword;
  const ResourceKind& kind = startsActivity ? kActivityKind : kActionKind;
  Arguments arguments = catalog.ArgumentsOf(line);
  const int number = arguments.RequireNumber(kind.number);
  const ButtonFace face = ReadButtonFace(catalog.Require(kind, number, line.where), catalog);

  record.Write16(number);
  record.Write16((startsActivity ? kPageButtonStartsActivity : 0) |
                 (arguments.TakeFlag("choice") ? kPageButtonChoice : 0) |
                 (arguments.TakeFlag("default") ? kPageButtonDefault : 0));
  record.Write16(face.icon);
  // Text and help on the line of the page win over those of the action or activity, so one action
  // can read differently on two pages.
  record.WriteTerminatedText(arguments.TakeText().value_or(face.title));
  record.WriteTerminatedText(arguments.TakeText("help").value_or(face.help));
  arguments.Finish();
}

}  // namespace

void CheckAction(const Statement& statement, const Catalog& catalog) {
  // The result is dropped: the call is made for its refusals alone.
  ReadButtonFace(statement, catalog);
}

void CompileActivity(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  const ButtonFace face = ReadButtonFace(statement, catalog);
  RecordWriter record;
  record.Write16(face.icon);
  record.WriteTerminatedText(face.help);
  // The steps run to the end of the record, with no count before them.
  for (const int page : face.steps) record.Write16(page);
  library.Add(kActivityResource, face.number, record, face.firstPageTitle);
}

void CompilePage(const Statement& statement, const Catalog& catalog, LibraryWriter& library) {
  Arguments arguments = catalog.ArgumentsOf(statement);
  const int number = arguments.RequireNumber(kPageKind.number);
  const std::string title = arguments.RequireText();
  std::string text;
  // Collected apart, because the text comes first in the record even if its line follows the
  // buttons in the source. Without a `text` line the text stays empty, but its closing zero is
  // still written.
  RecordWriter buttons;
  for (const Statement& line : arguments.TakeBlock()) {
    if (line.keyword == "text") {
      Arguments lineArguments = catalog.ArgumentsOf(line);
      text = lineArguments.RequireText();
      lineArguments.Finish();
    } else if (line.keyword == "button" || line.keyword == kActivityKind.keyword) {
      WritePageButton(line, catalog, buttons);
    } else {
      RefuseKeyword(line, "text, button or activity");
    }
  }
  arguments.Finish();

  RecordWriter record;
  record.WriteTerminatedText(text);
  record.WriteBytes(buttons.Bytes());
  library.Add(kPageResource, number, record, title);
}

}  // namespace resource_compiler
