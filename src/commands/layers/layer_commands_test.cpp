/*
 * Runs the layer commands on small generated documents and compares the pixels, names, order and
 * bounds that result. The fixture owns one document with a preview view on it; its helpers open
 * documents, float pixels and describe the layers, and each test calls DoIt, UndoIt or RedoIt on
 * the commands it makes, without posting them. One test draws random commands and checks the rules
 * they share, and the others pin down single rules with fixed numbers. Points are written down
 * first and then across, and rectangles as top, left, bottom, right.
 */
#include "commands/layers/layer_commands.h"

#include <gtest/gtest.h>

#include <cctype>
#include <random>

#include "commands/base/alternate_swap.h"
#include "commands/canvas/rotate_canvas.h"
#include "commands/layers/copy_layer.h"
#include "commands/layers/float_to_layer.h"
#include "commands/layers/layer_masks.h"
#include "commands/layers/layer_rules.h"
#include "commands/layers/matting.h"
#include "commands/layers/pixel_layer_target.h"
#include "commands/layers/placeholder.h"
#include "commands/layers/select_layer.h"
#include "commands/layers/transparency.h"
#include "commands/selection/deposit_floating.h"
#include "core/scope_guard.h"
#include "document/image/paint_colors.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "foundation/progress/abort.h"
#include "foundation/services.h"
#include "foundation/testing/recorded_alerts.h"
#include "framework/features/features.h"
#include "framework/testing/application_fixture.h"
#include "pixels/testing/test_pixels.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"

namespace {

class LayerCommands : public ApplicationFixture {
protected:
  ~LayerCommands() override { view.reset(); }

  void Open(std::unique_ptr<TImageDocument> photo) {
    // The view refers to the old document, so it must go before the assignment below destroys that
    // document.
    view.reset();
    document = std::move(photo);
    view = std::make_unique<TImageView>(*document, ViewRole::kPreview);
  }

  // A letter for each layer from the bottom up; a small one is grouped.
  void OpenLayers(const std::string& letters) {
    // The document starts with a layer of its own, which only serves as a base for the others and
    // is removed once they are in. The names are stored as capitals, so the case of a letter in
    // Letters() tells the grouping alone: "Ab" gives layers A and B, with B grouped to A.
    auto photo = NewNoiseDocument({4, 4});
    for (const char letter : letters) {
      AddNoiseLayer(*photo, letter, std::islower(letter) ? Grouping::kWithLayerBelow : Grouping::kAlone)
          .info.name = std::string(1, char(std::toupper(letter)));
    }
    photo->ImageData()->RemoveLayerAt(0);
    Open(std::move(photo));
  }

  // The inverse of OpenLayers: it reads the grouping from the list as it is now, so a test sees at
  // once when a move has released or caught a layer.
  std::string Letters() const {
    std::string letters;
    for (const LayerEntry& entry : Image().Layers()) {
      letters +=
          char(entry.IsGrouped() ? std::tolower(entry.layer->info.name[0]) : entry.layer->info.name[0]);
    }
    return letters;
  }

  // Gives each of the three colours and the shape mask a noise of its own, so a mixed-up channel
  // shows. The rectangle may reach beyond the canvas.
  void Float(const LongRect& rect) {
    ChannelSet colors;
    for (int slot = 0; slot < 3; ++slot) colors[slot] = NewBufferOf(rect, Noise(70 + slot));
    auto floating = MakeCounted<TFloatingImage>(colors);
    floating->shapeMask = NewBufferOf(rect, Noise(80));
    document->Selection().SwapFloating(floating);
  }

  // The command depends on the generator and the document alone, so a seed that fails can be
  // replayed. Cases 2 and 3 both move a layer, which makes moves twice as likely, and 18 falls to
  // the default. Many draws do not fit the document, such as removing a mask that is not there;
  // those commands may fail, and the caller expects it.
  std::unique_ptr<TImageCommand> RandomCommand(std::mt19937& random) {
    const auto below = [&](int end) { return int(random() % end); };
    const int layer = below(Image().CountLayers());
    switch (below(19)) {
      case 0: return NewAddLayerCommand(*view, {.index = layer, .content = NewLayerContent(below(3))});
      case 1: return NewDeleteLayerCommand(*view, layer);
      case 2:
      case 3: return NewMoveLayerCommand(*view, layer, below(Image().CountLayers()));
      case 4: return NewMergeVisibleCommand(*view, MergeInto(below(2)));
      case 5: return NewFlattenCommand(kCmdFlatten, *view, SelectionFate(below(2)));
      case 6: return NewLayerFromBackgroundCommand(*view, ProposeLayerFromBackground(*document));
      case 7: return NewSelectLayerCommand(*view, layer, {.showOnly = below(2) == 0});
      case 8: return NewAddLayerMaskCommand(*document, EditAfterwards::kAsBefore);
      case 9: return NewRemoveLayerMaskCommand(*document, layer, MaskFate(below(2)));
      case 10: return NewSetMaskDisabledCommand(*document, layer, MaskSwitch(below(2)));
      case 11:
        return NewCopyLayerCommand(kCmdCopyLayer, *view, layer, *view, {.offset = {below(9), -below(9)}});
      case 12: return NewFloatToLayerCommand(*view, {});
      case 13: return NewMoveFloatToLayerCommand(*view, layer);
      case 14: return NewDuplicateToLayerCommand(*view);
      case 15: return NewRemoveMatteCommand(*view, rows::Matte::kWhite);
      case 16: return NewDefringeCommand(*view, 1);
      case 17: return NewClearLayerCommand(*view, view->TargetChannels());
      default: return NewRotateCommand(*document, below(4) == 0 ? 1000 : kRightAngle);
    }
  }

  TImageData& Image() const { return *document->ImageData(); }
  // The three colours of the flattened image, without further channels. The clone keeps the pixels
  // as they are now, so that a later command cannot change what the test compares with.
  ChannelSet Look() const {
    ChannelSet colors = document->GetFlattenedChannels();
    colors.KeepMasked(ChannelMaskOfFirst(3));
    return colors.Clone();
  }

  // Declared before the view and so destroyed after it, since the view holds on to the document.
  std::unique_ptr<TImageDocument> document;
  std::unique_ptr<TImageView> view;
};

// Whatever the command, three things must hold: the merged image is fresh after each step, a
// failure leaves the document as it was, and Undo and Redo lead exactly to the states before and
// after. The document carries over from step to step, so later commands meet what earlier ones
// left behind.
TEST_F(LayerCommands, AnySequenceKeepsTheMergedImageFreshAndUndoesExactly) {
  int64_t now = 0;
  // How many more times the code may ask about cancelling before it hears yes. Below 0 the answer
  // stays no, because each question only counts further down.
  int looksLeft = -1;
  // Each reading moves the clock on by 100, so time passes for code that watches it without the
  // test having to wait.
  const ScopedValue clock(GetServices().ticks, [&] { return now += 100; });
  const ScopedValue escape(GetServices().isCancelRequested, [&] { return looksLeft-- == 0; });
  int done = 0;
  int cancelled = 0;
  for (uint32_t seed = 1; seed <= 30; ++seed) {
    std::mt19937 random(seed);
    Open(NewLayeredDocument({20, 30}, seed));
    // Links two layers, so that the random commands also meet a link group.
    Image().GetLayerRef(kMaskedLayer)->linkGroup = Image().GetLayerRef(kHiddenLayer)->linkGroup = 1;
    for (int step = 0; step < 10; ++step) {
      SCOPED_TRACE(testing::Message() << "seed " << seed << ", step " << step);
      // Floats before the copy is taken, so what floats belongs to the state that Undo has to
      // bring back. The corner lies between -5 and 14 either way, which often puts part of the 12
      // by 12 square beyond the canvas.
      if (random() % 3 == 0) Float(LongRect::At({int(random() % 20) - 5, int(random() % 20) - 5}, {12, 12}));
      const auto before = CopyOfDocument(*document);
      const auto command = RandomCommand(random);
      EndTimedOperation();
      looksLeft = random() % 3 == 0 ? int(random() % 4) : -1;
      const bool mayCancel = looksLeft >= 0;
      const auto failure = Protect([&] { command->DoIt(); });
      // Counts a failure only when the questions really ran out. With looksLeft at 2, two
      // questions hear no, the third hears yes and leaves -1; a command that fails earlier for
      // another reason leaves 0 or more.
      cancelled += failure && mayCancel && looksLeft < 0;
      // Comparing, Undo and Redo below must not be cancelled, so the countdown is switched off
      // first.
      looksLeft = -1;
      EndTimedOperation();
      // Checked before looking at the failure, since a command that gave up halfway must not leave
      // a stale merged image either.
      ASSERT_TRUE(IsMergedImageFresh(*document));
      if (failure) {
        // A command may refuse or be cancelled, but an error in the program itself is never an
        // acceptable outcome.
        ASSERT_NE(failure->code, kErrProgramError);
        ASSERT_TRUE(AreDocumentsEqual(*document, *before)) << "after the failure of " << command->Number();
        continue;
      }
      ++done;
      const auto after = CopyOfDocument(*document);
      command->UndoIt();
      ASSERT_TRUE(AreDocumentsEqual(*document, *before)) << "after the Undo of " << command->Number();
      ASSERT_TRUE(IsMergedImageFresh(*document));
      command->RedoIt();
      ASSERT_TRUE(AreDocumentsEqual(*document, *after)) << "after the Redo of " << command->Number();
      ASSERT_TRUE(IsMergedImageFresh(*document));
    }
  }
  // Of 300 steps, more than half must succeed and some must be cancelled; otherwise the checks
  // above would pass without having tested much.
  EXPECT_GT(done, 150);
  EXPECT_GT(cancelled, 3);
}

TEST_F(LayerCommands, MovingAndDeletingMendClippingGroups) {
  constexpr int kDelete = -1;
  // Read "AbcD", 0, 1 as: A moves above b, so b ends up at the bottom and stands alone, while c
  // now lies on A and stays grouped, giving "BAcD". Moved on to 2, A leaves both behind and they
  // are released: "BCAD". From 3, A would leave its group, so b and c go along, as in "DAbcE". A
  // layer dropped between a base and its group joins it ("Acb"), and deleting a base releases what
  // was clipped to it ("ACD").
  const struct {
    std::string before;
    int from;
    int to;
    std::string after;
  } cases[] = {
      {"ABCde", 2, 0, "CdeAB"},    {"AbcDE", 0, 3, "DAbcE"}, {"AbcD", 0, 2, "BCAD"},
      {"AbcD", 0, 1, "BAcD"},      {"AbC", 2, 1, "Acb"},     {"AbcD", 1, 3, "AcDB"},
      {"AbcD", 1, 2, "AcbD"},      {"Ab", 1, 0, "BA"},       {"ABcd", 1, kDelete, "ACD"},
      {"ABcd", 2, kDelete, "ABd"},
  };
  for (const auto& [before, from, to, after] : cases) {
    OpenLayers(before);
    // Held as a layer and not as an index, because the index may change while the target must stay
    // the same layer.
    const LayerRef target = Image().GetTargetLayerRef();
    (to == kDelete ? NewDeleteLayerCommand(*view, from) : NewMoveLayerCommand(*view, from, to))->DoIt();
    EXPECT_EQ(Letters(), after) << before << " " << from << " to " << to;
    EXPECT_EQ(Image().GetTargetLayerRef(), target);
  }
}

TEST_F(LayerCommands, MergingKeepsTheLookAndTheHiddenLayers) {
  Open(NewLayeredDocument());
  const ChannelSet look = Look();
  // Compared by identity below: the hidden layer itself must survive, not a copy of it.
  const LayerRef hidden = Image().GetLayerRef(kHiddenLayer);

  NewMergeVisibleCommand(*view, MergeInto::kNewLayer)->DoIt();
  EXPECT_EQ(Image().CountLayers(), 6);
  EXPECT_TRUE(AreChannelsEqual(Look(), look));

  // The layer made by the first merge is visible too, so it is merged along with the rest. Only
  // the background and the hidden layer remain, and deleting the latter makes the image flat.
  NewMergeVisibleCommand(*view, MergeInto::kLowestVisible)->DoIt();
  ASSERT_EQ(Image().CountLayers(), 2);
  EXPECT_EQ(Image().GetLayerName(0), "Background");
  EXPECT_EQ(Image().GetLayerRef(1), hidden);
  EXPECT_TRUE(AreChannelsEqual(Look(), look));

  NewDeleteLayerCommand(*view, 1)->DoIt();
  EXPECT_TRUE(document->IsFlat());
  EXPECT_TRUE(AreChannelsEqual(Look(), look));
}

TEST_F(LayerCommands, AFlatPhotoGetsABackgroundAndAtMost99Layers) {
  Open(NewNoiseDocument({2, 2}));
  while (CanAddLayer(view.get())) NewAddLayerCommand(*view)->DoIt();
  // The background counts towards the limit. The first command turns the photo into the background
  // and adds "Layer 1", so the top layer, at index 98, is "Layer 98".
  EXPECT_EQ(Image().CountLayers(), 99);
  EXPECT_EQ(Image().GetLayerName(0), "Background");
  EXPECT_EQ(Image().GetLayerName(98), "Layer 98");
  // Number 0 is still free, however high the other numbers have gone.
  EXPECT_EQ(ProposeLayerFromBackground(*document).name, "Layer 0");
  // The command checks the limit itself, so a caller that did not ask CanAddLayer gets a failure
  // and not a hundredth layer.
  EXPECT_EQ(FailureCodeOf([&] { NewAddLayerCommand(*view)->DoIt(); }), kErrTooManyLayers);
}

TEST_F(LayerCommands, APhotoWithoutColourChannelsGetsNoLayer) {
  const RecordedAlerts alerts;
  Open(NewNoiseDocument({2, 2}, 1, {ImageMode::kMultichannel, 8, 2}));
  const auto layer = MakeCounted<TLayer>();
  EXPECT_EQ(FailureCodeOf([&] { NewAddLayerCommand(*view)->DoIt(); }), kErrSilent);
  EXPECT_EQ(FailureCodeOf([&] { NewAddLayerCommandWithLayer(*view, layer)->DoIt(); }), kErrSilent);
  // One alert for each of the two ways to add a layer; the failures themselves are silent, so the
  // user is not told twice.
  EXPECT_EQ(alerts.shown.size(), 2u);
  EXPECT_TRUE(document->IsFlat());
}

TEST_F(LayerCommands, AnAppliedMaskLooksTheSameAndADiscardedOneLeavesTheTransparency) {
  for (const bool inverted : {false, true}) {
    Open(NewLayeredDocument());
    TLayer& layer = *Image().GetLayerRef(kMaskedLayer);
    layer.maskInverted = inverted;
    layer.info.opacity = 255;
    const ChannelSet look = Look();
    // A clone, because a mere reference could end up being compared with itself.
    const PixelBufferRef transparency = layer.channels[kTransparencySlot]->Clone();

    const auto apply = NewRemoveLayerMaskCommand(*document, kMaskedLayer, MaskFate::kApply);
    apply->DoIt();
    EXPECT_FALSE(layer.HasMask());
    EXPECT_TRUE(AreChannelsEqual(Look(), look));
    // Brings the mask and the old transparency back, so that discarding starts from the same layer
    // as applying did.
    apply->UndoIt();
    NewRemoveLayerMaskCommand(*document, kMaskedLayer, MaskFate::kDiscard)->DoIt();
    EXPECT_TRUE(AreChannelsEqual(layer.channels[kTransparencySlot], transparency));
  }
}

TEST_F(LayerCommands, WhatFloatsBeyondTheCanvasIsKeptUntilTheLayerIsPaintedOn) {
  // Ten by ten, like the canvas, but shifted up and left by 4, so only {0, 0, 6, 6} lies on the
  // canvas.
  constexpr LongRect kOverhanging = {-4, -4, 6, 6};
  Open(NewNoiseDocument({10, 10}));
  Float(kOverhanging);
  const ChannelSet look = Look();
  NewFloatToLayerCommand(*view, ProposeLayerForFloating(*document))->DoIt();
  EXPECT_TRUE(AreChannelsEqual(Look(), look));
  EXPECT_FALSE(document->Selection().HasSelection());
  EXPECT_EQ(Image().GetTargetLayerRef()->GetBounds(), kOverhanging);

  EXPECT_FALSE(NewDropAlternateCommandFor(*NewLayeredDocument(), ChannelMaskBit(3))) << "an alpha channel";
  // Drops what the layer keeps beyond the canvas, so the second half of the test starts without
  // it.
  NewDropAlternateCommand(*view)->DoIt();
  EXPECT_FALSE(Image().GetTargetLayerRef()->HasAlternate());

  Float(kOverhanging);
  NewLayerCommand(*document, OffCanvas::kKeep)->DoIt();
  EXPECT_EQ(Image().GetTargetLayerRef()->GetBounds(), kOverhanging);
  // The layer keeps the whole rectangle, but the selection left by depositing is cut to the
  // canvas.
  EXPECT_EQ(document->Selection().GetSelectionMask().rect, (LongRect{0, 0, 6, 6}));
}

TEST_F(LayerCommands, TurnsKeepWhatLiesBeyondTheCanvas) {
  Open(NewNoiseDocument({10, 20}));
  Float({-4, 2, 6, 8});
  NewFloatToLayerCommand(*view, {})->DoIt();
  const auto before = CopyOfDocument(*document);

  NewRotateCommand(*document, kRightAngle)->DoIt();
  // The canvas is 10 high and 20 wide. A quarter turn clockwise makes the columns 2 to 8 the rows,
  // and a row v becomes the column 10 - v: rows -4 to 6 give columns 4 to 14.
  EXPECT_EQ(Image().GetTargetLayerRef()->GetBounds(), (LongRect{2, 4, 8, 14}));
  NewRotateCommand(*document, -kRightAngle)->DoIt();
  EXPECT_TRUE(AreChannelsEqual(Image().GetTargetLayerRef()->alternate.channels,
                               before->ImageData()->GetTargetLayerRef()->alternate.channels));
  EXPECT_TRUE(AreChannelsEqual(document->GetMergedChannels(), before->GetMergedChannels()));
}

TEST_F(LayerCommands, ASlantedLayerGetsNoRimAndTheCornersHaveTheBackgroundColour) {
  Open(NewNoiseDocument({40, 40}));
  TLayer& black = AddSolidLayer(*document, 0, {10, 10, 30, 30});
  // Black inside the shape and white in the transparent part around it. If turning the layer mixed
  // in colours from under the transparency, its edge would turn grey.
  Paint(*black.channels[0], [](LongPoint at) {
    return LongRect{10, 10, 30, 30}.ContainsPoint(at) ? 0 : 255;
  });
  PaintColors().SetPaintColor(PaintColor::kBackground, ColorSpec::FromRGB8(10, 20, 30));

  NewRotateCommand(*document, 2000)->DoIt();
  const ChannelSet layer = Image().GetLayerChannels(1);
  // Where the layer is fully transparent, the expected value is the pixel itself, so any colour
  // passes; everywhere else, even at the faintest edge, it must be 0.
  EXPECT_TRUE(Shows(*layer[0], [&](LongPoint at) {
    return layer[kTransparencySlot]->GetPixel(at) == 0 ? layer[0]->GetPixel(at) : 0;
  }));
  // The corner uncovered by turning the bottom layer shows the second component of the background
  // colour set above.
  EXPECT_EQ(Image().GetLayerChannelRef(0, 1)->GetPixel({0, 0}), 20);
}

TEST_F(LayerCommands, DefringeRecoloursJustTheBandAndMattesAreDividedOut) {
  constexpr LongRect kShape = {5, 100, 300, 400};
  Open(NewNoiseDocument({320, 420}));
  TLayer& layer = AddSolidLayer(*document, 0, kShape);
  Paint(*layer.channels[0], Noise(9));
  NewDefringeCommand(*view, 2)->DoIt();
  // The shape shrinks to {7, 102, 298, 398}. Right and bottom lie just outside, so the last pixel
  // is {297, 397}, and MinusSides takes off 1 there before Pin. Each point outside must show the
  // nearest inner colour: {5, 100} that of {7, 102}.
  const LongRect inner = kShape.InsetByPoint({2, 2});
  EXPECT_TRUE(Shows(*layer.channels[0], [&](LongPoint at) {
    return Noise(9)(inner.MinusSides({0, 0, 1, 1}).Pin(at));
  }));

  // Around a hole, the band is as wide as steps down and across lead.
  Paint(*layer.channels[0], Noise(9));
  layer.channels[kTransparencySlot]->FillRect({150, 200, 151, 201}, 0);
  const auto keepsColor = [&](LongPoint at) { return layer.channels[0]->GetPixel(at) == Noise(9)(at); };
  NewDefringeCommand(*view, 3)->DoIt();
  // From the hole at {150, 200}, this point is 2 down and 2 across, 4 steps in all, and so beyond
  // a width of 3. The next one is 1 down and 2 across, 3 steps, and is recoloured.
  EXPECT_TRUE(keepsColor({152, 202}));
  EXPECT_FALSE(keepsColor({151, 202}));

  layer.channels[0]->Fill(100);
  layer.channels[1]->Fill(155);
  layer.channels[kTransparencySlot]->Fill(200);
  const auto black = NewRemoveMatteCommand(*view, rows::Matte::kBlack);
  black->DoIt();
  // Without black, 100 at a transparency of 200 is 100 * 255 / 200 = 127.5, rounded to 128. White
  // is taken out from the other end: 155 lies 100 below 255, which grows to 128 and leaves 127.
  EXPECT_EQ(layer.channels[0]->GetPixel({9, 9}), 128);
  black->UndoIt();
  NewRemoveMatteCommand(*view, rows::Matte::kWhite)->DoIt();
  EXPECT_EQ(layer.channels[1]->GetPixel({9, 9}), 127);

  layer.channels[kTransparencySlot]->Fill(0);
  // With nothing opaque left there is no colour to take, and the command fails instead of leaving
  // the layer as it is.
  EXPECT_EQ(FailureCodeOf([&] { NewDefringeCommand(*view, 1)->DoIt(); }), kErrNothingToSpread);
}

TEST_F(LayerCommands, ColoursSpreadAcrossAGapFromTheNearerSide) {
  Open(NewNoiseDocument({1, 8}));
  TLayer& layer = AddSolidLayer(*document, 0, {0, 0, 1, 8});
  Paint(*layer.channels[0], [](LongPoint at) { return uint8_t(at.h); });
  // Columns 2 to 5 are transparent, between the colours 1 and 6. Column 3 is 2 steps from column 1
  // and 3 from column 6, so it takes 1; column 4 is nearer to 6.
  layer.channels[kTransparencySlot]->FillRect({0, 2, 1, 6}, 0);
  ASSERT_TRUE(BleedColorsUnderTransparency(layer.channels));
  EXPECT_TRUE(
      Shows(*layer.channels[0], [](LongPoint at) { return std::array{0, 1, 1, 1, 6, 6, 6, 7}[at.h]; }));
}

TEST_F(LayerCommands, ACopyLandsOnTheDropPointOnlyInAPhotoOfAnotherSize) {
  const auto source = NewNoiseDocument({10, 10});
  TImageView sourceView(*source, ViewRole::kPreview);
  // In a photo of the same size the layer keeps its place and the drop point does not count. In
  // the larger one it is centred on the point: 3 and 20, each minus and plus 5, give {-2, 15, 8,
  // 25}.
  for (const auto& [side, place] : {std::pair{10, LongRect{0, 0, 10, 10}}, {30, {-2, 15, 8, 25}}}) {
    Open(NewNoiseDocument({side, side}));
    NewCopyLayerCommand(kCmdCopyLayer, sourceView, 0, *view, {.dropPoint = LongPoint{3, 20}})->DoIt();
    EXPECT_EQ(Image().GetTargetLayerRef()->GetBounds(), place);
    EXPECT_EQ(Image().GetLayerName(1), "Layer 1");
  }
}

TEST_F(LayerCommands, APhotoCoversItsPlaceholderButIsNeverEnlargedForIt) {
  // At 144 to the inch the placement doubles to {10, 20, 30, 40} in pixels, 20 by 20 around {20,
  // 30}. A photo of 40 by 160 is halved, to 20 by 80, which just covers it; one of 4 by 6 stays as
  // small as it is. A rotation of 90 swaps height and width around the same centre.
  const struct {
    LongPoint size;
    int16_t degrees;
    LongRect covered;
  } cases[] = {{{4, 6}, 0, {18, 27, 22, 33}},
               {{40, 160}, 0, {10, -10, 30, 70}},
               {{40, 160}, 90, {-20, 20, 60, 40}},
               {{4, 6}, 90, {17, 28, 23, 32}}};
  for (const auto& [size, degrees, covered] : cases) {
    Open(NewNoiseDocument({40, 60}));
    document->SetResolution(IntToFixed(144));
    AddNoiseLayer(*document, 5).placement = {
        .rect = {IntToFixed(5), IntToFixed(10), IntToFixed(15), IntToFixed(20)},
        .rotation = degrees,
        .captionText = {},
        .captionColor = {}};
    const auto before = CopyOfDocument(*document);
    // The source document is gone at the end of this line, so the command must hold all it needs
    // from it before DoIt.
    const auto command = NewCopyLayerIntoLayerCommand(*NewNoiseDocument(size), 0, *view, 1);
    command->DoIt();
    EXPECT_EQ(Image().GetLayerRef(1)->GetBounds(), covered) << size.h << " " << degrees;
    command->UndoIt();
    EXPECT_TRUE(AreDocumentsEqual(*document, *before));
  }
}

TEST_F(LayerCommands, APickedLayerIsDeletedOrEmptiedAndIsLetGoWhenAnotherBecomesTheTarget) {
  // The same hook that InstallLayerCommands sets; the test needs targets that work on pixel
  // layers.
  GetFeatures().Shared<LayerHooks>().makeTarget = NewPixelLayerTarget;
  const auto pick = [&]() -> TLayerTarget& {
    TLayerTarget& target = *EditTargetOf(*Image().GetTargetLayerRef());
    target.Activate(*view);
    return target;
  };
  OpenLayers("AB");
  TLayerTarget& top = pick();
  EXPECT_FALSE(top.CanBringForward());
  // The new layer becomes the target, which must let go of the picked one. Undo then makes the old
  // layer the target again, but pick() has to activate it anew.
  const auto add = NewAddLayerCommand(*view);
  add->DoIt();
  EXPECT_FALSE(top.ActiveView());
  add->UndoIt();

  pick().Cut(TLayerTarget::Timing::kNow);
  EXPECT_EQ(Letters(), "AB") << "nothing is cut that was not copied";
  pick().Clear(TLayerTarget::Timing::kNow);
  EXPECT_EQ(Letters(), "A");
  // The last layer cannot be deleted, so clearing it empties its pixels instead.
  pick().Clear(TLayerTarget::Timing::kNow);
  EXPECT_TRUE(Image().GetLayerRef(0)->GetBounds().IsEmpty());
}

}  // namespace
