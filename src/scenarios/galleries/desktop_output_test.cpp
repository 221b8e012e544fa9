#include "codes/product/galleries.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/paths.h"
#include "foundation/settings/user_folders.h"
#include "platform/folders.h"
#include "product/controller/product_app.h"
#include "product/galleries/gallery_places.h"
#include "scenarios/testing/gallery_fixture.h"

namespace {

class DesktopOutputTest : public GalleryFixture {
protected:
  static Script& Export(Script&& script, const std::string& item) {
    return script.ChooseMenu({"File", "Export", item});
  }

  void PutText(const std::filesystem::path& file, const std::string& text) const {
    PutFile(file, std::vector<uint8_t>(text.begin(), text.end()));
  }

  const ScopedEnvironment user{"HOME", home.Path()};
  // A name that needs escaping in an address and in the tool's own quotes.
  const ScopedEnvironment data{"XDG_DATA_HOME", home.Path() / "Ann's #1"};
};

TEST_F(DesktopOutputTest, GnomeGetsTheAddressOfABitmap) {
  const ScopedEnvironment desktop("XDG_CURRENT_DESKTOP", "ubuntu:GNOME"),
      store("GSETTINGS_BACKEND", "keyfile");
  OpenPhoto({"rr", "rr"});
  Play(Export(Script(), "Desktop Background").ExpectText("is now your desktop background").Click("OK"));
  EXPECT_THAT(RunTool("gsettings get org.gnome.desktop.background picture-uri-dark").output,
              testing::EndsWith("/Ann%27s%20%231/brevanto/Desktop%20background.bmp'\n"));
  const auto file = UserDataFolder() / "Desktop background.bmp";
  EXPECT_EQ(PictureOf(*::OpenPhoto(file)), PictureOf(Photo()));
  using std::filesystem::perms;
  EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);

  const std::vector<uint8_t> earlier = BytesOfFile(file);
  OpenPhoto({"gg", "gg"});
  Play(Export(Script(), "Desktop Background").Click("Keep the earlier one"));
  EXPECT_EQ(BytesOfFile(file), earlier);
  Play(Export(Script(), "Desktop Background").Click("Replace").ExpectText("is now").Click("OK"));
  EXPECT_NE(BytesOfFile(file), earlier);
}

TEST_F(DesktopOutputTest, CinnamonAndMateGetItInTheirOwnSettings) {
  PutText(home.Path() / "desktops.gschema.xml", R"(<schemalist>
<schema id="org.cinnamon.desktop.background" path="/a/"><key name="picture-uri" type="s"><default>''</default></key></schema>
<schema id="org.mate.background" path="/b/"><key name="picture-filename" type="s"><default>''</default></key></schema>
</schemalist>)");
  ASSERT_EQ(RunTool("glib-compile-schemas " + home.Path().string()).exitCode, 0);
  const ScopedEnvironment schemas("GSETTINGS_SCHEMA_DIR", home.Path()), store("GSETTINGS_BACKEND", "keyfile");
  OpenPhoto({"rr", "rr"});
  for (const char* name : {"X-Cinnamon", "MATE"}) {
    const ScopedEnvironment desktop("XDG_CURRENT_DESKTOP", name);
    Play(Export(Script(), "Desktop Background").ExpectText("is now your desktop background").Click("OK"));
    std::filesystem::remove(UserDataFolder() / "Desktop background.bmp");
  }
  EXPECT_THAT(RunTool("gsettings get org.mate.background picture-filename").output,
              testing::EndsWith("/Ann's #1/brevanto/Desktop background.bmp\"\n"));
}

TEST_F(DesktopOutputTest, SaysWhereThePictureLiesUnlessTheDesktopHasTakenIt) {
  PutText(home.Path() / "xfconf-query", R"(#!/bin/sh
case "$3$5" in
  -l) printf '/backdrop/screen0/image-style\n/backdrop/screen0/last-image\n' ;;
  -p-s) echo "$6" >"$HOME/${4##*/}" ;;
  -p) cat "$HOME/${4##*/}" ;;
esac
)");
  std::filesystem::permissions(home.Path() / "xfconf-query", std::filesystem::perms::owner_all);
  const ScopedEnvironment tools("PATH", home.Path().string() + ":/usr/bin:/bin");
  const ScopedEnvironment forgetful("GSETTINGS_BACKEND", "memory");
  OpenPhoto({"rr", "rr"});
  const auto file = UserDataFolder() / "Desktop background.bmp";
  const std::pair<std::string, std::string> cases[] = {
      {"GNOME", file}, {"sway", file}, {"XFCE", "is now your"}};
  for (const auto& [name, told] : cases) {
    const ScopedEnvironment desktop("XDG_CURRENT_DESKTOP", name);
    Play(Export(Script(), "Desktop Background").ExpectText(told).Click("OK"));
    EXPECT_TRUE(std::filesystem::remove(file));
  }
  EXPECT_FALSE(FileExistsAsFile(home.Path() / "image-style"));
}

TEST_F(DesktopOutputTest, TheSlideFolderLosesNoFileAndGetsNoneTwice) {
  OpenPhoto({"rr", "rr"}).SetTitle("Beach.kqd");
  const auto folder = platform::PicturesFolder() / "Slide show";
  ASSERT_TRUE(folder.native().starts_with(home.Path().native()));
  std::filesystem::create_directories(folder);
  PutText(folder / "Beach.bmp", "mine");
  Play(Export(Script(), "Slide-show Folder").ExpectText(folder).ExpectNoText("left out").Click("OK"));

  const ThumbEntry gone{"/gone.jpg", "Gone"};
  UserGalleries().AddPhotos("Slide show", {&gone, 1});
  OpenPhoto({"gg", "gg"}).SetTitle("Hills");
  Play(Export(Script(), "Slide-show Folder").ExpectText("left out").Click("OK"));
  EXPECT_THAT(ListFolder(folder),
              testing::ElementsAre(folder / "Beach.bmp", folder / "Beach2.bmp", folder / "Hills.bmp"));
  EXPECT_EQ(BytesOfFile(folder / "Beach.bmp").size(), 4);
  EXPECT_EQ(PictureOf(*::OpenPhoto(folder / "Hills.bmp")), PictureOf(Photo()));
}

TEST_F(DesktopOutputTest, TheActivitiesKeepAFavouriteAndMakeABackground) {
  const auto inGuide = [](const std::string& name) { return platform::Named(name, "Guide"); };
  OpenPhoto({"rr", "rr"}).SetTitle("Beach");
  Play(Script()
           .Click("Print & share")
           .Click("On screen")
           .Click("Desktop background")
           .Click(inGuide("Set"))
           .Click("Use as background")
           .ExpectText("Desktop background.bmp")
           .Click("OK")
           .Click(inGuide("Done")));
  Play(Script()
           .Click(inGuide("Save"))
           .Click("Keep a favourite")
           .Click(inGuide("Trim"))
           .Click(inGuide("Size"))
           .Click(inGuide("Keep"))
           .Click("Add to Favourites"));
  EXPECT_THAT(NamesIn("Favourites"), testing::ElementsAre("Beach"));
}

TEST_F(DesktopOutputTest, TheSlideShowActivityGathersPhotoAfterPhoto) {
  Start();
  Play(Script()
           .Click("Print & share")
           .Click("On screen")
           .Click("Slide-show folder")
           .Click("Photo")
           .Click(platform::Named("Improve", "Guide"))
           .Click("Add")
           .Click("Folder")
           .Click("Make folder")
           .ExpectText("no photos for the slide show")
           .Click("OK")
           .Click("Add"));
  for (const char* title : {"One", "Two"}) {
    OpenPhoto({"rr", "rr"}).SetTitle(title);
    ProductApp().DoCommand(kButtonAddSlide);  // the tab has the same name
    Play(Script().ExpectChecked(title).ChooseMenu({"File", "Close"}));
  }
  Play(Script()
           .Click("Folder")
           .Click("Make folder")
           .ExpectText("is ready")
           .Click("OK")
           .Click("Close gallery"));
  EXPECT_FALSE(PhotoGallery().IsPanelShown());
  EXPECT_EQ(ListFolder(platform::PicturesFolder() / "Slide show").size(), 2);
}

}  // namespace
