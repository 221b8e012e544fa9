// The Channels menu and palette, as the user goes about them.

#include "codes/layers/channels.h"

#include "app/testing/editor_fixture.h"
#include "document/shapes/draw_words.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_window.h"
#include "foundation/resources/resources.h"
#include "testing/printers.h"

namespace {

class ChannelsTest : public EditorFixture {
protected:
  // Finds the palette's eyes and buttons as well as its channel rows, for example "Show Red" or
  // "Add a channel".
  static platform::Spot Row(const std::string& name) { return platform::Named(name, "Channels"); }
  // Asks the active view anew at each call, so call it after Play to see what the script did.
  static const ChannelState& State() { return ActiveImageView()->GetChannelState(); }

  void OpenWithPalette(const Sketch& sketch) {
    OpenPhoto(sketch);
    Play(Script().ChooseMenu({"View", "Palettes", "Show Channels"}));
  }
};

TEST_F(ChannelsTest, RowsChooseWhatIsEditedAndEyesWhatIsShown) {
  OpenWithPalette({"rg"});
  Play(Script().Click(Row("Green")));
  // The first mask is what is edited, the second what is shown; bit 0 is red, bit 1 green, bit 2
  // blue.
  EXPECT_EQ(State(), (ChannelState{0b010, 0b010}));
  // Shift adds red to green (0b011), then takes green away (0b001). Red is then the last channel
  // in sight, and a click on its eye must not hide it.
  Play(Script().Click(Row("Red"), kShift).Click(Row("Green"), kShift).Click(Row("Show Red")));
  EXPECT_EQ(State(), (ChannelState{0b001, 0b001}));
  Play(Script().Click(Row("Show Blue")));
  // An eye changes the second mask alone: 0b001 gains blue's bit and becomes 0b101.
  EXPECT_EQ(State(), (ChannelState{0b001, 0b101}));
}

TEST_F(ChannelsTest, ChannelsAreAddedInvertedCopiedMovedAndDeleted) {
  OpenWithPalette({"rr"});
  ExpectUndoAndRedo("New Channel", Script().Click("Add a channel").Type("Sky").Click("OK"));
  // The new channel comes after the three colours, at index 3, so its bit is 0b1000.
  EXPECT_EQ(State(), (ChannelState{0b1000, 0b1000}));
  ExpectUndoAndRedo("Channel Options",
                    Script().DoubleClick(Row("Sky")).Click("What is selected").Click("OK"));
  EXPECT_TRUE(Photo().GetChannelRef(3)->IsFilledWith(255));

  Play(Script()
           .Drag(Row("Red"), Row("Add a channel"))
           .ExpectText("Red copy")
           .Type("Cyan")
           .Click("Swap black and white")
           .Click("Duplicate"));
  // In a pure red photo red is full and green is empty, so red turned round must equal channel 1.
  EXPECT_TRUE(AreChannelsEqual(Photo().GetChannelRef(4), Photo().GetChannelRef(1)));
  // Given as a function, since the place has to be worked out from where the row of Sky is when
  // the drag runs. The first coordinate of a point is vertical, so this is 12 above the row.
  const platform::Spot aboveSky([] { return Row("Sky").OnScreen() - LongPoint{12, 0}; });
  ExpectUndoAndRedo("Move Channel", Script().Drag(Row("Cyan"), aboveSky));
  EXPECT_EQ(GetChannelName(Photo(), 4), "Sky");
  ExpectUndoAndRedo("Delete Channel", Script().Click("Delete the channel"));
  // Choosing Blue first shows that the drag deletes the row that was dragged and not the chosen
  // one.
  Play(Script().Click(Row("Blue")));
  ExpectUndoAndRedo("Delete Channel", Script().Drag(Row("Green"), Row("Delete the channel")));
  // RGB cannot do without one of its colours, so the mode becomes multichannel. Five channels less
  // two deletions leave three.
  EXPECT_EQ(Photo().ImageData()->Layout(), (ChannelLayout{ImageMode::kMultichannel, 8, 3}));
  EXPECT_EQ(GetChannelName(Photo(), 1), "Blue");
}

TEST_F(ChannelsTest, AChannelDraggedToAPhotoOfAnotherSizeLandsInItsMiddle) {
  // The 40 by 10 photo below is centred on this 20 by 30 one. Its red channel reads 0, 255, 0, 255
  // by cells; the middle two, 255 and 0, land in the middle row and the rest is filled with 0.
  // That is the red channel of this pattern.
  const PixelBufferRef expected = OpenPhoto({"kk", ".k", "kk"}).GetChannelRef(0)->Clone();
  TImageView& other = *ActiveImageView();
  const auto before = CopyOfDocument(Photo());
  // Moves the first window 420 to the right, so that the drop point in it can be reached once the
  // second photo is open.
  other.ImageWindow().SetFrame(other.ImageWindow().GetFrame() + LongPoint{0, 420});
  OpenWithPalette({"grbr"});
  const platform::Spot inOther([&] { return other.LocalToScreenPoint({5, 5}); });
  Play(Script().Drag(Row("Red"), inOther));
  // The drop makes the receiving photo the active one, so Photo() means that one from here on.
  ASSERT_EQ(ActiveImageView(), &other);
  EXPECT_TRUE(AreChannelsEqual(Photo().GetChannelRef(3), expected));
  Play(Script().ChooseMenu({"Edit", "Undo Copy Channel"}));
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
}

TEST_F(ChannelsTest, TheQuickMaskButtonsTurnTheVeilRoundAndAnUntouchedMaskStaysClear) {
  OpenPhoto({"rg"});
  Play(Script().ChooseMenu({"Tools", "Show All Tools"}));
  Play(Script()
           .DoubleClick(platform::Named("Selection as an Outline"))
           .Click("What is selected")
           .Click("OK")
           .Click("Paint the Selection"));
  ASSERT_TRUE(Photo().HasQuickMask());
  EXPECT_EQ(Photo().GetChannelIndicates(3), ChannelIndicates::kSelectedAreas);
  Play(Script().Click(platform::Named("Paint the Selection"), kAlt));
  EXPECT_EQ(Photo().GetChannelIndicates(3), ChannelIndicates::kMaskedAreas);
  // The pixels have to turn with their meaning; otherwise a mask nobody painted on would veil the
  // whole photo.
  EXPECT_TRUE(Photo().GetChannelRef(3)->IsFilledWith(255));
}

TEST_F(ChannelsTest, AChannelBecomesTheSelectionAndThatAChannel) {
  OpenWithPalette({"rg"});
  Play(Script().Click(Row("Red"), kAlt).Click("Keep the selection as a channel"));
  EXPECT_TRUE(AreChannelsEqual(Photo().GetChannelRef(3), Photo().GetChannelRef(0)));

  OpenPhoto({"k."});
  Play(Script().Click(Row("RGB"), kAlt));
  // The black left cell is left out and the white right one selected. Cells are 10 wide and the
  // rectangle reads top, left, bottom, right.
  EXPECT_EQ(Photo().Selection().GetSelectionMask().rect, (LongRect{0, 10, 10, 20}));
}

TEST_F(ChannelsTest, TheSelectionButtonDraggedOntoAChannelSavesTheSelectionThere) {
  OpenWithPalette({"rg"});
  Play(Script().Click("Add a channel").Type("Sky").Click("OK").ChooseMenu({"Edit", "Select All"}));
  const platform::Spot button = Row(GetIndexedString(kTextKeepSelectionCell));
  // A colour channel does not take the selection; only the added channel below does.
  ExpectNoChange(Script().Drag(button, Row("Red")));
  Play(Script().Drag(button, Row("Sky")));
  EXPECT_TRUE(Photo().GetChannelRef(3)->IsFilledWith(255));
  EXPECT_EQ(Photo().MaskSlot(), 4);
  Play(Script().Drag(button, Row("Add a channel")).Type("All").Click("OK"));
  EXPECT_EQ(GetChannelName(Photo(), 4), "All");
}

TEST_F(ChannelsTest, AMaskThatIsTurnedRoundHidesTheSame) {
  OpenPhoto({"rr"});
  AddSolidLayer(Photo(), 0, Photo().GetBounds()).info.name = "Black";
  // The layer was added directly and not by a command, so the displays have to be told before the
  // script looks for its row.
  Photo().RefreshLayerDisplays();
  Play(Script()
           .ChooseMenu({"View", "Palettes", "Show Layers"})
           .Click("Picture of Black")
           .ChooseMenu({"Layers", "Add Mask"}));
  // OK with nothing altered must not leave a step to undo.
  ExpectNoChange(Script().ChooseMenu({"Layers", "Channels", "Mask Options"}).Click("OK"));
  ExpectUndoAndRedo(
      "Mask Options",
      Script().ChooseMenu({"Layers", "Channels", "Mask Options"}).Click("What is selected").Click("OK"));
  // Both the flag and the mask's pixels are turned, which cancels out. With the flag alone turned,
  // the red photo would show through the black layer.
  EXPECT_TRUE(Photo().ImageData()->GetTargetLayerRef()->maskInverted);
  ExpectPhoto({"kk"});
}

TEST_F(ChannelsTest, WhatWasSplitIsMergedByItsNames) {
  OpenPhoto({"rgb", "k.y"}).SetTitle("landscape.tif");
  Play(Script().ChooseMenu({"Layers", "Channels", "Split"}));
  ASSERT_EQ(AllImageViews().size(), 3u);
  // The name is cut to six letters so that it has eight with "_B". Blue, the last part, ends up
  // active, and the original's window is gone.
  EXPECT_EQ(Photo().GetTitle(), "landsc_B.tif");
  ExpectNoChange(
      Script().ChooseMenu({"Layers", "Channels", "Merge"}).Click("Next").Click("Back").Click("Cancel"));
  // No channel is assigned by hand here, and the many colours of the photo would show it if two
  // parts were swapped.
  Play(Script().ChooseMenu({"Layers", "Channels", "Merge"}).Click("Next").Click("Merge"));
  EXPECT_EQ(AllImageViews().size(), 1u);
  ExpectPhoto({"rgb", "k.y"});
}

TEST_F(ChannelsTest, SplittingAndMergingKeepTheWordsAndTheDescription) {
  OpenPhoto({"rg"}, 100).Properties().caption.emplace().text = "Ann";
  Play(Script().ChooseMenu({"Tools", "Add Words"}).Type("III").Click("OK").Press(Key::kReturn));
  // Taken before the split, with the words drawn into the pixels, because the separate channels
  // can carry the words only as pixels.
  const ChannelSet look = CopyWithWordsAsPixels(Photo())->GetChannels();
  Play(Script()
           .ChooseMenu({"Layers", "Channels", "Split"})
           .ChooseMenu({"Layers", "Channels", "Merge"})
           .Click("Next")
           .Click("Merge"));
  EXPECT_TRUE(AreChannelsEqual(Photo().GetChannels(), look));
  ASSERT_TRUE(Photo().Properties().caption);
  EXPECT_EQ(Photo().Properties().caption->text, "Ann");
}

}  // namespace
