// Every button of the guided pages and every item of the menus, whenever it was added: each has an effect or
// says why not.

#include <algorithm>
#include <map>
#include <set>

#include "app/testing/editor_fixture.h"
#include "codes/commands/clipboard.h"
#include "codes/commands/fill.h"
#include "codes/commands/selection.h"
#include "codes/foundation/resources.h"
#include "codes/framework.h"
#include "codes/product/buttons.h"
#include "codes/product/controller.h"
#include "codes/product/pages.h"
#include "codes/text.h"
#include "codes/tools/crop.h"
#include "document/image/project_pages.h"
#include "document/testing/test_documents.h"
#include "document/view/image_view.h"
#include "foundation/resources/page_records.h"
#include "foundation/resources/resources.h"
#include "framework/features/installed_commands.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/modal_view_handler.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"
#include "product/activities/activity_table.h"
#include "product/controller/button_commands.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_app.h"
#include "product/controls/strip.h"
#include "product/galleries/photo_gallery.h"
#include "testing/printers.h"
#include "text/editing/picked_words.h"
#include "tools/base/tool_box.h"

namespace {

// The enumerators index kNamesOfGiven when the tests are named, so both lists must keep the same
// order.
enum class Given { kNoPhoto, kPhoto, kSelection };
constexpr const char* kNamesOfGiven[] = {"NoPhoto", "APhoto", "ASelection"};
// So many tests take the pages, and the menus, in turn.
constexpr int kButtonShares = 6;

// The text is a fingerprint that is compared only for equality. Anything that is not in it, such
// as what the clipboard holds, does not count as an effect.
class ButtonFixture : public EditorFixture {
protected:
  // All that a user could notice, but for the status line.
  static std::string WhatIsSeen() {
    std::string seen = std::to_string(int(Tools().Current().Id())) + GetCommandItemText(kCmdUndo);
    for (const platform::Window* window : platform::ShownWindows()) {
      seen += window->Title() + testing::PrintToString(window->Bounds());
      for (const platform::NamedPart& part : window->NamedParts())
        seen += part.name + (part.checked ? "*" : "");
    }
    for (const platform::Menu* menu : Application().Menus().Bar()) seen += WhatIsSeenOf(*menu);
    // The word "changed" depends on stateBefore, so a caller has to set that for the open photo
    // before it takes the first of two texts to compare.
    if (const TImageView* view = ActiveImageView())
      seen += testing::PrintToString(view->GetExtent()) + (StateOfPhoto() == stateBefore ? "" : "changed");
    return seen;
  }

  // It says nothing about how much has changed: photos that are read for a gallery take numbers, too.
  static DocumentState StateOfPhoto() { return Photo().Safety().State(); }
  // Shared by the static methods here, and set by HasEffect before a press and by BringAbout once
  // the situation stands.
  static inline DocumentState stateBefore{};

  static std::string WhatIsSeenOf(const platform::Menu& menu) {
    std::string seen;
    for (const platform::MenuItem& item : menu.items) {
      seen += item.text + (item.checked ? "*" : "") + (item.enabled ? "+" : "");
      if (item.submenu) seen += WhatIsSeenOf(*item.submenu);
    }
    return seen;
  }
};

class EveryButton : public ButtonFixture, public testing::WithParamInterface<std::tuple<Given, int>> {
protected:
  static Given WhatIsGiven() { return std::get<Given>(GetParam()); }
  // Turns are dealt out round by round: turns 1, 7 and 13 all fall to share 1, and the six shares
  // together cover every turn exactly once.
  static bool IsInShare(size_t turn) { return int(turn % kButtonShares) == std::get<int>(GetParam()); }

  void SetUp() override {
    // Must be set before Start, which is to bring the program up with the short menus.
    startsWithFullMenus = false;
    Start();
    Settle();
  }

  // Each press begins from this same state, so what an earlier press opened, drew or picked cannot
  // lend its effect to the next one.
  void PrepareWhatIsGiven() {
    for (TDocument* document : Application().Documents().All())
      dynamic_cast<TImageDocument&>(*document).CloseUnasked();
    CloseAllGalleries();
    SetCurrentTool(ToolId::kDefault);
    if (WhatIsGiven() != Given::kNoPhoto) OpenPhoto(FadedPhoto({40, 60}));
    if (WhatIsGiven() == Given::kSelection) {
      // The mask is set directly and not by a command, so the menu state has to be invalidated by
      // hand. Otherwise items could still be judged as if nothing were selected.
      Photo().Selection().SetSelection(NewConstantPixelBuffer({5, 5, 25, 35}, 8, 255));
      InvalidateMenuState();
    }
    Settle();
  }

  // Whatever the press opens is cancelled.
  bool HasEffect(Script& press) {
    // With no view open the old value may stay, since WhatIsSeen reads it only when there is a
    // view.
    if (ActiveImageView()) stateBefore = StateOfPhoto();
    const std::string before = WhatIsSeen();
    bool hasEffect = false;
    // Each round looks first and presses Escape afterwards. An effect that shows only in a dialog
    // is thus kept in hasEffect although Escape then takes it away, and up to three dialogs in a
    // row are cancelled.
    for (int dialog = 0; dialog < 3; ++dialog) {
      press.Do([&] {
        hasEffect = hasEffect || WhatIsSeen() != before;
        // A text with "^0" to "^3" still in it has a placeholder that was not filled in. The other
        // patterns are the messages of a failed lookup.
        for (const std::string& text : platform::DialogTexts())
          EXPECT_THAT(text, Not(testing::ContainsRegex("\\^[0-3]|is missing|program error|[Rr]esource")));
      });
      press.Press(Key::kEscape);
    }
    Play(press);
    // A dialog that outlives the three Escapes would swallow the next press, so it is a failure
    // here.
    EXPECT_FALSE(Application().Modal().InModalState());
    return hasEffect;
  }

  // `showPage` brings the page back after each press.
  void PressAllOnPage(const std::function<void()>& showPage) {
    // The count goes up for skipped pages too, so that all instances number the pages alike and
    // each page falls to one share.
    if (!IsInShare(pages_++)) return;
    // The activity is ended first, so that the photos are closed and opened outside it. The lambda
    // returns a copy of the page, which stays valid while the press changes the strip.
    const auto shownPage = [&] {
      ProductApp().EndCurrentActivity();
      PrepareWhatIsGiven();
      showPage();
      Settle();
      return ProductApp().Strip().Panel().ShownPage();
    };
    // Counted once, while the page itself is brought back for each index. Should it come back with
    // fewer buttons, at() throws instead of reading past the end.
    const size_t count = shownPage().buttons.size();
    for (size_t index = 0; index < count; ++index) {
      const Page page = shownPage();
      const PageButton& button = page.buttons.at(index);
      if (button.dimmed || button.lit) continue;
      // The panel's buttons are taken to stand in the order of the page's. The click lands 9
      // pixels down and right of the corner of the button's box.
      const LongRect box = ProductApp().Strip().Panel().Buttons()[index].part.bounds;
      const LongPoint spot = ProductApp().Strip().Panel().LocalToScreenPoint(box.TopLeft() + LongPoint{9, 9});
      SCOPED_TRACE(page.title + ": " + button.title);
      // Asked before the press, as the press may alter the answer.
      const bool isDoneAlready = WhyCommandIsGreyed(CommandMeantBy(button.number)) == kDoneAlready;
      // HasEffect stands first so that the press is played in any case; the exceptions after it
      // only excuse a press without effect. Copy is one of them because the fingerprint leaves out
      // the clipboard.
      EXPECT_TRUE(HasEffect(Script().Click(spot)) || isDoneAlready || button.number == kButtonCopy);
    }
  }

  static void TurnToTab(int index) {
    // The signal is emitted directly, without a click. A tab may ask something before it turns,
    // hence the dismissal that follows.
    ProductApp().Strip().Tabs().pressed.Emit(index);
    DismissAll();
  }

  static void DismissAll() {
    Script script;
    for (int dialog = 0; dialog < 2; ++dialog) script.Do([] {}).Press(Key::kEscape);
    Play(script);
  }

  void ChooseAllIn(const platform::Menu& menu, std::vector<std::string> path) {
    // Those that only put something by, or arrange what is arranged already.
    const std::set<CommandNumber> quiet = {kCmdCopy,    kCmdTakeSnapshot, kCmdUseAsPattern,
                                           kCmdCascade, kCmdTile,         kCmdQuit};
    path.push_back(StripMenuItemText(menu.title));
    // A copy is walked, so that a chosen command that changes the menu's items cannot disturb the
    // loop.
    for (const platform::MenuItem& listed : std::vector(menu.items)) {
      if (listed.submenu) ChooseAllIn(*listed.submenu, path);
      if (listed.command <= 0 || listed.submenu || listed.command == kCmdQuit) continue;
      // The set lasts for the whole test, so a command that stands in both menu bars, or twice in
      // one, is chosen at its first place only.
      if (!chosen_.insert(listed.command).second) continue;
      PrepareWhatIsGiven();
      // Read again after the preparation, since the text, the check mark and whether it is enabled
      // may all have changed since the list was copied. The path needs the present wording.
      const platform::MenuItem item = *Application().Menus().ItemsOf(listed.command).front();
      if (!item.enabled) continue;
      std::vector<std::string> way = path;
      way.push_back(StripMenuItemText(item.text));
      SCOPED_TRACE(testing::PrintToString(way));
      // A size command may find the photo shown at that size already, and then rightly changes
      // nothing.
      const bool showsSizeAlready = menu.title == "&View" && item.shortcut.modifiers.control;
      // The chosen item may itself switch between short and full menus. Without putting that back,
      // the rest of the loop would look for its items in the wrong menu bar.
      const bool wasFull = GetProductOptions().fullMenus;
      EXPECT_TRUE(HasEffect(Script().ChooseMenu(way)) || item.checked || quiet.contains(item.command) ||
                  showsSizeAlready);
      ProductApp().SetFullMenus(wasFull);
      GetProductOptions().severalDocuments = true;
    }
  }

private:
  size_t pages_ = 0;
  std::set<CommandNumber> chosen_;
};

TEST_P(EveryButton, OfTheSections) {
  PrepareWhatIsGiven();
  // The counter-check for all that follows: a click that hits no button must leave the fingerprint
  // as it was. If it did not, every button would seem to have an effect, so the test stops here.
  ASSERT_FALSE(HasEffect(Script().Click(ProductApp().Strip().LocalToScreenPoint({60, 3}))))
      << "beside all buttons";
  PressAllOnPage([] { ProductApp().ShowSection(nullptr); });
  for (const Section& section : AllSections()) {
    for (int tab = 0; tab < std::ssize(OfferedPages(section)); ++tab) {
      PressAllOnPage([&] {
        ProductApp().ShowSection(&section);
        ProductApp().Strip().Tabs().pressed.Emit(tab);
      });
    }
  }
}

TEST_P(EveryButton, OfTheActivities) {
  std::set<PageNumber> seen;
  for (const ActivityRow& row : AllActivities()) {
    if (!FindOfferedActivity(row.button)) continue;
    SCOPED_TRACE(row.button);
    // Tab 0 is the first page and tab n shows steps[n - 1], so three steps give the tabs 0 to 3.
    // An activity without steps is passed over altogether.
    for (int tab = 0; tab <= std::ssize(row.steps) && !row.steps.empty(); ++tab) {
      // Activities can share a page, which is then pressed through only for the first of them.
      if (!seen.insert(tab == 0 ? row.firstPage : row.steps[tab - 1]).second) continue;
      PressAllOnPage([&] {
        ProductApp().ShowSection(FindSection(kButtonImprove));
        ProductApp().DoCommand(row.button);
        Settle();
        // The tabs are taken one after another, as an activity lets the user go on only to the
        // next step: tab 3 is reached by way of 1 and 2.
        for (int next = 1; next <= tab; ++next) TurnToTab(next);
      });
    }
  }
}

TEST_P(EveryButton, OfBothMenuBars) {
  // A menu stays whole, as Paste can be chosen only after Copy.
  std::map<std::string, size_t> turns;
  for (const bool isFull : {false, true}) {
    ProductApp().SetFullMenus(isFull);
    for (const platform::Menu* menu : std::vector(Application().Menus().Bar())) {
      // emplace leaves a known title alone and gives back its old number, so a menu that is in
      // both bars falls to the same share twice and chosen_ can spare its repeated items.
      if (IsInShare(turns.emplace(menu->title, turns.size()).first->second)) ChooseAllIn(*menu, {});
    }
  }
}

INSTANTIATE_TEST_SUITE_P(With, EveryButton,
                         testing::Combine(testing::Values(Given::kNoPhoto, Given::kPhoto, Given::kSelection),
                                          testing::Range(0, kButtonShares)),
                         [](const auto& each) {
                           // Three situations times six shares make 18 tests, named from
                           // "NoPhoto1" to "ASelection6".
                           return kNamesOfGiven[int(std::get<Given>(each.param))] +
                                  std::to_string(std::get<int>(each.param) + 1);
                         });

// What a press may find in the photo.
struct Situation {
  // Serves as the name of the test and also as a switch: BringAbout compares it with
  // "SixteenBits", so the two must be renamed together.
  const char* name;
  void (*bringAbout)();
};

// Fails the test when the command is refused, so that a situation that did not come about is not
// taken for one that did.
void Send(CommandNumber command) {
  InvalidateMenuState();
  EXPECT_TRUE(Application().DispatchMenuCommand(command));
}

void SelectPart() {
  ActiveImageView()->Document().Selection().SetSelection(NewConstantPixelBuffer({5, 5, 25, 35}, 8, 255));
  InvalidateMenuState();
}

void PickWords() {
  TextFields fields;
  fields.wording.text = "Dear Ann";
  AddAndPick(kCmdAddWords, *ActiveImageView(),
             TRealTextItem(fields).CentredOn({20, 20}, ActiveImageView()->Document().Resolution()));
}

void MakeProject() {
  TProjectPageList card;
  card.settings.madeFromTemplate = true;
  card.AddPanel({});
  ActiveImageView()->Document().Properties().projectPages = std::make_shared<TProjectPageList>(card);
  InvalidateMenuState();
}

constexpr Situation kSituations[] = {
    {"NothingSelected", [] {}},
    {"APart", SelectPart},
    {"Handles",
     [] {
       // The order counts: Copy needs the selection, and Paste needs what was copied.
       for (const CommandNumber step : {kCmdSelectAll, kCmdCopy, kCmdPaste}) Send(step);
     }},
    {"PickedWords", PickWords},
    {"ATrimFrame",
     [] {
       Send(kCmdCropTool);
       platform::Script().Press(platform::Key::kReturn).Run();
     }},
    {"AFloatingPart",
     [] {
       SelectPart();
       Send(kCmdFloatOrSetDown);
     }},
    {"AProject", MakeProject},
    {"APartOfAProject",
     [] {
       MakeProject();
       SelectPart();
     }},
    {"SixteenBits", [] {}},
};

// The road of a press is the same on every page, so each number is sent once.
class ButtonAndItem : public ButtonFixture, public testing::WithParamInterface<Situation> {
protected:
  static std::map<ButtonNumber, std::string> AllButtons() {
    std::map<ButtonNumber, std::string> buttons;
    for (const ResourceNumber number : ResourceNumbersOfType(kPageResource)) {
      for (const PageButton& button : ReadPage(number).buttons) {
        // Buttons that start an activity or open a section lead to other pages and have no menu
        // item to be compared with, so they are left out.
        const bool acts = !button.startsActivity && !FindSection(button.number) && ButtonWorks(button.number);
        if (acts) buttons.emplace(button.number, button.title);
      }
    }
    return buttons;
  }

  void BringAbout() {
    for (TDocument* document : Application().Documents().All())
      dynamic_cast<TImageDocument&>(*document).CloseUnasked();
    CloseAllGalleries();
    SetCurrentTool(ToolId::kDefault);
    const bool isDeep = std::string_view(GetParam().name) == "SixteenBits";
    isDeep ? OpenPhoto(NewNoiseDocument({40, 40}, 1, {ImageMode::kRGB, 16, 3})->ImageData())
           : OpenPhoto({"rg+", "b.y"}, 20);
    GetParam().bringAbout();
    Settle();
    // Taken last, so that the changes made while setting up do not count as the effect of the
    // press.
    stateBefore = StateOfPhoto();
  }

  // The first thing that it shows, and what is left once that has been cancelled.
  std::string OutcomeOf(const std::function<void()>& act) {
    BringAbout();
    std::string outcome;
    Script script;
    // Posted and not called, so that the script can go on and look at a dialog while the action is
    // still waiting for its answer.
    script.Do([&] { platform::Post(act); });
    script.WaitUntil([&] {
      // Overwritten at each look, until the passing message about printers is gone. What stays is
      // the first settled sight.
      outcome = testing::PrintToString(platform::DialogTexts()) + WhatIsSeen();
      return outcome.find("Looking for printers") == std::string::npos;
    });
    for (int dialog = 0; dialog < 3; ++dialog) script.Do([] {}).Press(Key::kEscape);
    Play(script);
    return outcome + WhatIsSeen();
  }
};

TEST_P(ButtonAndItem, DoTheSameOrGiveTheSameReason) {
  // They ask only the second time, or depend on the palettes that lie there.
  const std::set<ButtonNumber> others = {kButtonSlideShow, kButtonBackground, kButtonSelectionTools};
  Start();
  Play(Script().Do([] { ProductApp().ShowSection(FindSection(kButtonTools)); }));
  // What is seen when nothing is done. A button whose outcome equals this has had no effect.
  const std::string nothing = OutcomeOf([] {});
  for (const auto& [button, title] : AllButtons()) {
    SCOPED_TRACE(title);
    const CommandNumber command = CommandMeantBy(button);
    PageButton shown{.number = button};
    bool isGreyed = false;
    bool dropsFrame = false;
    AlertNumber why = 0;
    // The states are read within the action, because OutcomeOf sets the situation up anew before
    // running it; read earlier, they would describe the photo of the round before.
    const std::string pressed = OutcomeOf([&] {
      MirrorCommandState(shown);
      isGreyed = !IsCommandEnabled(command);
      why = WhyCommandIsGreyed(command);
      // Greyed without a reason while an operation runs: here the press ends that operation first,
      // which the menu item cannot do, so the two are not compared.
      dropsFrame = isGreyed && why == 0 && RunningOperation();
      ProductApp().DoCommand(button);
    });
    if (shown.dimmed) continue;
    EXPECT_TRUE(pressed != nothing || shown.lit || why == kDoneAlready || button == kButtonCopy);
    if (dropsFrame || others.contains(button) || Application().Menus().ItemsOf(command).empty()) continue;

    // A greyed menu item cannot be chosen, so the expected reason is shown directly: the one given
    // for the command, or the general one where that is 0. Done already means that nothing should
    // appear.
    const std::string chosen = OutcomeOf([=] {
      if (!isGreyed) {
        Application().DispatchMenuCommand(command);
      } else if (why != kDoneAlready) {
        AlertNotice(why != 0 ? why : kAlertNotForThisPhoto, {Photo().GetTitle()});
      }
    });
    EXPECT_EQ(pressed, chosen);
  }
}

INSTANTIATE_TEST_SUITE_P(With, ButtonAndItem, testing::ValuesIn(kSituations),
                         [](const auto& each) { return std::string(each.param.name); });

using EveryMenu = EditorFixture;

// Each submenu starts with an empty set, since keys need to differ only within one menu. Case does
// not count: "&Open" and "C&opy" would clash on "o".
void ExpectOwnKeys(const platform::Menu& menu) {
  std::set<int> keys;
  for (const platform::MenuItem& item : menu.items) {
    if (item.submenu && item.submenu->title != "All &Filters") ExpectOwnKeys(*item.submenu);
    if (item.command <= 0) continue;
    const size_t mark = item.text.find('&');
    EXPECT_TRUE(mark != std::string::npos && keys.insert(std::tolower(item.text[mark + 1])).second)
        << item.text;
  }
}

TEST_F(EveryMenu, GivesEachItemAKeyOfItsOwnAlsoWhenItIsReworded) {
  OpenPhoto({"rg"});
  // Choosing Show turns the item into Hide, so the second round both needs the first and puts the
  // palette back.
  for (const char* palette : {"Show Commands", "Hide Commands"}) {
    Play(Script().ChooseMenu({"View", "Palettes", palette}));
    Application().UpdateMenusIfStale();
    for (const platform::Menu* menu : Application().Menus().Bar()) ExpectOwnKeys(*menu);
  }
}

using EveryPage = EditorFixture;

// With all its buttons, also those that do not work yet.
TEST_F(EveryPage, FitsTheStripOfASmallScreen) {
  Start();
  // Points are given as vertical, then horizontal: the frame is 700 high and 1200 wide. The
  // strip's width is read only after this.
  Play(Script().ResizeFrame({700, 1200}));
  const int width = ProductApp().Strip().Size().h;
  for (const PageNumber number : ResourceNumbersOfType(kPageResource))
    EXPECT_TRUE(LayOutPage(ReadPage(number), width).isWhole) << ReadPage(number).title;
  for (const ButtonNumber activity : ResourceNumbersOfType(kActivityResource))
    EXPECT_TRUE(LayOutPage(ReadFirstPage(activity, kPageBegin), width).isWhole) << activity;
}

}  // namespace
