// A photo with layers on its way to a file, and to other people.

#include "app/testing/editor_fixture.h"
#include "document/testing/layered_documents.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/file_replacement.h"

namespace {

// Takes a JPEG that was given a layer through Save, Save a Copy and the exports, and reads the
// results back from disk. The photo is 60 by 40, with a white layer of 32 by 16 in its upper left
// corner, made in the constructor and marked as a change. Since JPEG holds no layers, saving leads
// to another format, and the tests check both the new file and what remains of the open photo. Two
// more tests open files that are of the wrong type or in pieces.
class LayeredFilesTest : public EditorFixture {
protected:
  // "beach.jpg" is open, and has been given a layer.
  LayeredFilesTest() {
    ReplaceFileContents(home.Path() / "beach.jpg", jpeg::Encode(jpeg::MakePhoto(60, 40)));
    Start({"beach.jpg"});
    Settle();
    AddSolidLayer(Photo(), 255, {0, 0, 16, 32}).info.name = "Snow";
    Photo().InvalidateAll();
    Photo().Safety().Change();
  }

  // Reads the file anew at each call, so a test sees what is on disk and not the open photo.
  std::unique_ptr<TImageDocument> Saved(const char* name) const { return ::OpenPhoto(home.Path() / name); }
};

TEST_F(LayeredFilesTest, SaveKeepsTheLayersInOurOwnFormat) {
  Play(Script()
           .Press(platform::KeyFor('s'), kControl)
           .ExpectText("with its layers")
           .Click("Save")
           .ExpectText("beach.kqd – "));
  EXPECT_FALSE(Photo().NeedsSaving());
  // The original JPEG must not be overwritten by a save that went to the other format.
  EXPECT_TRUE(Saved("beach.jpg")->IsFlat());

  Play(Script()
           .ChooseMenu({"File", "Close"})
           .ChooseMenu({"File", "Open As"})
           .Type("beach.kqd")
           .ExpectText("60 × 40 pixels")
           .Click("Open"));
  EXPECT_EQ(Photo().ImageData()->GetLayerName(1), "Snow");

  Play(Script().ChooseMenu({"File", "Save a Copy"}).Click("Merge all layers into one").Click("Save"));
  EXPECT_TRUE(Saved("beach copy.kqd")->IsFlat());
  // Merging concerns the copy alone.
  EXPECT_FALSE(Photo().IsFlat());
}

TEST_F(LayeredFilesTest, APartThatFloatsIsSavedWithWhatLiesBeyondTheEdge) {
  const std::filesystem::path file = home.Path() / "beach.kqd";
  Photo().Selection().SetSelection(NewConstantPixelBuffer({0, 0, 16, 32}, 8, 255));
  Play(Script()
           .ChooseMenu({"Tools", "Move"})
           .Drag(InPhoto({10, 20}), InPhoto({2, 2}))
           .Press(platform::KeyFor('s'), kControl)
           .Type(file.string() + "\n"));
  ASSERT_TRUE(Photo().Selection().HasFloatingImage()) << "it can still be moved";
  // The drag goes 8 rows up and 18 columns left, so {0, 0, 16, 32} becomes {-8, -18, 8, 14}. The
  // part outside the photo is saved too.
  EXPECT_EQ(Saved("beach.kqd")->ImageData()->GetLayerRef(1)->GetBounds(), (LongRect{-8, -18, 8, 14}));

  Play(Script().ChooseMenu({"Edit", "Select Nothing"}));
  // Putting the floating part down changes nothing that the file does not already hold, so the
  // photo stays saved.
  EXPECT_FALSE(Photo().NeedsSaving());
  EXPECT_TRUE(AreChannelsEqual(Photo().ImageData()->GetLayerRef(1)->alternate.channels,
                               Saved("beach.kqd")->ImageData()->GetLayerRef(1)->alternate.channels));
}

TEST_F(LayeredFilesTest, AJpegOfItIsOneStepAndLeavesTheOriginal) {
  Play(
      Script().ChooseMenu({"File", "Export", "JPEG"}).Click("Save").ExpectText("Save as JPEG").Click("Save"));
  // The layer is white here, but JPEG is lossy, so the value is only nearly 255.
  EXPECT_GT(Saved("beach copy.jpg")->GetChannelRef(0)->GetPixel({8, 8}), 250);
  EXPECT_EQ(Photo().GetTitle(), "beach.jpg");
  EXPECT_TRUE(!Photo().IsFlat() && Photo().NeedsSaving());
  // The exported JPEG does not count as a save, so closing still asks.
  Play(Script().ChooseMenu({"File", "Close"}).ExpectText("without its layers").Click("Cancel"));
}

TEST_F(LayeredFilesTest, APictureForTheWebKeepsWhatIsSeeThrough) {
  // With the background hidden, the white layer is all that is left to see.
  Photo().ImageData()->GetLayerRef(0)->visible = false;
  Photo().RefreshLayerDisplays();
  Play(Script().ChooseMenu({"File", "Export", "Picture for the Web (PNG)"}).Click("Save"));
  const PixelBufferRef transparency = Saved("beach.png")->GetChannelRef(kTransparencySlot);
  ASSERT_TRUE(transparency);
  // Only the layer's rectangle is anything but fully transparent.
  EXPECT_EQ(transparency->GetContentBounds(0), (LongRect{0, 0, 16, 32}));
  EXPECT_EQ(Photo().GetTitle(), "beach.jpg");
}

TEST_F(LayeredFilesTest, OpenAsTheWrongTypeSaysSo) {
  std::filesystem::copy(home.Path() / "beach.jpg", home.Path() / "noname");
  Play(Script()
           .ChooseMenu({"File", "Open As"})
           .Type((home.Path() / "noname\n").native())
           .ExpectText("not of that type")
           .Click("OK"));
}

TEST_F(LayeredFilesTest, TheNextPieceOfASplitPhotoIsAskedFor) {
  using namespace std::string_literals;
  const auto put = [&](const char* name, const std::string& bytes) {
    ReplaceFileContents(home.Path() / name, std::vector<uint8_t>(bytes.begin(), bytes.end()));
  };
  // The suffix s keeps the zero bytes, at which a plain C string would end.
  put("split.kqd", "7QM1\0\1set!\0\1\0\1\0\0\0\2\0\0\0\1\0\x08\0\1"s + std::string(14, 0) + "a");
  put("fitting", "7QM2\0\1set!\0\2b"s);
  // Differs from the fitting piece in its set? where the others have set!, and so must not be
  // offered.
  put("foreign", "7QM2\0\1set?\0\2x"s);
  Play(Script()
           .ChooseMenu({"File", "Open"})
           .Type((home.Path() / "split.kqd\n").native())
           .ExpectText("Choose piece 2 of “split.kqd”")
           .ExpectNoText("foreign")
           .Click("fitting")
           .Click("Open"));
  // The b stands only in the second file, so the piece was read and joined on.
  EXPECT_EQ(Photo().GetChannelRef(0)->GetPixel({1, 0}), 'b');
}

}  // namespace
