#pragma once

#include <string>
#include <vector>

#include "codes/framework/controls.h"
#include "framework/controls/control_host.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"

class TMenu;

// A drop-down list of a menu's items, with the menu's title before it if the record leaves room for one.
// It sends kEventPopupHit when the user has chosen another item. Items count from 1, separators included.
// They are copied, so two pop-ups of one menu do not affect each other.
class TPopup : public TNativeControl {
public:
  explicit TPopup(ViewRecord& record);

  void SetMenu(const TMenu& menu, int item);
  // The text is shown as it is.
  void AppendItem(std::string text);
  int CountItems() const { return static_cast<int>(items_.size()); }
  // An item that does not exist is a program error.
  std::string GetItemText(int item) const;
  bool IsSeparator(int item) const;
  void EnableItem(int item, bool enabled);

  // 0 for none.
  int GetCurrentItem() const;
  void SetCurrentItem(int item);

  // The label's text with the mark of its mnemonic; empty without a label.
  const std::string& GetPopupTitle() const { return title_; }
  void SetPopupTitle(std::string title);

protected:
  void AttachToWindow() override;
  void SyncPlatformControls() override;

private:
  size_t IndexOf(int item) const;

  platform::DropDownList& list_;
  platform::Label label_;
  int labelWidth_ = 0;
  std::string title_;
  std::vector<platform::DropDownList::Item> items_;
};
