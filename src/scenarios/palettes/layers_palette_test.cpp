// The Layers palette and its dialogs, as the user goes about them.

#include "app/testing/editor_fixture.h"
#include "commands/convert/mode_change.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "framework/features/features.h"
#include "framework/palettes/float_palette.h"
#include "framework/palettes/palette_manager.h"
#include "layers/palettes/photo_list_view.h"
#include "testing/printers.h"

namespace {

class LayersPaletteTest : public EditorFixture {
protected:
  // Starts with no photo open, so the palette is already there when the first window is placed.
  void SetUp() override {
    Start();
    Play(Script().ChooseMenu({"View", "Palettes", "Show Layers"}));
  }

  static platform::Spot Row(const std::string& name) { return platform::Named(name, "Layers"); }
  // Far enough to pass the middle of the row.
  static platform::Spot Beside(const std::string& name, int32_t down) {
    // The function keeps its own copies of the name and the distance, as it runs after this call
    // has returned. It looks the row up then, since rows move as layers do.
    return platform::Spot([=] { return Row(name).OnScreen() + LongPoint{down, 0}; });
  }
  static TImageData& Image() { return *Photo().ImageData(); }
  static TPalettePanel& Panel() { return *Palettes().FindPanelById("layr"_code); }

  // From the bottom up; a hidden one in brackets.
  static std::string Stack() {
    // With the three layers below and Black hidden this gives "Background (Black) White".
    std::string names;
    for (int index = 0; index < Image().CountLayers(); ++index) {
      const std::string name = Image().GetLayerName(index);
      names += (index > 0 ? " " : "") + (Image().IsLayerVisible(index) ? name : "(" + name + ")");
    }
    return names;
  }

  // A red photo under a black layer under a white one.
  void OpenThreeLayers() {
    OpenPhoto({"rr", "rr"});
    AddSolidLayer(Photo(), 0, Photo().GetBounds()).info.name = "Black";
    // The layer added last is left as the target, and some tests count on White being it.
    AddSolidLayer(Photo(), 255, Photo().GetBounds()).info.name = "White";
    // Layers added directly, not by a command, reach the palette and the window only through this
    // call.
    Photo().RefreshLayerDisplays();
  }
};

TEST_F(LayersPaletteTest, OpensBesideThePhotoAndIsThereUntilItIsClosed) {
  OpenPhoto({"rg"}, 1000);
  End();
  Start();
  EXPECT_TRUE(Panel().IsPanelShown());
  // At 1000 to a cell the photo is far wider than the screen, so its window has to be held back to
  // leave the palette free.
  OpenPhoto({"rg"}, 1000);
  EXPECT_LE(Photo().Windows().front()->GetFrame().right, Panel().Palette()->Outline().left);
  Play(Script().Click("Close Layers"));
  End();
  Start();
  EXPECT_FALSE(Panel().IsPanelShown());
}

TEST_F(LayersPaletteTest, ALayerIsAddedNamedMovedMaskedAndMerged) {
  OpenThreeLayers();
  ExpectUndoAndRedo("New Layer", Script().Click("Add a layer").Type("Sky").Click("Add"));
  EXPECT_EQ(Stack(), "Background Black White Sky");
  // Rows run from the top layer down, so the lower half of White's row means just under White:
  // index 2.
  Play(Script().Drag(Row("Sky"), Beside("White", 12)));
  EXPECT_EQ(Stack(), "Background Black Sky White");
  // Nothing goes under the background, and the next line shows that the background cannot be
  // lifted either.
  ExpectNoChange(Script().Drag(Row("Sky"), Beside("Background", 12)));
  ExpectNoChange(Script().Drag(Row("Background"), Beside("White", -12)));

  // Adding a mask makes the mask the thing edited; a click on the layer's picture goes back to the
  // layer itself.
  Play(Script().ChooseMenu({"Layers", "Add Mask"}).ExpectChecked("Mask of Sky").Click("Picture of Sky"));
  EXPECT_TRUE(ActiveImageView()->TargetsComposite());
  // White is deleted though Sky is the target: the row that is dragged counts, not the chosen one.
  Play(Script().Drag(Row("White"), Row("Delete the layer")).Click(Row("Black")));
  EXPECT_EQ(Stack(), "Background Black Sky");
  EXPECT_EQ(Image().GetTargetLayer(), 1);
  ExpectUndoAndRedo("Merge Visible", Script().ChooseMenu({"Layers", "Merge Visible"}));
  ExpectPhoto({"kk", "kk"});
}

TEST_F(LayersPaletteTest, TheKeysPickALayerHideItAndOpenItsOptions) {
  OpenThreeLayers();
  // Control+J hands the keys to the list; after it the arrows choose a layer and Space works its
  // eye.
  Play(Script()
           .Click(Row("White"))
           .Press(platform::KeyFor('j'), kControl)
           .Press(Key::kDown)
           .ExpectChecked("Black")
           .Press(Key::kSpace));
  EXPECT_EQ(Image().GetTargetLayer(), 1);
  EXPECT_EQ(Stack(), "Background (Black) White");
  // Return opens the options and, after the typing, closes them. The first Down goes from index 1
  // to 0, and the second has nowhere further to go.
  Play(Script().Press(Key::kReturn).Type("Night").Press(Key::kReturn).Press(Key::kDown).Press(Key::kDown));
  EXPECT_EQ(Stack(), "Background (Night) White");
  EXPECT_EQ(Image().GetTargetLayer(), 0);
}

TEST_F(LayersPaletteTest, TheButtonsAboveAPhotoMoveTheLayer) {
  OpenPhoto({"rrrr"}, 100);
  Play(Script()
           .ChooseMenu({"Layers", "New Layer"})
           .Click("Add")
           .ChooseMenu({"Layers", "New Layer"})
           .Click("Add"));
  // The newest of three layers is on top and cannot go higher. One step back puts it at index 1,
  // and the button wakes up.
  Play(Script().ExpectGreyed("Bring to Front").Click("Send Backward").ExpectEnabled("Bring to Front"));
  EXPECT_EQ(Photo().ImageData()->GetTargetLayer(), 1);
}

TEST_F(LayersPaletteTest, LayersAreMergedWhileAMaskIsEdited) {
  OpenThreeLayers();
  Play(Script().Click(Row("Black")).ChooseMenu({"Layers", "Add Mask"}));
  ExpectUndoAndRedo("Merge Visible", Script().ChooseMenu({"Layers", "Merge Visible"}));
  // The mask that was being edited is gone after the merge, so the view must not go on pointing at
  // it.
  EXPECT_TRUE(ActiveImageView()->TargetsComposite());
  ExpectPhoto({"..", ".."});
}

TEST_F(LayersPaletteTest, AnActivityChangesLayersWhileTheUserCannot) {
  OpenThreeLayers();
  // Stands in for a running activity by always answering yes.
  GetFeatures().Shared<PhotoListHooks>().isActivityCurrent = [] { return true; };
  // With White fully transparent the black layer shows. Changes made by code must still reach the
  // photo while the user's are turned away.
  Image().GetLayerRef(2)->info.opacity = 0;
  Photo().RefreshLayerDisplays();
  Play(Script().Click(Row("Show Black")).ExpectText("Finish the activity").Click("OK"));
  Play(Script().ExpectGreyed({"Layers", "New Layer"}).ExpectGreyed({"Layers", "Merge All"}));
  EXPECT_EQ(Stack(), "Background Black White");
  ExpectPhoto({"kk", "kk"});
}

TEST_F(LayersPaletteTest, TheTargetIsBroughtIntoSightAndTheListScrolls) {
  OpenPhoto({"r"});
  // Adds 98 layers, which makes 99 with the background; at that number no more can be added, hence
  // the greyed button below.
  for (int number = 1; number < 99; ++number) AddSolidLayer(Photo(), 0, Photo().GetBounds());
  // The target is at the very bottom of the list, so its row is found only if the list has
  // scrolled to it.
  Image().SetTargetLayer(0);
  Photo().RefreshLayerDisplays();
  Play(Script()
           .ExpectChecked("Background")
           .ExpectGreyed("Add a layer")
           .Wheel(Row("Background"), 40)
           .Click(Row("Layer 98")));
  EXPECT_EQ(Image().GetTargetLayer(), 98);
}

TEST_F(LayersPaletteTest, EyesAreClickedSweptAndSingledOut) {
  OpenThreeLayers();
  // A drag from eye to eye gives each one it passes the state that the first one took, here
  // hidden.
  Play(Script().Drag(Row("Show White"), Row("Show Black")));
  EXPECT_EQ(Stack(), "Background (Black) (White)");
  EXPECT_TRUE(Photo().NeedsSaving());
  ExpectPhoto({"rr", "rr"});
  // Alt leaves this layer alone in sight, even though it was hidden before; Control then shows
  // them all.
  Play(Script().Click(Row("Show Black"), kAlt));
  EXPECT_EQ(Stack(), "(Background) Black (White)");
  Play(Script().Click(Row("Show Black"), kControl));
  EXPECT_EQ(Stack(), "Background Black White");
}

TEST_F(LayersPaletteTest, UndoOfAChoiceKeepsTheEyesThatWereClickedSince) {
  OpenThreeLayers();
  // The first click hides Black. Choosing a hidden layer then shows it and hides the others.
  Play(Script().Click("Show Black").Click("Picture of Black"));
  EXPECT_EQ(Stack(), "(Background) Black (White)");
  Play(Script().Click("Show White").ChooseMenu({"Edit", "Undo Choose Layer"}));
  // Undo brings back the eyes of Background and Black as they were before the choice. White stays
  // shown, because its eye was clicked after it.
  EXPECT_EQ(Stack(), "Background (Black) White");
}

TEST_F(LayersPaletteTest, OptionsArePreviewedAndCancelTakesThemBack) {
  OpenThreeLayers();
  // Refers to the layer in the document itself, so the waits below see what the preview does to
  // it.
  const LayerInfo& info = Image().GetLayerRef(2)->info;
  Script script;
  // The script lives outside the function because the function returns a reference to it.
  const auto change = [&]() -> Script& {
    return script.ChooseMenu({"Layers", "Layer Options"})
        .Type("Mist")
        .DoubleClick(platform::Named("Opacity in percent"))
        .Type("50")
        .Click("Blending")
        .Click("Screen")
        .DoubleClick(platform::Named("What lies below from"))
        .Type("40")
        .WaitUntil([&] { return info.opacity == 128 && info.blendMode == BlendMode::kScreen; });
  };
  // Switching the preview off must show the layer as it was; switching it on again makes sure
  // Cancel has something to take back.
  ExpectNoChange(
      change().Click("Preview").WaitUntil([&] { return info.IsNormal(); }).Click("Preview").Click("Cancel"));
  ExpectUndoAndRedo("Layer Options", change().Click("OK"));
  EXPECT_EQ(info.name, "Mist");
  // Typing one number moves both lower limits to 40, so the range begins with a hard edge.
  EXPECT_EQ(info.ranges.brightness.destination, (BlendRange{40, 40, 255, 255}));
}

TEST_F(LayersPaletteTest, ADoubleClickMakesALayerOfAFlatPhoto) {
  OpenPhoto({"rg"});
  Play(Script()
           .ExpectGreyed("Delete the layer")
           .DoubleClick(Row("Background"))
           .Type("Photo")
           .Click("Make Layer"));
  EXPECT_EQ(Stack(), "Photo");
  // The background had no transparency; as a layer of its own it gets some.
  EXPECT_TRUE(Image().TargetHasTransparency());
}

TEST_F(LayersPaletteTest, WhatFloatsHasARowIsBlendedAndBecomesALayer) {
  OpenThreeLayers();
  ChannelSet pixels = Image().GetLayerChannels(0).Clone();
  // Keeps just the three colours of the background's channels, so the floating part is plain red.
  pixels.KeepMasked(ChannelMaskBit(kRGBComposite));
  FloatingImageRef floating = MakeCounted<TFloatingImage>(pixels);
  Photo().Selection().SwapFloating(floating);
  Play(Script().ExpectChecked("Floating part").ExpectUnchecked("White"));
  ExpectNoChange(Script().Drag(Row("Black"), Beside("White", -12)));  // between the two

  Script script;
  const auto blend = [&]() -> Script& {
    return script.ChooseMenu({"Selections", "Blend Floating Part"}).Click("Blending").Click("Lighten");
  };
  ExpectNoChange(blend().Click("Cancel"));
  ExpectUndoAndRedo("Blend Floating Part", blend().Click("Blend"));
  // Lighten takes the higher value in each channel: red over white gives 255 in all three, so the
  // photo is white.
  ExpectPhoto({"..", ".."});
  ExpectUndoAndRedo("Delete", Script().ChooseMenu({"Layers", "Delete Floating Part"}));
  // The check before ends with the deletion done, so this Undo brings the floating part back for
  // the next step.
  Play(Script().Press(platform::KeyFor('Z'), kControl).ExpectEnabled("Floating part"));
  Play(Script().Drag(Row("Floating part"), Row("Add a layer")).Type("Red").Click("Make Layer"));
  EXPECT_EQ(Stack(), "Background Black White Red");
}

TEST_F(LayersPaletteTest, WhatFloatsOverABitmapOrAColourTableIsBlendedWithoutTones) {
  for (const ImageMode mode : {ImageMode::kBitmap, ImageMode::kIndexed}) {
    ConvertDocumentMode(OpenPhoto({".k"}, 10), {mode});
    const ChannelSet below = Photo().GetFlattenedChannels().Clone();
    // White has a different pixel value in each mode, so it is read from the white left cell.
    const uint8_t white = below[0]->GetPixel({5, 5});
    ChannelSet pixels;
    pixels[0] = NewConstantPixelBuffer(Photo().GetBounds(), Photo().Depth(), white);
    FloatingImageRef floating = MakeCounted<TFloatingImage>(pixels);
    Photo().Selection().SwapFloating(floating);
    Play(Script()
             .ChooseMenu({"Selections", "Blend Floating Part"})
             .ExpectNoText("tones")
             .Click("Blending")
             .Click("Dissolve")
             .DoubleClick(platform::Named("Opacity in percent"))
             .Type("50")
             .Click("Blend"));
    EXPECT_EQ(Photo().Selection().GetFloatingImage()->blend.mode, BlendMode::kDissolve);
    const PixelBufferRef blended = Photo().GetFlattenedChannels()[0];
    // The right cell was black, so each white pixel there comes from the floating part. Half of
    // its 100 pixels are expected, and the wide limits leave room for the scatter of Dissolve.
    int whites = 0;
    for (int32_t v = 0; v < 10; ++v)
      for (int32_t h = 10; h < 20; ++h) whites += blended->GetPixel({v, h}) == white;
    EXPECT_GT(whites, 20);
    EXPECT_LT(whites, 80);
  }
}

}  // namespace
