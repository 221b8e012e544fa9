/*
 * Presents a platform list box, whose rows count from 0, as items that count from 1. The
 * constructor takes the selection mode and then the text style from the record, in that order. A
 * change in the box comes back through onSelect as kEventListSelection, and DoEvent calls
 * SelectionChanged for it.
 */
#include "framework/controls/list_view.h"

#include <vector>

#include "codes/framework/controls.h"
#include "framework/views/view_registry.h"

namespace {

platform::ListBox::Selection ReadSelectionMode(ResourceReader& fields) {
  using Selection = platform::ListBox::Selection;
  fields.Skip(16);
  return fields.ReadFlag() ? Selection::kSingle : Selection::kExtended;
}

}  // namespace

TTextListView::TTextListView(ViewRecord& record)
    : TControlHost(record), list_(MakeControl<platform::ListBox>(ReadSelectionMode(record.fields))) {
  const TextStyle style = ReadTextStyle(record.fields);
  SetFont(ToFontSpec(style.font, style.face, style.size));
  list_.onSelect = [this] { HandleEvent(kEventListSelection, this); };
}

void TTextListView::InsertItems(int first, int count) {
  if (first < 1 || first > CountItems() + 1) FailProgramError();
  for (int item = first; item < first + count; ++item) list_.Insert(item - 1, GetItemText(item));
}

void TTextListView::DeleteItems(int first, int count) {
  // With 5 items, deleting 2 from item 4 on passes, since 6 is not above 6; deleting 3 fails.
  if (first < 1 || first + count > CountItems() + 1) FailProgramError();
  // Later rows move up after a removal, so the same row goes each time.
  for (int deleted = 0; deleted < count; ++deleted) list_.Remove(first - 1);
}

void TTextListView::SelectItem(int item, Selecting how) {
  if (item > CountItems()) FailProgramError();
  // kAlsoThis and kNotThis leave the other items as they are.
  if (item <= 0 || how == Selecting::kOnlyThis) list_.ClearSelection();
  if (item > 0) list_.SetSelected(item - 1, how != Selecting::kNotThis);
}

int TTextListView::FirstSelectedItem() const {
  const std::vector<int> rows = list_.SelectedRows();
  return rows.empty() ? 0 : rows.front() + 1;
}

int TTextListView::LastSelectedItem() const {
  const std::vector<int> rows = list_.SelectedRows();
  return rows.empty() ? 0 : rows.back() + 1;
}

void TTextListView::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  // Subclasses act before the event goes on.
  if (number == kEventListSelection) SelectionChanged();
  TControlHost::DoEvent(number, source, event);
}
