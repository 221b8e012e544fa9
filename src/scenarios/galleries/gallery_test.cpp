#include "codes/product/galleries.h"
#include "document/formats/format_list.h"
#include "document/thumbnails/file_thumbnail.h"
#include "document/thumbnails/thumbnail_library.h"
#include "document/view/image_view.h"
#include "foundation/files/paths.h"
#include "framework/palettes/palette_manager.h"
#include "platform/frame.h"
#include "product/galleries/design_picker.h"
#include "product/galleries/gallery_places.h"
#include "scenarios/testing/gallery_fixture.h"

namespace {

using platform::Named;
using testing::ElementsAre;
using testing::IsEmpty;

class GalleryTest : public GalleryFixture {
protected:
  void ShowGalleryOf(const std::vector<ThumbEntry>& photos) {
    if (!program) Start();
    UserGalleries().AddPhotos("My photos", photos);
    Play(Script().Press(platform::KeyFor('g'), kControl).WaitUntil(ArePicturesThere));
  }

  static platform::Spot BesideThePhotos() {
    return Application().Frame().Bounds().TopLeft() + LongPoint{500, 300};
  }
};

TEST_F(GalleryTest, ADoubleClickOpensAndADragPlaces) {
  ShowGalleryOf({{PutPhoto("a.jpg", 50), "Dark"}, {PutPhoto("b.jpg", 200), "Light"}});
  EXPECT_EQ(ColorOfThumbnail("Dark"), 0x323232);
  EXPECT_EQ(ColorOfThumbnail("Light"), 0xc8c8c8);

  Play(Script().DoubleClick(Named("Dark")));
  ASSERT_TRUE(ActiveImageView());
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{80, 120}));

  ExpectNoChange(Script().MouseDown(Named("Light")).MoveTo(InPhoto({40, 60})).Press(Key::kEscape).MouseUp());
  Play(Script().Drag(Named("Light"), InPhoto({40, 60})));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 2);

  const TImageDocument* first = &Photo();
  Play(Script().Drag(Named("Light"), BesideThePhotos()));
  EXPECT_NE(&Photo(), first);
}

TEST_F(GalleryTest, TwoThousandPhotosCostWhatIsInSight) {
  const std::vector<uint8_t> sound = BytesOfFile(PutPhoto("sound.jpg"));
  std::vector<ThumbEntry> photos;
  for (int number = 0; number < 2000; ++number) {
    photos.push_back({home.Path() / (std::to_string(number) + ".jpg"), "Photo " + std::to_string(number)});
    if (number % 4 == 1) continue;
    PutFile(photos.back().file, std::span(sound).first(number % 4 == 2 ? 200 : sound.size()));
  }
  ShowGalleryOf(photos);
  Play(Script()
           .ExpectText("Not found")
           .ExpectText("No preview")
           .Wheel(Named("Photo 0"), -3)
           .WaitUntil(ArePicturesThere)
           .Click("Photo 12")
           .Press(Key::kEnd)
           .ExpectChecked("Photo 1999")
           .WaitUntil(ArePicturesThere));
  EXPECT_EQ(ColorOfThumbnail("Photo 1999"), 0x646464);
  const auto isMade = [](const ThumbEntry& photo) {
    return ThumbnailLibrary().Find(photo.file, TQLFileThumbListView::kUsualThumbnailSide) != nullptr;
  };
  EXPECT_LT(std::ranges::count_if(photos, isMade), 60);
  EXPECT_THAT(reportedAlerts, IsEmpty());

  Play(Script().DoubleClick(Named("Photo 1997")).ExpectText("1997.jpg").Click("OK"));
  EXPECT_FALSE(ActiveImageView());
}

TEST_F(GalleryTest, EveryFormatGivesItsPictureOnOtherThreadsAndTheProgramMayEndMeanwhile) {
  TImageDocument& photo = OpenPhoto({"r"}, 300);
  std::vector<ThumbEntry> photos;
  for (const std::string name : {"a.bmp", "a.jpg", "a.kqd", "a.png", "a.tif"}) {
    photos.push_back({home.Path() / name, name});
    photo.GetFileHandler().SaveTo(photos.back().file, FileFormatForName(name)->CloneFormat(),
                                  SaveKind::kCopy);
  }
  ShowGalleryOf(photos);
  std::vector<std::filesystem::path> files;
  for (const ThumbEntry& entry : photos) {
    const FileThumbnail* made =
        ThumbnailLibrary().Find(entry.file, TQLFileThumbListView::kUsualThumbnailSide);
    ASSERT_TRUE(made && !made->picture.IsEmpty()) << entry.name;
    EXPECT_EQ(made->picture.Pixels().front() & 0xf0f0f0, 0xf00000) << entry.name;
    files.push_back(entry.file);
  }
  const int askers[40] = {};
  for (int32_t side = 100; const int& asker : askers) ThumbnailLibrary().Ask(&asker, files, ++side);
  End();
  Start();
  Settle();
}

TEST_F(GalleryTest, AStrangeListCostsNeitherTimeNorMemory) {
  ShowGalleryOf({{PutPhoto("a.jpg"), std::string(100'000, 'W')}, {"/dev/zero", "Endless"}});
  EXPECT_THAT(NamesIn("My photos"), ElementsAre(std::string(255, 'W'), "Endless"));

  const std::filesystem::path list = PhotoGalleryFolder() / "My photos.gal";
  std::filesystem::resize_file(list, 40 << 20);
  EXPECT_THROW(UserGalleries().DeletePhoto("My photos", "/dev/zero"), Failure);
  EXPECT_EQ(std::filesystem::file_size(list), 40 << 20);
}

TEST_F(GalleryTest, AChangedFileGetsANewThumbnail) {
  const auto file = PutPhoto("a.jpg", 50);
  const auto change = [&](int grey, int seconds) {
    PutPhoto("a.jpg", grey);
    std::filesystem::last_write_time(file,
                                     std::filesystem::last_write_time(file) + std::chrono::seconds(seconds));
  };
  ShowGalleryOf({{file, "Beach"}});
  change(100, 4);
  Application().Frame().OnProgramActivate(true);
  Play(Script().WaitUntil([] { return ColorOfThumbnail("Beach") == 0x646464; }));

  change(200, 2);
  Play(Script()
           .ChooseMenu(InGalleryMenu("Hide Gallery"))
           .ChooseMenu(InGalleryMenu("Show Gallery"))
           .WaitUntil([] { return ColorOfThumbnail("Beach") == 0xc8c8c8; }));
}

TEST_F(GalleryTest, TheLibraryForgetsWhatWasLookedAtLongestAgo) {
  Start();
  constexpr int32_t kSide = 60;
  TThumbnailLibrary library(2 * kSide * kSide * sizeof(platform::Pixel));  // two of 60 by 40, not three
  const std::filesystem::path files[] = {PutPhoto("a.jpg"), PutPhoto("b.jpg"), PutPhoto("c.jpg")};
  for (const int index : {0, 1, 0, 2}) {
    library.Ask(this, {&files[index], 1}, kSide);
    Play(Script().WaitUntil([&] { return library.Find(files[index], kSide) != nullptr; }));
  }
  EXPECT_TRUE(library.Find(files[0], kSide));
  EXPECT_FALSE(library.Find(files[1], kSide));
}

TEST_F(GalleryTest, RemovingAPhotoOrAGalleryLeavesTheFiles) {
  const auto first = PutPhoto("a.jpg"), second = PutPhoto("b.jpg"), third = PutPhoto("c.jpg");
  ShowGalleryOf({{first, "One"}, {second, "Two"}, {third, "Three"}});
  Play(Script()
           .ExpectGreyed(InGalleryMenu("Delete Gallery"))
           .ChooseMenu(InGalleryMenu("Remove Photo"))
           .ExpectText("No photo is selected")
           .Click("OK")
           .Click("One")
           .Press(Key::kDelete)
           .ExpectChecked("Two")
           .ChooseMenu(InGalleryMenu("Remove Photo"))
           .ChooseMenu(InGalleryMenu("Photo Details"))
           .ExpectText("120 × 80 pixels")
           .ExpectText("c.jpg")
           .Type("Last")
           .Click("OK")
           .ExpectChecked("Last"));
  EXPECT_THAT(NamesIn("My photos"), ElementsAre("Last"));

  Play(Script()
           .ChooseMenu(InGalleryMenu("New Gallery"))
           .Type("Zoo\n")
           .ExpectText("This gallery is empty")
           .ChooseMenu(InGalleryMenu("Delete Gallery"))
           .ExpectGreyed("Delete")
           .Click("My photos")
           .Click("Delete")
           .Click("Zoo")
           .ExpectGreyed("Delete")
           .Click("Done"));
  EXPECT_THAT(UserGalleries().ListGalleryNames(), ElementsAre("Zoo"));
  for (const auto& file : {first, second, third}) EXPECT_TRUE(FileExistsAsFile(file));
}

TEST_F(GalleryTest, DeleteGoesBackToThePhotoWithTheNextOtherKey) {
  OpenPhoto({"rr", "rr"});
  ShowGalleryOf({{PutPhoto("a.jpg"), "One"}});
  Play(Script().Click("One").Press(platform::KeyFor('a'), kControl).Press(Key::kDelete));
  EXPECT_THAT(NamesIn("My photos"), ElementsAre("One"));
}

TEST_F(GalleryTest, AddsThePhotoInFrontUnderTheNameAndInTheGalleryGiven) {
  OpenPhoto({"r.", ".."});
  const std::string longest(31, 'x');
  Play(Script()
           .ChooseMenu(InGalleryMenu("Add This Photo"))
           .Type((home.Path() / "Beach").string() + "\n")
           .ExpectChecked("Beach")
           .ChooseMenu({"Orientation", "Turn Right"})
           .ChooseMenu(InGalleryMenu("Add This Photo"))
           .ExpectText("Save the changes")
           .Click("Save")
           .Click("New gallery")
           .Click("Make gallery")
           .ExpectText("Please type a name")
           .Click("OK")
           .Type("My photos\n")
           .ExpectText("already")
           .Click("OK")
           .Type(longest + "x\n")
           .ExpectText("too long for a gallery")
           .Click("OK")
           .Type(longest + "\n")
           .Click("Add")
           .ExpectChecked("Beach")
           .WaitUntil(ArePicturesThere)
           .ExpectNoText("No preview"));
  EXPECT_FALSE(Photo().NeedsSaving());
  EXPECT_THAT(NamesIn(longest), ElementsAre("Beach"));
}

TEST_F(GalleryTest, AnOpenedPhotoIsAddedWithoutBeingSavedAgain) {
  const std::filesystem::path file = PutPhoto("a.jpg");
  ShowGalleryOf({{file, "One"}});
  Play(Script().DoubleClick(Named("One")));
  Play(
      Script().ChooseMenu(InGalleryMenu("Add This Photo")).Click("New gallery").Type("Trips\n").Click("Add"));
  const std::vector<ThumbEntry> listed = UserGalleries().ListPhotos("Trips");
  ASSERT_EQ(listed.size(), 1u);
  EXPECT_EQ(listed[0].file, file);
}

TEST_F(GalleryTest, SavingAddsThePhotoAtOnceAndProposesItWhileTheGalleryIsOpen) {
  OpenPhoto({"r.", ".."});
  const std::string box = "Also show it in the gallery";
  Play(Script()
           .ChooseMenu({"File", "Save As"})
           .Type((home.Path() / "Beach").string())
           .ExpectUnchecked(box)
           .Click(box)
           .Click("New Gallery")
           .Type("Trips\n")
           .Click("Its name there")
           .Press(platform::KeyFor('a'), kControl)
           .Type("Our beach\n"));
  EXPECT_THAT(NamesIn("Trips"), ElementsAre("Our beach"));
  EXPECT_FALSE(PhotoGallery().IsPanelShown());

  ShowPhotoGallery();
  Play(Script().ChooseMenu({"File", "Save As"}).ExpectChecked(box).Type("Sea\n").ExpectChecked("Sea"));
  EXPECT_THAT(NamesIn("My photos"), ElementsAre("Sea"));
}

TEST_F(GalleryTest, KeepsAnyNameAndAnyPathInTheUsualOrder) {
  Start();
  const std::vector<ThumbEntry> photos = {{"/a\tb\nc%41/caf\xE9.jpg", "100%\tsure"}, {"/b.jpg", "Å"}};
  const std::vector<std::string> names = {".", "../up", "%2F", "a.gal", "ägypten", "Zoo 9", "Zoo 10"};
  for (const std::string& name : names) UserGalleries().AddPhotos(name, photos);
  UserGalleries().AddPhotos(".", photos);
  EXPECT_THAT(UserGalleries().ListGalleryNames(), testing::ElementsAreArray(names));
  for (const std::string& name : names) EXPECT_EQ(UserGalleries().ListPhotos(name), photos);
}

TEST_F(GalleryTest, FavouritesAreCopiesUnderFreeNames) {
  OpenPhoto({"r.", ".."}).SetTitle("Beach.jpg");
  Play(Script().Do([] {
    for (int count = 0; count < 3; ++count) Application().DispatchMenuCommand(kCmdAddToFavorites);
  }));
  EXPECT_THAT(NamesIn("Favourites"), ElementsAre("Beach", "Beach2", "Beach3"));
  EXPECT_TRUE(FileExistsAsFile(KeptPhotosFolder() / "Beach3.kqd"));
  EXPECT_FALSE(Photo().GetFileHandler().HasFile());

  // Nobody would find them without their gallery.
  Script script;
  script.Click("Beach3").Press(Key::kDelete).ExpectText("No other gallery shows it").Click("Cancel");
  Play(script.Click("Beach2").Press(Key::kDelete).Click("Take Out"));
  EXPECT_THAT(NamesIn("Favourites"), ElementsAre("Beach", "Beach3"));
}

TEST_F(GalleryTest, EveryShippedPictureHasAThumbnailAndADecorationCanBePlaced) {
  Start();
  Play(Script()
           .ChooseMenu(InGalleryMenu("Sample Photos"))
           .DoubleClick(Named("Ginger cat"))
           .ChooseMenu(InGalleryMenu("Decorations"))
           .Drag(Named("Butterfly"), InPhoto({300, 300}))
           .DoubleClick(Named("Crown")));
  ASSERT_EQ(Photo().ImageData()->CountLayers(), 3);
  for (const auto& folder : {SamplesFolder(), DecorationsFolder()}) {
    for (const auto& file : ListFolder(folder))
      EXPECT_FALSE(MakeFileThumbnailPicture(file, 32).picture.IsEmpty()) << file;
  }
}

TEST_F(GalleryTest, ThePickerTellsTheDesignAndShowsItsPreview) {
  Start();
  std::vector<std::string> chosen;
  ShowDesignPicker({{"/a.qn", "Meadow", PutPhoto("a.jpg", 50)}, {"/b.qn", "Tiles"}},
                   [&](const ThumbEntry& design) { chosen.push_back(design.file); });
  Play(Script()
           .WaitUntil([] { return ColorOfThumbnail("Meadow") == 0x323232; })
           .Click("Use this design")
           .DoubleClick(Named("Meadow"))
           .Click("Tiles")
           .Click("Use this design")
           .Drag(Named("Meadow"), BesideThePhotos()));
  EXPECT_THAT(chosen, ElementsAre("/a.qn", "/a.qn", "/b.qn", "/a.qn"));
  EXPECT_FALSE(ActiveImageView());

  // Whoever has opened it with the keyboard goes on with it.
  ShowDesignPicker({{"/c.qn", "Sea"}, {"/d.qn", "Sky"}},
                   [&](const ThumbEntry& design) { chosen.push_back(design.file); });
  Play(Script().Press(Key::kRight).Press(Key::kRight).Press(Key::kReturn));
  EXPECT_EQ(chosen.back(), "/d.qn");
}

}  // namespace
