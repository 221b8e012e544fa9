#include "codes/shell/help.h"

#include "app/testing/editor_fixture.h"
#include "foundation/resources/file_resources.h"
#include "shell/help/help_window.h"

namespace {

class Help : public EditorFixture {
protected:
  // Empty while the help is closed or finds nothing.
  static std::string ShownPage() {
    for (const platform::Window* window : platform::ShownWindows()) {
      const auto* help = dynamic_cast<const HelpWindow*>(window);
      if (help && help->Page()) return help->Page()->Title();
    }
    return "";
  }

  static auto Shows(std::string title) {
    return [title] { return ShownPage() == title; };
  }
};

TEST_F(Help, EveryPageIsListedLinksOnlyToPagesAndShowsNoMarkup) {
  Start();
  const HelpBook book;
  for (const ResourceNumber number : ResourceNumbersOfType(kFileResource)) {
    const std::string name = RequireResource(kFileResource, number).name;
    EXPECT_TRUE(!name.ends_with(".md") || book.PageNamed(name)) << name << " is not in the contents";
  }
  platform::ReadingPane pane;
  for (const HelpPage& page : book.Pages()) {
    SCOPED_TRACE(page.fileName);
    for (const std::string& target : page.Links()) EXPECT_TRUE(book.PageNamed(target)) << target;
    pane.SetMarkdown(page.markdown);
    EXPECT_NE(page.Title(), "");
    EXPECT_THAT(pane.Text(), testing::StartsWith(page.Title()));
    for (const char* markup : {"**", "](", "#", "|"})
      EXPECT_THAT(pane.Text(), testing::Not(testing::HasSubstr(markup)));
  }
}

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
