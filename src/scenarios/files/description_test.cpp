// File > Description, and the copy as PDF that carries it.

#include "app/testing/editor_fixture.h"
#include "formats/testing/photo_files.h"
#include "testing/temporary_folder.h"

namespace {

using DescriptionTest = EditorFixture;

// Changes a photo's caption through the dialog and reads it back from the photo, its title and an
// exported PDF. Fields that the dialog does not touch must survive, and undo must restore caption
// and title together.
TEST_F(DescriptionTest, TheWordsChangeAndTheRestOfTheRecordStays) {
  TImageDocument& photo = OpenPhoto({"r."});
  TImageCaption caption;
  caption.keywords = {"holiday"};
  caption.objectName = "../Rome: day one";
  photo.Properties().caption = caption;
  const std::string title = photo.GetTitle();

  Play(Script().ChooseMenu({"File", "Description"}).Click("OK"));
  EXPECT_FALSE(photo.NeedsSaving());

  Play(Script().Press(Key::kReturn, kAlt).ExpectText("Who or what").Type("Ann\nand Bob").Click("OK"));
  TImageCaption changed = caption;
  // The line break typed into the dialog is stored as a carriage return.
  changed.text = "Ann\rand Bob";
  EXPECT_EQ(photo.Properties().caption, changed);
  // The title follows the object name, with the slash and the colon turned into hyphens.
  EXPECT_EQ(photo.GetTitle(), "..-Rome- day one");
  EXPECT_TRUE(photo.NeedsSaving());

  Play(Script().ChooseMenu({"Edit", "Undo Description"}));
  EXPECT_EQ(photo.Properties().caption, caption);
  EXPECT_EQ(photo.GetTitle(), title);
}

TEST_F(DescriptionTest, AnExportedPdfHasIt) {
  const TemporaryFolder pdfs;
  const std::string file = pdfs / "form.pdf";
  OpenPhoto({"r."});
  Play(Script().ChooseMenu({"File", "Description"}).ExpectText("Who or what").Type("Mine").Click("OK"));
  Play(Script()
           .ChooseMenu({"File", "Export", "PDF"})
           .ExpectText("*.pdf")
           .Press(platform::KeyFor('A'), {.control = true})
           .Type(file + "\n"));
  // An export does not become the photo's own file.
  EXPECT_FALSE(Photo().GetFileHandler().HasFile());
  // The leading colons pick the function that reads from disk, not the fixture's member of the
  // same name.
  EXPECT_EQ(::OpenPhoto(file)->Properties().caption.value().text, "Mine");
}

}  // namespace
