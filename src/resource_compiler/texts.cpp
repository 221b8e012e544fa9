/*
 * Collects texts by number, by list and item, and by failure code, then writes them as string
 * resources with tables to find them by. The Add methods read one statement each and fill the
 * maps; WriteTo must come after them, because the numbers of list strings depend on how many items
 * the lists hold. Texts of failures become lists too, so WriteLists handles both.
 */
#include "resource_compiler/texts.h"

#include <vector>

#include "codes/foundation.h"
#include "codes/product/tip_window.h"
#include "foundation/resources/records.h"

namespace resource_compiler {
namespace {

constexpr NumberKind kFailureCode{"FailureCode", INT16_MIN};
constexpr NumberKind kTipNumber{"TipNumber", 1};

// Requires one code and takes more as long as numbers follow: `error 4 5` gives 4 and 5, which
// will share their texts.
std::vector<int> RequireFailureCodes(Arguments& arguments) {
  std::vector<int> codes;
  for (std::optional code = arguments.RequireNumber(kFailureCode); code;
       code = arguments.TakeNumber(kFailureCode)) {
    if (*code == kErrSilent) Refuse(arguments.Where(), "code 0 is never reported; remove its text");
    codes.push_back(*code);
  }
  return codes;
}

void WriteString(int32_t number, const std::string& text, LibraryWriter& library) {
  RecordWriter record;
  record.WriteText(text);
  library.Add(kStringResource, number, record);
}

void WriteErrorEntry(int code, int value, RecordWriter& record) {
  record.Write16(code);
  record.Write16(code);
  record.Write16(value);
}

}  // namespace

// Keeps no location and does not go through AddOnce; a later text for the same number would
// replace the earlier one here.
void TextTables::AddString(const Statement& statement) {
  Arguments arguments = catalog_.ArgumentsOf(statement);
  const int number = arguments.RequireNumber(kStringKind.number);
  strings_[number] = arguments.RequireText();
  arguments.Finish();
}

void TextTables::AddListItem(const Statement& statement) {
  Arguments arguments = catalog_.ArgumentsOf(statement);
  const ListItem item = arguments.RequireListItem();
  const Text text{statement.where, arguments.RequireText()};
  arguments.Finish();
  AddOnce(lists_[item.list], item.item, text);
}

// Tips are items of the list kListTips, so a tip also clashes with a list item of that list and
// number.
void TextTables::AddTip(const Statement& statement) {
  Arguments arguments = catalog_.ArgumentsOf(statement);
  const int tip = arguments.RequireNumber(kTipNumber);
  const Text text{statement.where, arguments.RequireText()};
  arguments.Finish();
  AddOnce(lists_[kListTips], tip, text);
}

void TextTables::AddError(const Statement& statement) {
  Arguments arguments = catalog_.ArgumentsOf(statement);
  const std::vector<int> codes = RequireFailureCodes(arguments);
  const auto& block = arguments.TakeBlock();
  arguments.Finish();
  // Exactly two lines in this order are accepted, which lets the loop below pair them with their
  // tables by position.
  if (block.size() != 2 || block[0].keyword != "reason" || block[1].keyword != "recovery") {
    Refuse(statement.where,
           "an error says what happened and what to do; give it a `reason`, then a `recovery`");
  }

  for (const auto& [table, line] :
       {std::pair(kErrorTableReasons, block[0]), {kErrorTableRecoveries, block[1]}}) {
    Arguments lineArguments = catalog_.ArgumentsOf(line);
    // The place is that of the whole statement, so a clash between two errors points at their
    // first lines.
    const Text text{statement.where, lineArguments.RequireText()};
    lineArguments.Finish();
    for (const int code : codes) AddOnce(errorTables_[table], code, text);
  }
}

// emplace leaves an existing entry alone, so `other` is the earlier text. The refusal points at
// the new one and names the place of the old.
void TextTables::AddOnce(Texts& texts, int key, const Text& text) {
  if (const auto [other, isNew] = texts.emplace(key, text); !isNew) {
    Refuse(text.where, "this already has a text at " + other->second.where.Text() + "; remove one");
  }
}

void TextTables::WriteTo(LibraryWriter& library) const {
  for (const auto& [number, text] : strings_) WriteString(number, text, library);

  // A copy, because the texts of failures are added as further lists while the gathered ones must
  // stay as they are.
  auto lists = lists_;
  for (const auto& [table, texts] : errorTables_) {
    // No list of the sources has a negative number.
    const auto list = static_cast<ListNumber>(-table);
    RecordWriter record;
    // One more than the texts, for the leading entry with code 0 that holds the list's number. Two
    // codes give a count of 3.
    record.Write16(std::ssize(texts) + 1);
    WriteErrorEntry(0, list, record);
    int item = 0;
    for (const auto& [code, text] : texts) {
      // Items count from 1 in ascending order of code, since the map is sorted. Codes -5 and 7 get
      // items 1 and 2, and their entries refer to those items.
      lists[list][++item] = text;
      WriteErrorEntry(code, item, record);
    }
    library.Add(kErrorTableResource, table, record);
  }
  WriteLists(lists, library);
}

// Gives each list a range of string numbers and records its start as `base`. Were kStringsPerBase
// 16, the first base would be 2048 and item 1 would become string 32769, just above the 16-bit
// numbers of single strings.
void TextTables::WriteLists(const std::map<ListNumber, Texts>& lists, LibraryWriter& library) {
  // Beyond every number that a single string can have.
  int base = INT16_MAX / kStringsPerBase + 1;
  RecordWriter map;
  map.Write16(std::ssize(lists));
  for (const auto& [list, items] : lists) {
    map.Write16(list);
    map.Write16(base);
    for (const auto& [item, text] : items) WriteString(base * kStringsPerBase + item, text.text, library);
    // Moves past the highest item, not the number of items, as items may have gaps. With 16
    // strings per base, a highest item of 20 uses up two bases. The list can't be empty here: a
    // list is created together with its first text.
    base += items.rbegin()->first / kStringsPerBase + 1;
  }
  library.Add(kListMapResource, kListMapNumber, map);
}

}  // namespace resource_compiler
