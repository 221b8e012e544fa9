// The Layers menu and the duplicates, as the user goes about them.

#include "app/testing/editor_fixture.h"
#include "framework/application/application_base.h"

namespace {

using LayerMenuTest = EditorFixture;

TEST_F(LayerMenuTest, ADuplicateIsMaskedArrangedAndMerged) {
  OpenPhoto({"rg", "by"}, 20);
  // The photo has a single layer, which can be neither merged nor deleted.
  Play(Script().ExpectGreyed({"Layers", "Merge All"}).ExpectGreyed({"Layers", "Delete Layer"}));
  ExpectUndoAndRedo("Duplicate", Script().ChooseMenu({"Edit", "Duplicate"}));
  // The copy lies further down and to the right, so its red top left cell covers the yellow one at
  // the bottom right.
  ExpectPhoto({"rg", "br"});

  ExpectUndoAndRedo("Add Mask", Script().ChooseMenu({"Layers", "Add Mask"}));
  ExpectNoChange(Script().ChooseMenu({"Layers", "Remove Mask"}).Click("Cancel"));
  ExpectUndoAndRedo("Remove Mask", Script().ChooseMenu({"Layers", "Remove Mask"}).Click("Erase"));

  ExpectUndoAndRedo("Arrange Layers", Script().ChooseMenu({"Layers", "Send to Back"}));
  // Under the opaque background the copy is out of sight, and the photo looks as it did at first.
  ExpectPhoto({"rg", "by"});
  Play(Script().ExpectGreyed({"Layers", "Send Backward"}).ChooseMenu({"Layers", "Bring Forward"}));
  ExpectUndoAndRedo("Merge All", Script().ChooseMenu({"Layers", "Merge All"}));
  EXPECT_TRUE(Photo().IsFlat());
  ExpectPhoto({"rg", "br"});
}

TEST_F(LayerMenuTest, ANewBackgroundHasNoSettingsOfItsOwn) {
  OpenPhoto({"rg", "by"}, 20);
  Play(Script().ChooseMenu({"Edit", "Duplicate"}).ChooseMenu({"Layers", "Send to Back"}));
  Play(Script()
           .ChooseMenu({"Layers", "New Layer"})
           .Type("Sky")
           .Click("Blending:")
           .Click("As the background")
           .ExpectChecked("Fill with a colour that changes nothing")
           .Click("Blending:")
           .Click("Normal")
           .Click("Add"));
  // With the blending set back to Normal the layer is an ordinary one again: it goes in at index
  // 1, above the layer sent to the back, and not at the bottom.
  EXPECT_EQ(Photo().ImageData()->GetLayerName(1), "Sky");
}

TEST_F(LayerMenuTest, LayersAndPhotosAreDuplicatedUnderNewNames) {
  const TImageDocument& first = OpenPhoto({"rg", "by"});
  ExpectUndoAndRedo("Duplicate Layer", Script().ChooseMenu({"Layers", "Duplicate Layer"}).Click("Duplicate"));
  EXPECT_EQ(first.ImageData()->GetLayerName(1), "Background copy");

  Play(Script()
           .ChooseMenu({"Edit", "Duplicate Photo"})
           .Click("Merge the layers in the copy")
           .Click("Duplicate"));
  // The copy becomes the active photo, so Photo() no longer means the first one.
  EXPECT_EQ(Photo().GetTitle(), "Photo 2");
  EXPECT_TRUE(Photo().IsFlat());
  ExpectPhoto({"rg", "by"});

  // The list has the open photos, each once, and then a new one.
  Play(Script()
           .ChooseMenu({"Window", "New View of This Photo"})
           .ChooseMenu({"Layers", "Duplicate Layer"})
           .Press(Key::kTab)
           .Press(Key::kDown)
           .Click("Duplicate"));
  // From Photo 2, one step down reaches the new photo. Had the second view been listed too, the
  // step would have ended on it and there would still be two documents.
  EXPECT_EQ(Application().Documents().All().size(), 3u);
  ExpectPhoto({"rg", "by"});
  Play(Script()
           .ChooseMenu({"Layers", "Duplicate Layer"})
           .Press(Key::kTab)
           .Press(Key::kHome)
           .Click("Duplicate"));
  // Home picks the first photo, which comes to the front with a third layer, after Background and
  // its copy.
  EXPECT_EQ(&Photo(), &first);
  EXPECT_EQ(first.ImageData()->CountLayers(), 3);
}

}  // namespace
