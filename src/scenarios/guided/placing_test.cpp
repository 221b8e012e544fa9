// A photo from a file goes into the places of a page.

#include "app/testing/editor_fixture.h"
#include "commands/layers/placeholder.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "foundation/settings/settings.h"
#include "print/job/print_document.h"
#include "print/job/print_hooks.h"
#include "product/controller/photo_operations.h"
#include "product/hold/hold_folder.h"
#include "product/placing/place_photo.h"
#include "projects/templates/open_project.h"
#include "testing/printers.h"

namespace {

class PlacingPhotos : public EditorFixture {
protected:
  std::filesystem::path FileOf(const Sketch& sketch, int scale) {
    const std::filesystem::path file = WriteHeldCopy(OpenPhoto(sketch, scale), "photo");
    CloseWithoutSaving(Photo());
    Settle();
    return file;
  }

  // At 72 pixels to the inch.
  static TLayer& AddPlace(const LongRect& rect, int16_t degrees = 0) {
    TLayer& layer = AddSolidLayer(Photo(), 0, {});
    layer.placement.rect = {IntToFixed(rect.top), IntToFixed(rect.left), IntToFixed(rect.bottom),
                            IntToFixed(rect.right)};
    layer.placement.rotation = degrees;
    return layer;
  }

  void OpenPage() { OpenPhoto({"..", ".."}, 100).SetResolution(IntToFixed(72)); }
  static LongRect BoundsOfLayer(int index) { return Photo().ImageData()->GetLayerRef(index)->GetBounds(); }
};

TEST_F(PlacingPhotos, FillFreePlacesFirstThenAskAndWithoutAPlaceTakeTheMiddle) {
  const auto file = FileOf({"rrr", "rrr"}, 100);
  WriteAppSettingString("UpsampleTemplates", "0");
  OpenPage();
  AddPlace({0, 0, 60, 60});
  AddPlace({100, 100, 160, 160});
  int placed = 0;
  const Connection counting = PhotoPlaced().Connect([&](TImageView&) { ++placed; });
  const auto place = [&] { PostAction(nullptr, [&] { PlacePhotoInProject(file); }); };

  ExpectUndoAndRedo("Add Photo", Script().Do(place));
  EXPECT_EQ(BoundsOfLayer(1), (LongRect{10, 0, 50, 60}));
  Play(Script().Do(place));
  EXPECT_EQ(BoundsOfLayer(2), (LongRect{110, 100, 150, 160}));
  ExpectNoChange(Script().Do(place).Click("Cancel"));
  EXPECT_EQ(placed, 2);

  OpenPage();
  Play(Script().Do(place));
  EXPECT_EQ(BoundsOfLayer(1), (LongRect{66, 50, 133, 150}));
}

TEST_F(PlacingPhotos, CoverATiltedWindow) {
  const auto file = FileOf({"rrr", "rrr"}, 100);
  WriteAppSettingString("UpsampleTemplates", "0");
  OpenPage();
  AddPlace({70, 70, 130, 130}, 45).mask = NewConstantPixelBuffer(Photo().GetBounds(), 8, 255);
  PlacePhotoInProject(file);
  // The four corners of a square of 60 that stands on one of them.
  const Sketch pixels = SketchOf(Photo(), 1);
  EXPECT_EQ((std::string{pixels[62][100], pixels[138][100], pixels[100][62], pixels[100][138]}), "rrrr");
}

TEST_F(PlacingPhotos, MakeACoarsePageFinerAsFarAsThePhotoHasDetail) {
  const auto file = FileOf({"rrr", "rrr"}, 100);
  OpenPage();
  const std::pair<LongPoint, double> cases[] = {
      {{30, 30}, 200}, {{90, 90}, 150}, {{110, 110}, 120}, {{190, 190}, 72}};
  for (const auto& [place, resolution] : cases)
    EXPECT_EQ(ChooseUpsampleResolution(Photo(), {200, 300}, place), resolution) << place.v;

  AddPlace({0, 0, 36, 36});
  ExpectUndoAndRedo("Add Photo", Script().Do([&] { PlacePhotoInProject(file); }));
  EXPECT_EQ(Photo().Resolution(), IntToFixed(200));
  EXPECT_EQ(BoundsOfLayer(1).Width(), 100);
}

TEST_F(PlacingPhotos, FillTheWindowOfACardAlsoInTheCopyForPrinting) {
  const auto file = FileOf({"rrr", "rrr"}, 500);
  Play(Script().Do([] {
    OpenTemplateProject({{CardFolder(CardPurpose::kInvitation, CardKind::kSideFoldedTwice) / "Wedding.qn"}});
  }));
  const int index = FindPlaceholderLayer(Photo()).value();
  ExpectUndoAndRedo("Add Photo", Script().Do([&] { PlacePhotoInProject(file); }));

  const TLayer& layer = *Photo().ImageData()->GetLayerRef(index);
  const LongRect place = GetPlacementRect(layer, Photo());
  const LongPoint middle = place.TopLeft() + LongPoint{place.Height() / 2, place.Width() / 2};
  const auto printed = CopyForPrinting(Photo());
  EXPECT_EQ(printed->GetMergedChannels()[0]->GetPixel(middle), 255);
  EXPECT_EQ(printed->GetMergedChannels()[1]->GetPixel(middle), 0);
  EXPECT_FALSE(GetPrintHooks().hasArtwork(layer));
}

}  // namespace
