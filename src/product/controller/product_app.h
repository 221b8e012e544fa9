#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/signal.h"
#include "product/controller/sections.h"
#include "product/controls/page_tabs.h"

struct ActivityRow;
class ButtonKeys;
class Features;
class FieldExchange;
class TQLActivity;
class TQLMainButtonPalette;
class TQLPalette;

// Kept between runs, but for the last: every run starts with it on.
struct ProductOptions {
  bool fullMenus = false;
  bool showsTips = true;  // which of Show All Tips and Show No Tips was chosen last
  bool severalDocuments = true;

  void Exchange(FieldExchange& fields);
};

// The controller of the guided face. It knows which section is open and which activity runs, shows that in
// the column and the strip, and hands each button to whoever gives it its meaning: the activity first, then
// the sections, then the table of activities, and last the commands (button_commands.h).
class TQLProductApp {
public:
  TQLProductApp();
  ~TQLProductApp();

  // Makes the column and the strip.
  void Start();
  TQLMainButtonPalette& Column() const { return *column_; }
  TQLPalette& Strip() const { return *strip_; }

  // Posts what a press of that button does.
  void DoCommand(ButtonNumber button);
  // Shown in place of the page's text until the next press.
  void ShowAdvice(std::string advice) { advice_ = std::move(advice); }

  // Null brings back the page that the program starts with. During an activity this is where it returns to.
  void ShowSection(const Section* section);
  const Section* ShownSection() const { return section_; }

  // Null while none runs.
  TQLActivity* CurrentActivity() const { return activity_.get(); }
  // Whether it leads the user. "Skip the steps" doesn't: it has no pages, and the section stays in the strip.
  bool ShowsActivity() const;
  // In place of the one that runs. The row outlives it.
  void StartActivity(const ActivityRow& row);
  // As Done does.
  void EndCurrentActivity();
  bool CurrentActivityAllowsDocument() const;

  void SetFullMenus(bool wanted);
  // While the Tools are open, the menus are the full ones whatever the user has chosen.
  bool AreFullMenusForced() const;

private:
  struct SectionPanel {
    std::vector<Page> pages;
    int current = 0;
  };

  void Perform(ButtonNumber button);
  bool MayLeaveActivityFor(const Section& section);
  void ToggleSection(const Section& section);
  void TabClicked(int index);
  std::vector<PageTab> TabsOfSection();
  void Refresh();
  void UpdateMenuBar();

  std::unique_ptr<TQLMainButtonPalette> column_;
  std::unique_ptr<TQLPalette> strip_;
  std::unique_ptr<ButtonKeys> keys_;
  std::vector<Connection> connections_;
  const Section* section_ = nullptr;
  std::map<const Section*, SectionPanel> panels_;  // those that have been shown
  std::unique_ptr<TQLActivity> activity_;
  std::string advice_;
  MenuBarNumber menuBar_ = 0;
};

// It runs from the loop, when no dialog is up.
void PostPress(std::function<void()> work);

TQLProductApp& ProductApp();
ProductOptions& GetProductOptions();

void InstallController(Features& features);
