// What costs the Undo of the last change, and what leaves it.

#include "app/testing/editor_fixture.h"
#include "commands/fill/fill_commands.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_window.h"
#include "testing/printers.h"

namespace {

// Flips a photo, does something that should not change it, and checks by comparing whole copies of
// the document that the flip can still be undone and redone. Each deed plays its own script twice,
// once between the flip and its Undo and once between the Undo and the Redo, so that both
// directions are tried. The other test checks that a snapshot, which cannot be used as a fill
// after the flip, can be used again once the flip is undone.
class UndoTest : public EditorFixture {
protected:
  using Deed = std::function<void()>;

  static void CloseWindow() {
    const platform::Window& window = ActiveImageView()->ImageWindow().PlatformWindow();
    Play(Script().Close(window));
  }
  static platform::Spot Row(const std::string& name) { return platform::Named(name, "Layers"); }

  const std::vector<std::string> flip = {"Orientation", "Flip Left to Right"};
};

TEST_F(UndoTest, StaysAfterAllThatLeavesThePhotoAsItIs) {
  const std::pair<const char*, Deed> deeds[] = {
      {"cancelled reshaping",
       [] {
         // While the reshaping runs, Undo and Redo go by its name. After Escape the menu must name
         // the flip again, or the next choice in the loop finds no such item.
         Play(Script()
                  .ChooseMenu({"Orientation", "Turn by Hand"})
                  .Drag(InPhoto({-8, -8}), InPhoto({-8, 45}))
                  .ChooseMenu({"Edit", "Undo Reshape"})
                  .ChooseMenu({"Edit", "Redo Reshape"})
                  .Press(Key::kEscape));
       }},
      {"automatic correction of a good photo", [] { Play(Script().Press(platform::KeyFor('e'), kControl)); }},
      {"letting go of nothing",
       [] {
         Play(Script().ChooseMenu({"Selections", "Select With", "Rectangle"}).Click(InPhoto({5, 5})));
       }},
      {"another photo",
       [] {
         // The window is looked up before the new photo exists, so that selecting it leads back to
         // the first one.
         TWindow& window = *Photo().Windows().front();
         Play(Script().ChooseMenu({"File", "New"}).Click("Create").Do([&] { window.Select(); }));
       }},
      {"another photo that is closed",
       [] {
         Play(Script().ChooseMenu({"File", "New"}).Click("Create").ChooseMenu({"File", "Close"}));
       }},
      {"a second view",
       [] {
         Play(Script().ChooseMenu({"Window", "New View of This Photo"}));
         CloseWindow();
       }},
      {"another layer", [] { Play(Script().Click(Row("Black")).Click(Row("Background"))); }},
      {"the mask of another layer", [] { Play(Script().Click("Picture of Black")); }},
  };
  Start();
  Play(Script().ChooseMenu({"View", "Palettes", "Show Layers"}));
  for (const auto& [name, deed] : deeds) {
    SCOPED_TRACE(name);
    OpenPhoto({"k.rg", "byc+"}, 20);
    // The layer is put straight into the document without a command, so the displays have to be
    // refreshed before a deed can click its row.
    AddSolidLayer(Photo(), 0, {0, 0, 20, 20}).info.name = "Black";
    Photo().ImageData()->SetTargetLayer(0);
    Photo().RefreshLayerDisplays();
    const auto before = CopyOfDocument(Photo());
    Play(Script().ChooseMenu(flip));
    deed();
    const auto after = CopyOfDocument(Photo());
    Play(Script().ChooseMenu({"Edit", "Undo Flip Left to Right"}));
    EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
    deed();
    Play(Script().ChooseMenu({"Edit", "Redo Flip Left to Right"}));
    EXPECT_TRUE(AreDocumentsEqual(Photo(), *after));
  }
}

TEST_F(UndoTest, BringsTheSnapshotBack) {
  OpenPhoto({"rg", "by"});
  Play(Script().ChooseMenu({"Effects", "Take Snapshot"}).ChooseMenu(flip));
  EXPECT_FALSE(IsFillKindAvailable(*ActiveImageView(), FillKind::kSnapshot));
  Play(Script().ChooseMenu({"Edit", "Undo Flip Left to Right"}));
  EXPECT_TRUE(IsFillKindAvailable(*ActiveImageView(), FillKind::kSnapshot));
}

}  // namespace
