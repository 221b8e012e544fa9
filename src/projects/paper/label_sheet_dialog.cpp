/*
 * Lets the user pick a label sheet and makes it the current paper in the shared Papers. The popup
 * chooses a group, and the list shows the rows of that group. OK stores the selected row, while
 * the empty group stands for plain paper and clears the current one. The list keeps pointers into
 * the paper table, so the table must not be reloaded while the dialog is open.
 */
#include "projects/paper/label_sheet_dialog.h"

#include <algorithm>
#include <cstdio>

#include "codes/projects/paper.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/view/image_view.h"
#include "framework/controls/list_view.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/dialogs/settings_record.h"
#include "framework/features/features.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window.h"
#include "projects/paper/papers.h"

namespace {

constexpr FourCharCode kGroupPopup = "brnd"_code;
constexpr FourCharCode kSheetList = "lstg"_code;

class TSheetListView final : public TTextListView {
public:
  using TTextListView::TTextListView;

  void ShowGroup(const PaperTable& table, std::string_view group, const PaperRow* selected) {
    // The old items go before their rows, so that no item is left to ask for a row that is gone.
    if (CountItems() > 0) DeleteItems(1, CountItems());
    rows_.clear();
    for (const PaperRow& row : table.rows) {
      if (row.group == group) rows_.push_back(&row);
    }
    if (rows_.empty()) return;
    AppendItems(static_cast<int>(rows_.size()));
    // Compared by address, so selected must point into this same table. Null, or a row of another
    // group, selects nothing.
    const auto found = std::ranges::find(rows_, selected);
    if (found != rows_.end()) SelectItem(static_cast<int>(found - rows_.begin()) + 1);
  }

  // Items count from 1 and rows_ from 0, so item 1 is row 0.
  const PaperRow* Selected() const { return HasSelection() ? rows_.at(FirstSelectedItem() - 1) : nullptr; }

private:
  std::string GetItemText(int item) const override {
    const PaperRow& row = *rows_.at(item - 1);
    const char* unit = row.region == PaperRegion::kLetter ? "\"" : "mm";
    char size[64];
    std::snprintf(size, sizeof size, " (%.2f%s x %.2f%s)", row.labelHeight, unit, row.labelWidth, unit);
    return row.name + " - " + row.description + size;
  }

  std::vector<const PaperRow*> rows_;
};

}  // namespace

bool RunLabelSheetDialog() {
  Papers& papers = GetPapers();
  const PaperTable& table = papers.Table();
  const TImageView* view = ActiveImageView();
  const ProjectSettings front = view ? ProjectOf(view->Document()).settings : ProjectSettings();
  const PaperRow* ofFront = table.Find(front.vendor, front.sku);
  const std::optional<PaperRow>& current = papers.Current();

  std::vector<std::string> groups = table.groups;
  // Stands first and has no name. Only the named groups are appended to the popup below, so the
  // form must bring the item for this one.
  groups.emplace(groups.begin());  // plain paper
  std::string group = current ? current->group : front.vendor;
  // A group that the table does not have falls back to plain paper.
  if (std::ranges::count(groups, group) == 0) group.clear();

  Form form(kViewLabelSheet);
  auto& list = form.Get<TSheetListView>(kSheetList);
  for (const std::string& each : table.groups) form.Get<TPopup>(kGroupPopup).AppendItem(each);
  // The current paper goes before the sheet of the project in front. Current() is a copy, so its
  // row is looked up again to get the address that the list compares.
  list.ShowGroup(table, group,
                 current ? table.Find(current->group, current->name, current->description) : ofFront);
  // After a change of group, the front project's sheet is selected if it belongs there; otherwise
  // the user has to pick one.
  form.Choice(kGroupPopup, group, groups).OnChange([&] { list.ShowGroup(table, group, ofFront); });
  form.Item(kSheetList).On(kEventListSelection, [] {});  // so that the button follows
  // Plain paper needs no row, but a named group does.
  form.Item(kOkItem).EnabledIf([&] { return group.empty() || list.Selected(); });
  if (form.Pose(&GetFeatures().SectionWithCode<TSettingsRecord>(kProjectDialogPosition)) != kOkItem)
    return false;

  if (const PaperRow* row = list.Selected()) {
    papers.SetCurrentPaper(row->group, row->name, row->description);
  } else {
    papers.ClearCurrentPaper();
  }
  return true;
}

void InstallLabelSheetDialog(Features& features) {
  // Made here for the other dialogs of projects too, such as the one that asks to turn the page.
  features.Section<TSettingsRecord>(kProjectDialogPosition);
  RegisterClass<TSheetListView>("TSheetListView");
}
