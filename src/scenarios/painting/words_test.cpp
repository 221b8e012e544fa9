// Words on a photo, as the user goes about them.

#include <algorithm>
#include <cmath>

#include "app/testing/editor_fixture.h"
#include "commands/canvas/resize_commands.h"
#include "commands/canvas/rotate_canvas.h"
#include "commands/clipboard/clipboard_image.h"
#include "document/formats/format_list.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "formats/testing/photo_files.h"
#include "projects/templates/open_project.h"
#include "testing/printers.h"
#include "text/editing/picked_words.h"

namespace {

// Each test starts with a white photo of 300 by 400 pixels. The helpers ask the photo where its
// words are, so the tests don't depend on the exact size of the letters.
class WordsTest : public EditorFixture {
protected:
  void SetUp() override { OpenPhoto({"....", "....", "...."}, 100); }

  // Control and A select the old contents of the field, so the new text replaces them instead of
  // being added.
  static Script& Retype(Script& script, const std::string& field, const std::string& text) {
    return script.Click(field).Press(platform::KeyFor('A'), kControl).Type(text);
  }
  // Adds steps without playing them, so that a caller can pass the script to ExpectUndoAndRedo or
  // ExpectNoChange. The size is fixed at 60, which later checks count on.
  static Script& Adding(Script& script, const std::string& text) {
    script.ChooseMenu({"Tools", "Add Words"}).ExpectText("Type your words").Type(text);
    return Retype(script, "Size", "60").Click("OK");
  }
  static void Add(const std::string& text) {
    Script script;
    Play(Adding(script, text));
  }

  static const TRealTextItem& Item(size_t index = 0) {
    // An index too high or an item of another kind throws, so a wrong assumption ends the test at
    // this point.
    return dynamic_cast<const TRealTextItem&>(*PathsOf(Photo()).at(index));
  }
  static LongPoint Middle(size_t index = 0) {
    return Round(QuadCentre(Item(index).Corners(Photo().Resolution())));
  }
  // Works only while words are picked, since it asks the running TPickedWords. In upright words
  // corner 2 is the lower right one, opposite corner 0.
  static LongPoint Handle(int corner) { return Round(TPickedWords::Running()->Box().Corners()[corner]); }
  static uint32_t Seen(LongPoint pixel) { return platform::ScreenColorAt(InPhoto(pixel).OnScreen()); }
};

TEST_F(WordsTest, AreAddedMovedScaledTurnedAndRetypedAndEachStepIsUndone) {
  Script script;
  ExpectUndoAndRedo("Add Words", Adding(script, "III"));
  // New words go to the middle of the photo, half of 300 and 400. With three letters the second
  // one covers that point, so its pixel is black.
  EXPECT_EQ(Middle(), (LongPoint{150, 200}));
  EXPECT_EQ(Seen({150, 200}), 0x000000u);

  ExpectUndoAndRedo("Move Words", Script().Drag(InPhoto({150, 200}), InPhoto({100, 120})));
  EXPECT_EQ(Middle(), (LongPoint{100, 120}));
  EXPECT_EQ(Seen({150, 200}), 0xFFFFFFu);
  EXPECT_EQ(Seen({100, 120}), 0x000000u);

  const RealQuad corners = Item().Corners(Photo().Resolution());
  // Moves the corner by a whole diagonal away from the opposite one, so the words become twice as
  // large.
  ExpectUndoAndRedo("Reshape",
                    Script().Drag(InPhoto(Handle(2)), InPhoto(Handle(2) + Round(corners[2] - corners[0]))));
  EXPECT_NEAR(FixedToReal(Item().Fields().widthScale), 2, 0.02);

  // A point 14 pixels beyond the corner is outside the box, where a drag turns the words instead
  // of scaling them.
  const LongPoint arm = Handle(2) + LongPoint{14, 14} - Middle();
  // An arm of {v, h} goes to {-h, v}, which is at right angles to it and equally long, so the drag
  // is a quarter turn.
  ExpectUndoAndRedo("Reshape",
                    Script().Drag(InPhoto(Middle() + arm), InPhoto(Middle() + LongPoint{-arm.h, arm.v})));
  EXPECT_EQ(Item().Fields().rotation, 90);

  ExpectUndoAndRedo("Change Words",
                    Script().DoubleClick(InPhoto(Middle())).Type("Ω").Click("Centre").Click("OK"));
  EXPECT_EQ(Item().Fields().wording, (Wording{.text = "Ω", .alignment = TextAlignment::kCenter}));
  // The doubled scale has gone into the size, 60 * 2 = 120, while the turn of 90 stays.
  EXPECT_NEAR(Item().Fields().size, 120, 1);
  EXPECT_EQ(Item().Fields().rotation, 90);

  ExpectUndoAndRedo("Delete", Script().Press(Key::kDelete));
  EXPECT_FALSE(HasTextItems(Photo()));
}

TEST_F(WordsTest, AreMovedByTheirMiddleHoweverSmallTheyAre) {
  Script script;
  script.ChooseMenu({"Tools", "Add Words"}).Type("Hello");
  Play(Retype(script, "Size", "4").Click("OK"));
  // At size 4 the handles lie very close together, yet a drag from the middle must still move the
  // words and not reshape them.
  ExpectUndoAndRedo("Move Words", Script().Drag(InPhoto(Middle()), InPhoto({100, 120})));
  EXPECT_EQ(Middle(), (LongPoint{100, 120}));
}

TEST_F(WordsTest, ThatAreLongGetLinesAndThoseOfASmallPhotoStaySmall) {
  Add("A long sentence that would run off both sides of this photo");
  EXPECT_TRUE(Photo().GetBounds().ContainsRect(PixelBoundsOf(Item(), Photo())));
  // The text was typed without line breaks, so those found here were put in to fit the photo's
  // width.
  EXPECT_GT(std::ranges::count(Item().Fields().wording.text, '\r'), 0);

  // Escape first lets go of the words. The photo then shrinks from 300 by 400 to 15 by 20, a
  // twentieth.
  Play(Script().Press(Key::kEscape).Do([] {
    PostEvent(NewResizeCommand(Photo(), {{15, 20}, Photo().Resolution()}));
  }));
  // Size times scale is what the eye sees. Retyping may shift the share of either, so the product
  // is compared.
  const auto points = [] { return Item().Fields().size * FixedToReal(Item().Fields().widthScale); };
  const double before = points();
  ExpectUndoAndRedo("Change Words", Script().DoubleClick(InPhoto(Middle())).Type("Hi").Click("OK"));
  EXPECT_NEAR(points(), before, 0.01);
}

TEST_F(WordsTest, OfAFlippedPhotoCanBeMadeReadable) {
  Add("III");
  const TextFields before = Item().Fields();
  // The words stand in the middle of the photo, so a flip leaves this point where it is and it can
  // still be clicked.
  const LongPoint middle = Middle();
  Play(Script().Press(Key::kEscape).Do([] { PostEvent(NewFlipCommand(Photo(), FlipAxes::kHorizontal)); }));
  // The first OK closes "Stretch and Turn", the second the words' own dialog.
  Play(Script()
           .DoubleClick(InPhoto(middle))
           .Click("Stretch and Turn")
           .ExpectChecked("Mirrored")
           .Click("Mirrored")
           .Click("OK")
           .Click("OK"));
  // A mirrored shape could also be described by a half turn and a flip in height. Neither may be
  // left over once it is readable again.
  EXPECT_EQ(std::tuple(Item().Fields().rotation, Item().Fields().heightScale),
            std::tuple(before.rotation, before.heightScale));
}

TEST_F(WordsTest, UnderAnothersHandleAreStillTheOnesThatAreClicked) {
  Add("Below");
  Play(Script().Drag(InPhoto(Middle()), InPhoto({200, 200})));
  Add("Above");
  const LongRect below = PixelBoundsOf(Item(0), Photo());
  // Negative, as corner 2 is below the middle. Adding it to a wanted edge gives the place for the
  // middle.
  const int32_t toEdge = Middle(1).v - Handle(2).v;
  // Puts the lower edge of "Above" 6 pixels inside the top of "Below", so that a handle of the one
  // lies on the other.
  Play(Script().Drag(InPhoto(Middle(1)), InPhoto({below.top + 6 + toEdge, 200})));
  const LongPoint handle = {Handle(2).v, Middle(1).h};
  // Without this overlap the double click would prove nothing, so the test stops here.
  ASSERT_TRUE(below.ContainsPoint(handle));
  Play(Script().DoubleClick(InPhoto(handle)).Type("Changed").Click("OK"));
  EXPECT_EQ(Item(0).Fields().wording.text, "Changed");
}

TEST_F(WordsTest, AreCopiedWithThePhotoAsTheyAreSeenAndNotCut) {
  Add("III");
  for (const char* edit : {"Copy", "Cut"}) {
    Play(Script().Press(Key::kEscape).ChooseMenu({"Edit", "Select All"}).ChooseMenu({"Edit", edit}));
    const auto copied = Clipboard().Current<TClipboardImageView>();
    ASSERT_TRUE(copied);
    // Copy takes the picture with its words, so the pixel is black. Cut leaves the words on the
    // photo and takes the white beneath. The std::string is needed because two char pointers would
    // be compared by address.
    EXPECT_EQ(copied->Document().GetChannelRef(0)->GetPixel({150, 200}),
              edit == std::string("Copy") ? 0 : 255);
  }
}

TEST_F(WordsTest, CancelBlanksAndEscapeChangeNothing) {
  Script script;
  ExpectNoChange(Script().ChooseMenu({"Tools", "Add Words"}).Type("No").Click("Cancel"));
  // Blanks alone count as no words, so OK adds nothing.
  ExpectNoChange(Adding(script, "  "));
  Add("III");
  // Leaves the words at an uneven scale. Opening the dialog and closing it again must not round
  // that scale.
  Play(Script().Drag(InPhoto(Handle(2)), InPhoto(Handle(2) + LongPoint{13, 17})).Press(Key::kReturn));
  ExpectNoChange(Script().DoubleClick(InPhoto(Middle())).Type("No").Click("Top").Click("Cancel"));
  // Start Over takes back the new alignment, so OK finds nothing changed and must make no undo
  // step.
  ExpectNoChange(Script().DoubleClick(InPhoto(Middle())).Click("Right").Click("Start Over").Click("OK"));
  ExpectNoChange(
      Script().MouseDown(InPhoto(Middle())).MoveTo(InPhoto({40, 40})).Press(Key::kEscape).MouseUp());

  const TextFields before = Item().Fields();
  for (const Key ending : {Key::kEscape, Key::kReturn}) {
    // The arrow key moves the words by one more pixel, from column 80 to 81, as part of the same
    // move.
    Play(Script().Drag(InPhoto(Middle()), InPhoto({80, 80})).Press(Key::kRight));
    EXPECT_EQ(Middle(), (LongPoint{80, 81}));
    Play(Script().Press(ending));
    // Return has kept the move, and a single undo takes back the drag and the arrow key together.
    // Escape gets there without undo.
    if (ending == Key::kReturn) Play(Script().ChooseMenu({"Edit", "Undo Move Words"}));
    EXPECT_EQ(Item().Fields(), before);
    EXPECT_FALSE(TPickedWords::Running());
  }
}

TEST_F(WordsTest, GivenUpWithEscapeLeaveTheUndoOfTheLastChange) {
  Add("III");
  Play(Script().Press(Key::kReturn).ChooseMenu({"Orientation", "Flip Left to Right"}));
  Script script;
  script.Drag(InPhoto(Middle()), InPhoto({80, 80})).Press(Key::kRight).Press(Key::kRight);
  // Undoes part of the move while the words are still picked, then gives up the rest. The flip
  // made before must still be the next thing to undo.
  ExpectNoChange(script.ChooseMenu({"Edit", "Undo Move Words"}).Press(Key::kEscape));
  Play(Script().ChooseMenu({"Edit", "Undo Flip Left to Right"}));
}

TEST_F(WordsTest, TabGoesFromOneToTheNextAndThenOnAndEnterRetypes) {
  Add("First");
  Add("Second");
  // An empty string means that no words are picked.
  const auto picked = [] {
    return TPickedWords::Running() ? TPickedWords::Running()->Item()->Fields().wording.text : "";
  };
  Play(Script().Press(Key::kEscape).Press(Key::kTab));
  EXPECT_EQ(picked(), "First");
  // On to the second, back to the first and on again, so Shift is seen to reverse the order.
  Play(Script().Press(Key::kTab).Press(Key::kTab, kShift).Press(Key::kTab));
  EXPECT_EQ(picked(), "Second");
  ExpectUndoAndRedo("Change Words", Script().Press(Key::kReturn).Type("Last").Click("OK"));
  EXPECT_EQ(Item(1).Fields().wording.text, "Last");

  // After a change, Enter keeps it.
  Play(Script().Press(Key::kTab, kShift).Press(Key::kRight).Press(Key::kReturn));
  EXPECT_EQ(picked(), "");
  // With nothing picked, Shift and Tab begin at the last words. Tab from there goes past the end
  // and picks nothing.
  Play(Script().Press(Key::kTab, kShift));
  EXPECT_EQ(picked(), "Last");
  Play(Script().Press(Key::kTab));
  EXPECT_EQ(picked(), "");
  Play(Script().Press(Key::kTab, kShift));
  EXPECT_EQ(picked(), "Last");
}

TEST_F(WordsTest, AreArrangedAndCopiedToAnotherPhoto) {
  Add("Below");
  Add("Above");
  Play(Script().Drag(InPhoto(Middle(1)), InPhoto({100, 300})));
  ExpectUndoAndRedo("Arrange Words", Script().Click("Send to Back"));
  // The order of the items is the order from back to front, so what was sent to the back is now at
  // index 0.
  EXPECT_EQ(Item(0).Fields().wording.text, "Above");
  // With words picked, Cut takes them and not the photo, and the other item stays.
  ExpectUndoAndRedo("Cut", Script().ChooseMenu({"Edit", "Cut"}));
  EXPECT_EQ(PathsOf(Photo()).size(), 1u);

  OpenPhoto({"."}, 100);
  ExpectUndoAndRedo("Paste", Script().ChooseMenu({"Edit", "Paste"}));
  EXPECT_EQ(Item().Fields().wording.text, "Above");
  // The words come from column 300 of a larger photo, which would be outside this one, so they are
  // put in its middle.
  EXPECT_EQ(Middle(), (LongPoint{50, 50}));
  EXPECT_TRUE(Photo().GetBounds().ContainsRect(PixelBoundsOf(Item(), Photo())));
}

TEST_F(WordsTest, AreInEverySavedFormatAndStayWordsInOurOwn) {
  Add("Łódź Ω");
  Add("III");
  Play(Script().Drag(InPhoto({150, 200}), InPhoto({50, 80})));
  for (const TFileFormat* format : FormatsForSaving(SaveKind::kCopy)) {
    // A format has to be able to write this photo and to read it back, or there is nothing to
    // compare.
    if (!format->CanRead() || !format->CanSaveDocument(Photo(), SaveKind::kCopy)) continue;
    SCOPED_TRACE(format->GetName());
    // Save As makes the file the photo's own, so it is open only to formats that keep words as
    // words. The others can still take a copy.
    EXPECT_EQ(format->CanSaveDocument(Photo(), SaveKind::kSaveAs), format->HoldsWords());
    const auto path = home.Path() / ("copy." + format->GetExtensions().front().LowerCaseText());
    Photo().GetFileHandler().SaveTo(path, format->CloneFormat(), SaveKind::kCopy);
    // The two colons are needed, as the fixture has an OpenPhoto of its own that hides the global
    // one.
    const auto opened = ::OpenPhoto(path);
    // Where words are kept apart the pixels beneath are still white, and elsewhere the black
    // letter is part of the picture. The 30 leaves room for formats with loss.
    EXPECT_NEAR(opened->GetFlattenedChannels()[0]->GetPixel({50, 80}), format->HoldsWords() ? 255 : 0, 30);
    ASSERT_EQ(HasTextItems(*opened), format->HoldsWords());
    if (format->HoldsWords()) {
      EXPECT_EQ(dynamic_cast<const TRealTextItem&>(*PathsOf(*opened)[0]).Fields(), Item().Fields());
    }
  }
  EXPECT_EQ(Item().Fields().wording.text, "Łódź Ω");
  ExpectPhoto({"....", "....", "...."});
}

TEST_F(WordsTest, ThatHaveGrownTooLongStayOnTheirSideOfACard) {
  Play(Script().Do([] {
    OpenTemplateProject({{CardFolder(CardPurpose::kGreeting, CardKind::kSideFoldedOnce) / "Birthday.qn"}});
  }));
  // The template's order of items, which the tests below rely on.
  constexpr size_t kHeadline = 0;
  constexpr size_t kGreeting = 1;
  const auto retyping = [](Script& script, const std::string& text) -> Script& {
    return script.DoubleClick(InPhoto(Middle(kGreeting))).Type(text).Click("OK");
  };
  const TextFields before = Item(kGreeting).Fields();
  // What is seen is size times scale. Retyping puts this product, rounded, into the size.
  const long size = std::lround(before.size * FixedToReal(before.widthScale));
  Script script;
  ExpectUndoAndRedo("Change Words", retyping(script, "Dear Eileen, all our love from Tom and Ann!"));
  EXPECT_EQ(Item(kGreeting).Fields().wording.text, "Dear Eileen, all our\rlove from Tom and Ann!");
  EXPECT_EQ(Item(kGreeting).Fields().size, size);

  std::string letter;
  // Eight sentences of 35 characters make 280, too long for the place at the old size, so the size
  // has to go down.
  for (int sentence = 0; sentence < 8; ++sentence) letter += "We wish you all that you wish for. ";
  Play(retyping(script, letter));
  const LongRect place = PixelBoundsOf(Item(kGreeting), Photo());
  EXPECT_TRUE(ActiveImageView()->ShownPart().ContainsRect(place));
  const LongRect headline = PixelBoundsOf(Item(kHeadline), Photo());
  // A negative inset makes the rectangle larger, so at least 20 pixels must lie between the
  // greeting and the headline.
  EXPECT_FALSE(place.Overlaps(headline.InsetByPoint({-20, -20}))) << "they keep their distance";
  EXPECT_LT(Item(kGreeting).Fields().size, size);

  const LongPoint middle = Middle(kGreeting);
  // Moves the greeting 120 pixels to the right by hand. After that its place is the user's choice,
  // and retyping must not break its lines.
  Play(script.Drag(InPhoto(middle), InPhoto(middle + LongPoint{0, 120})));
  Play(retyping(script, letter));
  EXPECT_EQ(std::ranges::count(Item(kGreeting).Fields().wording.text, '\r'), 0)
      << "they were put over the edge on purpose";
}

TEST_F(WordsTest, TheNextRunRemembersFaceAndAlignmentAndALargePhotoGetsLargerWords) {
  Play(Script()
           .ChooseMenu({"Tools", "Add Words"})
           .Type("A")
           .Click("Font")
           .Click("Open Sans Italic")
           .Click("Right")
           .Click("OK"));
  // Ends the run after OK, so face and alignment must come from what was stored.
  End();

  const auto large = MakeCounted<TImageData>(LongRect::OfSize({4000, 6000}), ChannelLayout());
  large->SetChannelRef(0, NewConstantPixelBuffer(large->Bounds(), 8, 255));
  OpenPhoto(large);
  Play(Script().ChooseMenu({"Tools", "Add Words"}).Type("B").Click("OK"));
  EXPECT_EQ(Item().Fields().wording, (Wording{"B", "OpenSans-Italic", TextAlignment::kRight}));
  // No size was typed here, so 120 is what a photo of 4000 by 6000 pixels gets by itself.
  EXPECT_EQ(Item().Fields().size, 120);
}

TEST_F(WordsTest, TheEyeOfTheLayersPaletteHidesThem) {
  Add("III");
  Play(Script().ChooseMenu({"View", "Palettes", "Show Layers"}).Click("Show Words"));
  EXPECT_EQ(Seen({150, 200}), 0xFFFFFFu);
  // What is hidden can't be grabbed, so a drag across its place must change nothing.
  ExpectNoChange(Script().Drag(InPhoto({150, 200}), InPhoto({50, 80})));

  OpenPhoto({"....", "....", "...."}, 100);
  Add("III");
  // Hiding belongs to the photo on which it was chosen, so a new photo shows its words.
  EXPECT_EQ(Seen({150, 200}), 0x000000u) << "another photo's";
  // Back in the first photo the words must still be hidden, until the next click on the eye brings
  // them back.
  Play(Script().Press(Key::kEscape).ChooseMenu({"Window", "1 Photo 1"}));
  EXPECT_EQ(Seen({150, 200}), 0xFFFFFFu);
  Play(Script().Click("Show Words"));
  EXPECT_EQ(Seen({150, 200}), 0x000000u);
}

}  // namespace
