/*
 * Starts three menu sections with a plain module among them and reads the order of calls from a
 * shared log. Each section adds its letter whenever it is called, even if it then declines.
 */
#include "foundation/preferences/menu_section.h"

#include <gmock/gmock.h>

#include <string>

#include "core/scope_guard.h"
#include "foundation/preferences/preferences.h"

// This folder only hands it on.
struct ViewMenuState {};

namespace {

class Section : public TMenuSection {
public:
  Section(char name, CommandNumber served, std::string& log)
      : TMenuSection(kBlankCode, 1), name_(name), served_(served), log_(log) {}

  void SetupMenus(const ViewMenuState&) override { log_ += name_; }
  bool DoCommand(CommandNumber command, const ViewMenuState&) override {
    log_ += name_;
    return command == served_;
  }

private:
  char name_;
  CommandNumber served_;
  std::string& log_;
};

TEST(MenuSections, TheLaterOneHasTheLastWordOnMenusAndCommands) {
  std::string log;
  Section first('a', 1, log);
  Section second('b', 1, log);
  Section third('c', 2, log);
  // Not a TMenuSection, so it must be passed over in both directions.
  TPreferenceModule other(kBlankCode, 1);
  LoadPreferencesAtStartup({&first, &other, &second, &third});
  // Declared after the sections, so it runs while they still exist.
  const ScopeExit end(TerminateAllModules);

  SetupSectionMenus({});
  EXPECT_EQ(std::exchange(log, {}), "abc");
  EXPECT_TRUE(OfferCommandToSections(1, {}));
  // 'c' serves 2 and declines, 'b' accepts, and 'a' isn't asked.
  EXPECT_EQ(std::exchange(log, {}), "cb");
  EXPECT_FALSE(OfferCommandToSections(3, {}));
  EXPECT_EQ(log, "cba");
}

}  // namespace
