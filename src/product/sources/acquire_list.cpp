/*
 * Runs two dialogs with a list of names, one for devices and one for file types, and answers the
 * name of the selected row. Both use the same list class, and BindNames keeps OK disabled until a
 * row is selected. The file types are all known at the start, while the devices are collected by a
 * timer as the dialog stands open.
 */
#include "product/sources/acquire_list.h"

#include "codes/product/sources.h"
#include "document/formats/format_list.h"
#include "foundation/resources/resources.h"
#include "framework/controls/list_view.h"
#include "framework/dialogs/form.h"
#include "framework/views/view_registry.h"
#include "product/sources/scanning/scanners.h"

namespace {

constexpr FourCharCode kNamesItem = "lstg"_code;
constexpr std::chrono::milliseconds kLookForMoreDevices{30};

class TQLTextListView : public TTextListView {
public:
  using TTextListView::TTextListView;

  // The first is selected until the preferred one comes.
  void Add(const std::string& name, const std::string& preferred) {
    names_.push_back(name);
    // The name must be stored first, since the list asks GetItemText for the text of its new row.
    AppendItems(1);
    if (names_.size() == 1 || name == preferred) SelectItem(CountItems());
  }
  std::string SelectedName() const { return GetItemText(FirstSelectedItem()); }

private:
  // Rows count from 1, names from 0. Row 0, which is no row, makes at() throw.
  std::string GetItemText(int item) const override { return names_.at(item - 1); }

  std::vector<std::string> names_;
};

TQLTextListView& BindNames(Form& form) {
  auto& list = form.Get<TQLTextListView>(kNamesItem);
  form.Item(kOkItem).EnabledIf([&] { return list.HasSelection(); });
  form.Item(kNamesItem).On(kEventListSelection, [] {});  // so that the button follows
  return list;
}

}  // namespace

std::string AskForDevice(const std::string& current) {
  // Declared before the form and the timer, so it is destroyed after both and the timer never
  // polls a search that has gone.
  ScannerSearch search;
  Form form(kViewDeviceList);
  TQLTextListView& list = BindNames(form);
  bool isLooking = true;
  form.Label("note"_code, [&] {
    if (isLooking) return GetIndexedString(kTextLookingForDevices);
    return list.CountItems() == 0 ? GetIndexedString(kTextNoDevices) : std::string();
  });

  std::optional<Failure> failure;
  platform::Timer timer([&] {
    if (!isLooking) return;
    // A failure is caught here and raised only after the dialog has closed, not thrown through the
    // timer. It also ends the search.
    const auto trouble = Protect([&] {
      while (const std::optional<Scanner> found = search.Poll()) list.Add(found->title, current);
    });
    isLooking = !trouble && !search.IsOver();
    // Updates the note, which depends on isLooking and on the number of rows.
    form.Refresh();
    // One bad driver among many does not keep the user from the devices that were found before it.
    if (!trouble || list.CountItems() > 0) return;
    failure = trouble;
    form.Dialog().EndModal(kCancelItem);
  });
  timer.Start(kLookForMoreDevices);
  const FourCharCode answer = form.Pose();
  // Tested before the answer, because the timer closes the dialog as if by Cancel, and the failure
  // would otherwise pass silently.
  if (failure) RaiseFailure(failure->code, kTextListOperation);
  if (answer != kOkItem) RaiseFailure(kErrSilent);
  return list.SelectedName();
}

std::string AskForFileType(const std::string& current) {
  Form form(kViewFileTypeList);
  TQLTextListView& list = BindNames(form);
  for (const TFileFormat* format : FormatsForOpening()) list.Add(format->GetName(), current);
  form.Refresh();
  form.Run();
  return list.SelectedName();
}

void RegisterAcquireListClasses() {
  RegisterClass<TQLTextListView>("TQLTextListView");
}
