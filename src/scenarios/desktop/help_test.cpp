/*
 * Checks the help as a book and as a window. The book's pages are compared with the file
 * resources, with each other's links and with the real menus, so a renamed menu item or page shows
 * up as a failure here. The window is operated by scripts that wait until the title of the shown
 * page is the expected one, which also covers searching and the help above an open dialog.
 */
#include "codes/shell/help.h"

#include <regex>
#include <set>

#include "app/testing/editor_fixture.h"
#include "foundation/resources/file_resources.h"
#include "framework/menus/menu_commands.h"
#include "shell/help/help_window.h"

namespace {

class Help : public EditorFixture {
protected:
  // Empty while the help is closed or finds nothing.
  static std::string ShownPage() {
    // The help window is found among all shown windows by its type, so no test has to keep a
    // pointer to it.
    for (const platform::Window* window : platform::ShownWindows()) {
      const auto* help = dynamic_cast<const HelpWindow*>(window);
      if (help && help->Page()) return help->Page()->Title();
    }
    return "";
  }

  // The title is taken by value because the returned condition is called long after this function
  // has ended.
  static auto Shows(std::string title) {
    return [title] { return ShownPage() == title; };
  }

  // As the pages write them: "File › Export › JPEG".
  static void GatherItems(const platform::Menu& menu, const std::string& path, std::set<std::string>& items) {
    // A submenu is entered under its own name as well as its items: Export in File gives "File ›
    // Export" and then "File › Export › JPEG".
    for (const platform::MenuItem& item : menu.items) {
      const std::string name = path + " › " + StripMenuItemText(item.text);
      items.insert(name);
      if (item.submenu) GatherItems(*item.submenu, name, items);
    }
  }
};

TEST_F(Help, EveryPageIsListedLinksOnlyToPagesAndShowsNoMarkup) {
  Start();
  const HelpBook book;
  for (const ResourceNumber number : ResourceNumbersOfType(kFileResource)) {
    const std::string name = RequireResource(kFileResource, number).name;
    // Other files of this resource type, such as pictures, may be missing from the contents, but a
    // page that ends in .md may not.
    EXPECT_TRUE(!name.ends_with(".md") || book.PageNamed(name)) << name << " is not in the contents";
  }
  platform::ReadingPane pane;
  for (const HelpPage& page : book.Pages()) {
    SCOPED_TRACE(page.fileName);
    for (const std::string& target : page.Links()) EXPECT_TRUE(book.PageNamed(target)) << target;
    pane.SetMarkdown(page.markdown);
    EXPECT_NE(page.Title(), "");
    EXPECT_THAT(pane.Text(), testing::StartsWith(page.Title()));
    // The pane holds the text as it is shown, so one of these means markup that was not
    // understood. Pages can therefore not use # or | as plain characters either.
    for (const char* markup : {"**", "](", "#", "|"})
      EXPECT_THAT(pane.Text(), testing::Not(testing::HasSubstr(markup)));
  }
}

TEST_F(Help, NamesOnlyItemsThatTheMenusHave) {
  OpenPhoto({"r"});
  std::set<std::string> items;
  const auto gather = [&] {
    // Item texts can depend on the state of the program, so they are brought up to date before
    // they are read. Both rounds add to one set, and a page may use either wording.
    Application().UpdateMenusIfStale();
    for (const platform::Menu* menu : Application().Menus().Bar())
      GatherItems(*menu, StripMenuItemText(menu->title), items);
  };
  // This one changes its words.
  Play(Script().Do(gather).ChooseMenu({"View", "Short Menus"}).Do(gather));

  const std::regex bold(R"(\*\*([^*]+)\*\*)");
  const HelpBook book;
  for (const HelpPage& page : book.Pages()) {
    const std::string& text = page.markdown;
    // The iterator keeps pointers to the text and to the expression, so both must outlive the
    // loop. The 1 picks the words between the stars without the stars.
    for (std::sregex_token_iterator name(text.begin(), text.end(), bold, 1), end; name != end; ++name) {
      // Bold words without the › sign are ordinary emphasis and are not looked up.
      const bool namesItem = name->str().find("›") != std::string::npos;
      EXPECT_TRUE(!namesItem || items.contains(*name)) << page.fileName << ": " << *name;
    }
  }
}

// Neither case nor order matters in a search, so "EYES red" finds the page about red eyes. The
// next typing continues the same line, and since nothing matches "EYES red .md" the shown page
// becomes empty.
TEST_F(Help, IsSearchedAndBrowsed) {
  Start();
  Play(Script()
           .Press(Key::kF1)
           .WaitUntil(Shows("Contents"))
           .Click("Layers")
           .WaitUntil(Shows("Layers"))
           .Click("Back")
           .WaitUntil(Shows("Contents"))
           .Press(Key::kEscape)
           .WaitUntil(Shows(""))
           .ChooseMenu({"Help", "Search Help"})
           .Type("EYES red")
           .WaitUntil(Shows("Red eyes, spots and scratches"))
           .Type(" .md")
           .WaitUntil(Shows(""))
           .Click("Close")
           .ChooseMenu({"Help", "Keyboard Shortcuts"})
           .WaitUntil(Shows("Keyboard shortcuts"))
           .Click("Close"));
}

TEST_F(Help, KnowsWhatPeopleCallThings) {
  const HelpBook book;
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{"email"}, "sharing.md"},       {{"clipboard"}, "copying.md"},     {{"jpg"}, "saving.md"},
      {{"resolution"}, "printing.md"}, {{"border"}, "trimming.md"},       {{"transparent"}, "saving.md"},
      {{"color"}, "light.md"},         {{"recent"}, "opening.md"},        {{"10", "x", "15"}, "trimming.md"},
      {{"10x15"}, "trimming.md"},      {{"10", "×", "15"}, "trimming.md"}};
  // The page has to be among the results, at whatever place.
  for (const auto& [words, page] : cases)
    EXPECT_THAT(book.Search(words), testing::Contains(book.PageNamed(page))) << words.front();
}

// The help must take clicks while the dialog below it is still waiting. It is closed first, so
// that Cancel then reaches the dialog.
TEST_F(Help, OpensAboveADialogAtItsPage) {
  OpenPhoto({"r.", ".."});
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{"File", "Open"}, "Opening photos"},
      {{"File", "Save As"}, "Saving"},
      {{"Orientation", "Turn by an Angle"}, "Turning, trimming and size"},
      {{"File", "New"}, "Contents"}};
  for (const auto& [item, page] : cases) {
    Play(Script()
             .ChooseMenu(item)
             .ExpectText("Cancel")
             .Press(Key::kF1)
             .WaitUntil(Shows(page), page)
             .Click("Printing")
             .WaitUntil(Shows("Printing"))
             .Click("Close")
             .Click("Cancel"));
  }
}

}  // namespace
