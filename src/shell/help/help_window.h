#pragma once

#include <string>
#include <vector>

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/reading_pane.h"
#include "platform/controls/text_fields.h"
#include "platform/window.h"
#include "shell/help/help_book.h"

// A search field and the list of pages at the left, one page at the right. It needs no loop of its own:
// closing hides it.
class HelpWindow : public platform::Window {
public:
  // As a dialog it lets the user work on; as an alert it keeps all input until it is closed.
  explicit HelpWindow(platform::WindowKind kind);

  void ShowTopic(int32_t topic);
  void StartSearch();

  // Null while a search finds nothing.
  const HelpPage* Page() const { return page_; }

  void OnPaint(const Region& update) override;
  void OnResize() override;
  void OnCloseRequest() override { Hide(); }

private:
  void Search();
  void ListPages();
  void ListedPageChosen();
  void GoTo(const HelpPage& page);
  void GoBack();
  void ShowPage(const HelpPage* page);
  std::vector<std::string> SoughtWords() const;

  HelpBook book_;
  const HelpPage* page_ = nullptr;
  std::vector<const HelpPage*> listed_;
  std::vector<const HelpPage*> history_;

  platform::Label searchLabel_;
  platform::TextField search_;
  platform::ListBox list_{platform::ListBox::Selection::kSingle};
  platform::ReadingPane pane_;
  platform::PushButton back_;
  platform::PushButton close_;
};
