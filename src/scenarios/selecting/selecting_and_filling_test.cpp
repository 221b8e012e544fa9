// Changing the selection, and filling and emptying what it holds.

#include "app/testing/editor_fixture.h"
#include "codes/commands/fill.h"
#include "codes/commands/selection.h"
#include "commands/canvas/resize_commands.h"
#include "commands/fill/fill_commands.h"
#include "commands/fill/pattern.h"
#include "commands/layers/layer_commands.h"
#include "commands/selection/clear.h"
#include "commands/selection/float_selection.h"
#include "commands/selection/modify_selection.h"
#include "commands/selection/selection_change.h"
#include "commands/selection/selection_channels.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/file_replacement.h"
#include "pixels/testing/test_pixels.h"
#include "testing/expect_failure.h"

namespace {

using CommandMaker = std::function<std::unique_ptr<TImageCommand>(TImageView&)>;

// A source that selects the rectangle fully, 255 inside it, for commands that combine a new shape
// with the selection.
MaskSourceRef SolidSource(const LongRect& rect) {
  return NewBufferMaskSource(NewConstantPixelBuffer(rect, 8, 255));
}

// Fixture for tests that change the selection or fill through commands, dialogs and keys. The
// helpers describe a selection as a rule that gives the expected mask value for each point. Unless
// a size is given, the cells of a photo are 10 pixels wide.
class SelectAndFillTest : public EditorFixture {
protected:
  static void Select(const LongRect& rect) {
    Perform([&](TImageView& view) { return NewRectSelectionCommand(kCmdLoadSelection, view, rect); });
  }
  // Posts the command from within a script step, so it runs through the program's event handling
  // like one the user chose. Tests that call DoIt on a command directly go around this.
  static void Perform(const CommandMaker& make) {
    Play(Script().Do([&] { PostEvent(make(*ActiveImageView())); }));
  }
  // Compares the mask as laid over the photo, so parts of a selection outside the photo are not
  // looked at.
  static void ExpectSelected(const PixelRule& rule) {
    EXPECT_TRUE(Shows(*SelectionOverImage(Photo()), rule));
  }
  // An empty rectangle contains no point and gives 0 everywhere, which is the rule for no
  // selection.
  static PixelRule Inside(const LongRect& rect) {
    return [=](LongPoint at) { return uint8_t(rect.ContainsPoint(at) ? 255 : 0); };
  }
};

TEST_F(SelectAndFillTest, EveryCommandIsUndoneExactlyWhateverIsSelectedOrFloats) {
  // Returns a maker instead of a command, because each command has to be built for the view in the
  // state it will change.
  const auto change = [](SelectionMode mode, CutOffPart cutOff) -> CommandMaker {
    return [=](TImageView& view) {
      return NewSelectionChangeCommand(kCmdLoadSelection, view, {mode, SolidSource({0, 0, 9, 12}), cutOff});
    };
  };
  const CommandMaker lift = [](auto& view) {
    return NewFloatSelectionCommand(kCmdFloatSelection, view, Lifting::kCut);
  };
  // Every entry must really change the document set up below, or the check for a difference fails.
  const std::vector<CommandMaker> commands = {
      NewSelectAllCommand,
      NewInverseSelectionCommand,
      change(SelectionMode::kAdd, CutOffPart::kDiscard),
      change(SelectionMode::kSubtract, CutOffPart::kDeposit),
      change(SelectionMode::kIntersect, CutOffPart::kDiscard),
      [](auto& view) { return NewFloatSelectionCommand(kCmdFloatCopy, view, Lifting::kCopy); },
      [](auto& view) { return NewFeatherSelectionCommand(view, 3); },
      [](auto& view) { return NewBorderSelectionCommand(view, 4); },
      [](auto& view) { return NewSaveSelectionInNewChannelCommand(view); },
      [](auto& view) { return NewSaveSelectionCommand(view, 3, SelectionMode::kAdd); },
      [](auto& view) { return NewClearCommand(view.Document(), view.TargetChannels()); },
      [](auto& view) { return NewFillCommand(kCmdFill, view, {.opacity = 99}, FillKind::kGray); },
      [](auto& view) { return NewStrokeSelectionCommand(view, 3, StrokeLocation::kCentre, {}); },
  };
  OpenPhoto(NewLayeredDocument()->ImageData());
  Photo().ImageData()->SetTargetLayer(kOverhangingLayer);
  // Noise gives partly selected pixels, so an undo that computes the old values back instead of
  // restoring them would show rounding errors.
  Photo().Selection().SetSelection(NewBufferOf({4, 5, 16, 33}, Noise(7)));
  for (const bool floats : {false, true}) {
    // The second round starts with the selected pixels cut out and floating, and repeats the same
    // commands on that state.
    if (floats) Perform(lift);
    for (int index = 0; const CommandMaker& make : commands) {
      SCOPED_TRACE(testing::Message() << "command " << index++ << (floats ? ", floating" : ""));
      const auto before = CopyOfDocument(Photo());
      const auto command = make(*ActiveImageView());
      command->DoIt();
      const auto after = CopyOfDocument(Photo());
      // A command that did nothing would pass the undo checks below without proving anything.
      EXPECT_FALSE(AreDocumentsEqual(*after, *before));
      EXPECT_TRUE(IsMergedImageFresh(Photo()));
      command->UndoIt();
      EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
      command->RedoIt();
      EXPECT_TRUE(AreDocumentsEqual(Photo(), *after));
      // Leaves the document as it was before this command, so the next one starts from the same
      // state.
      command->UndoIt();
    }
  }
}

TEST_F(SelectAndFillTest, ShapesCombineByTheirMode) {
  constexpr LongRect kOld = {2, 2, 8, 8};
  // Overlaps the old shape from (5, 5) to (8, 8) and reaches below the bottom edge of the photo.
  constexpr LongRect kNew = {5, 5, 14, 9};
  // The expected results as plain logic on "in the old shape" and "in the new one". The point (3,
  // 3) lies only in the old shape: it stays with kAdd and kSubtract and goes with kNew and
  // kIntersect.
  const std::pair<SelectionMode, bool (*)(bool, bool)> cases[] = {
      {SelectionMode::kNew, [](bool, bool b) { return b; }},
      {SelectionMode::kAdd, [](bool a, bool b) { return a || b; }},
      {SelectionMode::kSubtract, [](bool a, bool b) { return a && !b; }},
      {SelectionMode::kIntersect, [](bool a, bool b) { return a && b; }},
  };
  OpenPhoto({"r"});
  for (const auto& [mode, rule] : cases) {
    // Every mode starts again from the old shape, since the command before has replaced it.
    Select(kOld);
    NewShapeSelectionCommand(kCmdLoadSelection, *ActiveImageView(), mode, SolidSource(kNew))->DoIt();
    ExpectSelected([&](LongPoint at) { return 255 * rule(kOld.ContainsPoint(at), kNew.ContainsPoint(at)); });
  }
}

TEST_F(SelectAndFillTest, TheOutlineMovesButStaysAtTheEdgeOfThePhoto) {
  const auto change = [](const std::string& item, const std::string& amount) {
    Play(Script().ChooseMenu({"Selections", "Change Outline", item}).Type(amount).Press(Key::kReturn));
  };
  OpenPhoto({"rr", "rr"});
  Select({0, 5, 10, 15});
  change("Widen", "3");
  // Left, bottom and right move out by 3. The top already lies at the edge of the photo and stays
  // at 0.
  ExpectSelected(Inside({0, 2, 13, 18}));
  change("Narrow", "4");
  // Narrowing by 4 leaves the top at 0 as well: the edge of the photo does not count as an outline
  // that could move inwards.
  ExpectSelected(Inside({0, 6, 9, 14}));
  change("Border", "1");
  // The left outline lies at 6. The first column inside it is fully selected, the one outside it
  // half, and the interior is empty.
  EXPECT_EQ(Photo().Selection().Mask()->GetPixel({4, 6}), 255);
  EXPECT_EQ(Photo().Selection().Mask()->GetPixel({4, 5}), 127);
  EXPECT_EQ(Photo().Selection().Mask()->GetPixel({4, 9}), 0);
  // The border is far thinner than 9, so nothing is left of it. A message says so, the second
  // Return closes it, and the photo is without a selection.
  Play(Script()
           .ChooseMenu({"Selections", "Change Outline", "Narrow"})
           .Type("9")
           .Press(Key::kReturn)
           .ExpectText("Nothing is selected")
           .Press(Key::kReturn));
  EXPECT_FALSE(Photo().Selection().HasSelection());
}

TEST_F(SelectAndFillTest, TheQuickMaskGivesBackTheSelectionThatItBeganWith) {
  OpenPhoto({"r"});
  // The empty rectangle comes first and stands for entering the quick mask with nothing selected,
  // which must also give nothing back.
  for (const LongRect rect : {LongRect{}, LongRect{1, 2, 5, 6}}) {
    if (!rect.IsEmpty()) Select(rect);
    Play(Script().Do([] { PostEnterQuickMask(*ActiveImageView()); }));
    EXPECT_TRUE(Photo().HasQuickMask());
    EXPECT_FALSE(Photo().Selection().HasSelection());
    Play(Script().Do([] { PostExitQuickMask(*ActiveImageView()); }));
    // The channel that held the quick mask is gone again, and only the three colours remain.
    EXPECT_EQ(Photo().CountChannels(), 3);
    ExpectSelected(Inside(rect));
  }
}

TEST_F(SelectAndFillTest, KeysAndDialogsFillAndEmptyWhatIsSelected) {
  OpenPhoto({"rgb"});
  Select({0, 0, 10, 10});
  ExpectUndoAndRedo("Delete", Script().Press(Key::kDelete));
  ExpectPhoto({".gb"});
  ExpectUndoAndRedo("Fill", Script().Press(Key::kBackspace, kAlt));
  ExpectPhoto({"kgb"});
  ExpectUndoAndRedo("Delete", Script().Press(Key::kBackspace));
  // Shift opens the dialog, and cancelling it must not leave a step behind.
  ExpectNoChange(Script().Press(Key::kBackspace, kShift).Click("Cancel"));
  // Now the first cell is kept and the others are filled. The selection itself must still be the
  // first cell afterwards.
  ExpectUndoAndRedo(
      "Fill", Script().Press(Key::kBackspace, kShift).Click("Outside the selection").Press(Key::kReturn));
  ExpectPhoto({".kk"});
  ExpectSelected(Inside({0, 0, 10, 10}));
  // An outline of 6 pixels inside a cell of 10 meets itself from both sides, so the cell becomes
  // wholly black.
  ExpectUndoAndRedo(
      "Outline",
      Script().ChooseMenu({"Effects", "Outline"}).Type("6").Click("Inside the edge").Click("Draw"));
  ExpectPhoto({"kkk"});
}

TEST_F(SelectAndFillTest, FillingOutsideWithWhatIsThereLeavesTheUndo) {
  OpenPhoto({"rk"});
  Select({0, 0, 10, 10});
  Play(Script().Press(Key::kDelete));
  for (const bool floats : {false, true}) {
    if (floats) Play(Script().ChooseMenu({"Selections", "Float"}));
    // The cell outside the selection is black already. Such a fill must not take the undo entry
    // from the step before it, which the menu item in the next line names.
    ExpectNoChange(
        Script().Press(Key::kBackspace, kShift).Click("Outside the selection").Press(Key::kReturn));
    Play(Script().ChooseMenu({"Edit", floats ? "Undo Float" : "Undo Delete"}));
    ExpectPhoto({floats ? ".k" : "rk"});
    // Deletes the cell again, so the round with the floating selection also starts from ".k".
    if (!floats) Play(Script().ChooseMenu({"Edit", "Redo Delete"}));
  }
}

TEST_F(SelectAndFillTest, AnOutlineLiesWhereItIsAskedFor) {
  // How far each outline of width 5 reaches out of the selection. Centred, the odd width splits
  // into 2 outside and 3 inside.
  const std::pair<StrokeLocation, int> cases[] = {
      {StrokeLocation::kInside, 0}, {StrokeLocation::kCentre, 2}, {StrokeLocation::kOutside, 5}};
  constexpr LongRect kSelected = {8, 8, 22, 22};
  for (const auto& [location, outward] : cases) {
    OpenPhoto({"."}, 30);
    Select(kSelected);
    NewStrokeSelectionCommand(*ActiveImageView(), 5, location, {})->DoIt();
    // The negative inset widens the rectangle. For the centred case the outer edge is {6, 6, 24,
    // 24} and the hole {11, 11, 19, 19}.
    const LongRect outer = kSelected.InsetByPoint({-outward, -outward});
    EXPECT_TRUE(Shows(*Photo().GetChannelRef(0), [&](LongPoint at) {
      return outer.ContainsPoint(at) && !outer.InsetByPoint({5, 5}).ContainsPoint(at) ? 0 : 255;
    }));
  }
}

TEST_F(SelectAndFillTest, ThePatternAndTheSnapshotCanBeFilledWith) {
  const auto fill = [](FillKind kind) { NewFillCommand(kCmdFill, *ActiveImageView(), {}, kind)->DoIt(); };
  OpenPhoto({"rgrgb", "kkkkk"});
  Play(Script().ChooseMenu({"Effects", "Take Snapshot"}));
  Select({0, 0, 10, 40});
  Play(Script().ChooseMenu({"Effects", "Use as Pattern"}).ChooseMenu({"Edit", "Select Nothing"}));
  // The four selected cells "rgrg" are cut down to the smallest piece that repeats: one row, as
  // all rows are alike, and 20 columns for one red and one green cell.
  EXPECT_EQ(CurrentPattern().value().Period(), (LongPoint{1, 20}));
  fill(FillKind::kPattern);
  ExpectPhoto({"rgrgr", "rgrgr"});
  // It outlasts the file that the photo is saved to.
  Play(Script().ChooseMenu({"File", "Save As"}).Type((home.Path() / "photo").string() + "\n"));
  Select({10, 0, 20, 20});
  // Brings back the black of the second row from before the pattern covered it, but only in the
  // two selected cells.
  fill(FillKind::kSnapshot);
  ExpectPhoto({"rgrgr", "kkrgr"});
}

TEST_F(SelectAndFillTest, FillOffersPatternsOfItsOwnAfterThatOfTheUser) {
  const auto colorAt = [](LongPoint at) {
    return std::vector<int>{Photo().GetChannelRef(0)->GetPixel(at), Photo().GetChannelRef(1)->GetPixel(at),
                            Photo().GetChannelRef(2)->GetPixel(at)};
  };
  OpenPhoto({"kk"}, 100);
  Script script;
  const auto openFill = [&]() -> Script& { return script.ChooseMenu({"Effects", "Fill"}); };
  // Choosing a pattern and leaving with Escape must not make it the current one.
  Play(openFill().Click("Fill with").Click("A pattern").Click("Pattern").Click("Stars").Press(Key::kEscape));
  EXPECT_FALSE(CurrentPattern());

  openFill().Click("Fill with").Click("A pattern").Click("Pattern").Click("Stars");
  ExpectUndoAndRedo("Fill", script.Press(Key::kReturn));
  EXPECT_THAT(colorAt({2, 2}), testing::ElementsAre(0x1D, 0x2F, 0x5C));
  EXPECT_THAT(colorAt({33, 128 + 32}), testing::ElementsAre(0xF6, 0xD3, 0x65));

  OpenPhoto({"rg"});
  Play(script.ChooseMenu({"Edit", "Select All"}).ChooseMenu({"Effects", "Use as Pattern"}));
  OpenPhoto({"kkk"});
  // Return alone fills with a pattern, as in the fill before, and takes the one that the user has
  // made in the meantime.
  Play(openFill().Press(Key::kReturn));
  ExpectPhoto({"rgr"});
  // Stars is chosen for this fill only. The next one, again with Return alone, must go back to the
  // user's pattern.
  Play(openFill().Click("Pattern").Click("Stars").Press(Key::kReturn));
  Play(openFill().Press(Key::kReturn));
  ExpectPhoto({"rgr"});
}

TEST_F(SelectAndFillTest, WithAltFillAsksForTheColourAlsoOfTheSourceThatIsChosenAlready) {
  OpenPhoto({"r"});
  Script script;
  script.ChooseMenu({"Effects", "Fill"});
  for (const auto& [source, question] : {std::pair{"A colour", "Choose the colour to paint with"},
                                         {"The background colour", "Choose the background colour"}}) {
    // Escape closes only the question about the colour. The fill dialog stays open, so the next
    // round can use its menu and Cancel can end it at last.
    script.Click("Fill with").KeyDown(Key::kAlt).Click(platform::Named(source), kAlt).KeyUp(Key::kAlt);
    script.ExpectText(question).Press(Key::kEscape);
  }
  Play(script.Click("Cancel"));
}

TEST_F(SelectAndFillTest, TheSavedPhotoComesBackWhereItIsSelectedAlsoFromAGreyFile) {
  const std::filesystem::path file = home.Path() / "beach.jpg";
  for (const int components : {3, 1}) {
    ReplaceFileContents(file, jpeg::Encode(jpeg::MakePhoto(40, 30, components)));
    OpenPhoto({"r"});
    Play(Script().Press(platform::KeyFor('o'), kControl).Type(file.native()).Press(Key::kReturn));
    // A copy is needed, because the black fill overwrites the channel that it is compared with
    // later.
    const PixelBufferRef saved = Photo().GetChannelRef(1)->Clone();
    // Nothing is selected yet, so the whole photo turns black and the saved pixels can only come
    // from the file.
    NewFillCommand(kCmdFill, *ActiveImageView(), {}, FillKind::kBlack)->DoIt();
    Select({3, 4, 20, 25});
    NewFillCommand(kCmdFill, *ActiveImageView(), {}, FillKind::kSavedVersion)->DoIt();
    EXPECT_TRUE(Shows(*Photo().GetChannelRef(1), [&](LongPoint at) {
      return Inside({3, 4, 20, 25})(at) ? saved->GetPixel(at) : 0;
    }));
  }
}

TEST_F(SelectAndFillTest, TheSavedPhotoComesBackTurnedAsThisOneIs) {
  const std::filesystem::path file = home.Path() / "beach.jpg";
  ReplaceFileContents(file, jpeg::Encode(jpeg::MakePhoto(40, 30)));
  OpenPhoto({"r"});
  Play(Script().Press(platform::KeyFor('o'), kControl).Type(file.native()).Press(Key::kReturn));
  const auto fill = [](FillKind kind) { NewFillCommand(kCmdFill, *ActiveImageView(), {}, kind)->DoIt(); };
  // The turns add up: each starts from the result of those before it, and the saved photo has to
  // follow the whole sequence. Width and height differ, so a missed quarter turn cannot go
  // unnoticed.
  for (const char* turn :
       {"Turn Right", "Flip Left to Right", "Turn Upside Down", "Turn Left", "Flip Top to Bottom"}) {
    Play(Script().ChooseMenu({"Orientation", turn}));
    const PixelBufferRef turned = Photo().GetChannelRef(1)->Clone();
    fill(FillKind::kBlack);
    fill(FillKind::kSavedVersion);
    EXPECT_TRUE(AreChannelsEqual(Photo().GetChannelRef(1), turned)) << turn;
  }

  // As large as before, but a pixel lower.
  const LongPoint size = Photo().GetBounds().Size();
  // Adds a row at the top and then cuts one off at the bottom. The size is the old one again, yet
  // the pixels no longer lie where the file has them, and the fill has to refuse.
  NewCanvasSizeCommand(Photo(), size + LongPoint{1, 0}, Anchor::kBottom)->DoIt();
  NewCanvasSizeCommand(Photo(), size, Anchor::kTop)->DoIt();
  EXPECT_EQ(FailureCodeOf([&] { fill(FillKind::kSavedVersion); }), kErrSavedVersionSize);
}

TEST_F(SelectAndFillTest, EachLayerGetsItsOwnSavedPixelsBack) {
  OpenPhoto(NewLayeredDocument()->ImageData());
  Photo().GetFileHandler().SaveTo(home.Path() / "layers", GetFileFormatAt(kNativeFormatId)->CloneFormat(),
                                  SaveKind::kSaveAs);
  const auto saved = CopyOfDocument(Photo());
  TImageView& view = *ActiveImageView();
  // One layer goes and an empty one comes in, while the layers checked below keep the indexes they
  // have in the saved copy.
  NewDeleteLayerCommand(view, kMaskedLayer)->DoIt();
  NewAddLayerCommand(view, {.index = 1})->DoIt();
  const auto bringBack = [&](int layer) {
    Photo().ImageData()->SetTargetLayer(layer);
    // Black first, so that pixels which were never replaced cannot pass for saved ones.
    for (const FillKind kind : {FillKind::kBlack, FillKind::kSavedVersion})
      NewFillCommand(kCmdFill, view, {}, kind)->DoIt();
    return Photo().GetChannelRef(1);
  };
  for (const int layer : {kBackgroundLayer, kClippedLayer, kHiddenLayer, kOverhangingLayer}) {
    EXPECT_TRUE(AreChannelsEqual(bringBack(layer), saved->ImageData()->GetLayerChannelRef(layer, 1)))
        << layer;
  }
  // The saved file has a layer at index 1 too, but not this one. The fill must fail instead of
  // taking the pixels of whatever lies at that index.
  EXPECT_EQ(FailureCodeOf([&] { bringBack(1); }), kErrNotInSavedVersion);
}

TEST_F(SelectAndFillTest, APatternRepeatsAcrossTilesAndBeforeTheOrigin) {
  // The first period is tiny and repeats many times, the second is longer than the area below the
  // origin needs, so its seams fall at 400 and 650.
  for (const LongPoint period : {LongPoint{7, 3}, LongPoint{400, 650}}) {
    const PixelBufferRef tiled =
        TilePattern(*NewBufferOf(LongRect::OfSize(period), Noise(1)), {-9, -20, 450, 700});
    EXPECT_TRUE(Shows(*tiled, [&, noise = Noise(1)](LongPoint at) {
      // In C++ the remainder of a negative number is not positive, so nine periods are added
      // first. For a period of 3 and h = -20 this gives 7 % 3 = 1.
      return noise({(at.v + 9 * period.v) % period.v, (at.h + 9 * period.h) % period.h});
    }));
  }
}

}  // namespace
