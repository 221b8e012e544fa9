#pragma once

#include <string>

#include "codes/framework/controls.h"
#include "framework/controls/control_host.h"
#include "platform/controls/lists.h"

// Lines of text to select from, one or several as the record says. Items count from 1; 0 is none. It sends
// kEventListSelection when the user has changed the selection.
class TTextListView : public TControlHost<TView> {
public:
  enum class Selecting { kOnlyThis, kAlsoThis, kNotThis };

  explicit TTextListView(ViewRecord& record);

  int CountItems() const { return list_.Count(); }
  // The texts come from GetItemText. Places beyond the list are a program error.
  void InsertItems(int first, int count);
  void AppendItems(int count) { InsertItems(CountItems() + 1, count); }
  void DeleteItems(int first, int count);

  // Item 0 clears the selection.
  void SelectItem(int item, Selecting how = Selecting::kOnlyThis);
  bool HasSelection() const { return FirstSelectedItem() != 0; }
  int FirstSelectedItem() const;
  int LastSelectedItem() const;

protected:
  virtual std::string GetItemText(int /*item*/) const { return {}; }
  // By the user.
  virtual void SelectionChanged() {}

  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;

private:
  platform::ListBox& list_;
};
