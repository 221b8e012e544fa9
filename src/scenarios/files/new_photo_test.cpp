// File > New and Window > New View.

#include "app/testing/editor_fixture.h"
#include "document/new_image/new_image.h"
#include "framework/features/features.h"
#include "framework/windows/window_list.h"
#include "shell/preferences_record.h"
#include "testing/printers.h"

namespace {

// Creates photos through the New dialog and checks their size, resolution and title, and what the
// dialog remembers for the next time. StartWith fixes the ruler unit, on which the meaning of a
// typed length depends. Sizes read width by height in the dialog, but height before width in a
// LongPoint.
class NewPhotoTest : public EditorFixture {
protected:
  void StartWith(RulerUnit unit) {
    Start({});
    PreferencesRecord preferences = GetPreferences();
    preferences.rulerUnit = unit;
    ApplyPreferences(preferences);
    GetDocumentPreferences().newImage.resolutionUnit = 1;
  }

  const std::vector<std::string> newItem = {"File", "New"};
};

TEST_F(NewPhotoTest, ALengthOnPaperFollowsTheResolutionAndIsRemembered) {
  StartWith(RulerUnit::kInches);
  Script script;
  // The tab leads from the name to the width. Two inches at 72 pixels per inch make 144 pixels.
  script.ChooseMenu(newItem).ExpectText("480 × 308 pixels").Type("Card\t2").ExpectText("144 × 308 pixels");
  // Lengths on paper stay, so twice the resolution doubles both sides, 144 × 308 to 288 × 616.
  script.Press(platform::KeyFor('r'), kAlt).Type("144").ExpectText("288 × 616 pixels");
  Play(script.Click("Create"));
  EXPECT_EQ(Photo().GetTitle(), "Card");
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{616, 288}));
  EXPECT_EQ(Photo().Resolution(), IntToFixed(144));
  EXPECT_TRUE(Photo().ImageData()->AllVisibleLayersTransparent());
  EXPECT_FALSE(Photo().NeedsSaving());

  // The size is remembered from the photo created before, but the name is not.
  Play(Script().ChooseMenu(newItem).Click("Cancel").ChooseMenu(newItem).Click("Create"));
  EXPECT_EQ(Photo().GetTitle(), "Untitled-1");
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{616, 288}));

  Play(Script().ChooseMenu({"Window", "New View of This Photo"}));
  EXPECT_EQ(Photo().Views().size(), 2u);
}

TEST_F(NewPhotoTest, TheClipboardsSizeIsProposedButNotRemembered) {
  StartWith(RulerUnit::kCentimeters);
  GetFeatures().Shared<NewImageHooks>().clipboardImageSize = [] {
    return ClipboardImageSize{{1001, 777}, IntToFixed(600)};
  };
  Play(Script().ChooseMenu(newItem).Click("Create"));
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{1001, 777}));
  // The proposal was accepted, yet the stored width is still the default.
  EXPECT_EQ(GetDocumentPreferences().newImage.width, NewImageSettings().width);
}

TEST_F(NewPhotoTest, TheWindowMenuGivesTheSizeOfAnotherPhoto) {
  StartWith(RulerUnit::kCentimeters);
  TImageDocument& model = OpenPhoto({"rrr", "ggg"}, 50);
  model.SetTitle("Model");
  model.SetResolution(IntToFixed(300));
  // A second photo comes to the front, so the model's size can only come from the Window menu.
  OpenPhoto({"b"});
  Play(Script()
           .ChooseMenu(newItem)
           .ChooseMenu({"Window", "1 Model"})
           .ExpectText("150 × 100 pixels")
           .Click("Create"));
  EXPECT_EQ(Photo().GetBounds(), model.GetBounds());
  EXPECT_EQ(Photo().Resolution(), IntToFixed(300));
}

TEST_F(NewPhotoTest, TheResolutionGivesWayToALongSide) {
  StartWith(RulerUnit::kInches);
  GetDocumentPreferences().newImage.resolution = IntToFixed(600);
  // At 600 per inch, 100 inches would take 60000 pixels. The side stops at 30000, and the
  // resolution drops to 300 so that the length on paper holds.
  Play(Script().ChooseMenu(newItem).Type("\t100").Click("Create"));
  EXPECT_EQ(Photo().GetBounds().Width(), 30000);
  EXPECT_EQ(Photo().Resolution(), IntToFixed(300));
}

TEST_F(NewPhotoTest, OneThatIsTooLargeIsRefused) {
  StartWith(RulerUnit::kPixels);
  Script script;
  // A side of 30000 is allowed by itself, as the test above shows. The two together make 900
  // million pixels, which is too much.
  script.ChooseMenu(newItem).Type("\t30000").Press(platform::KeyFor('h'), kAlt).Type("30000\n");
  // The alert leaves the dialog open for another try, so Cancel is needed to end it.
  Play(script.ExpectText("less than 2 GB").Click("OK").Click("Cancel"));
  EXPECT_TRUE(DocumentWindows().empty());
}

}  // namespace
