// Selecting, filling, moving and sizing where it is hard: in every kind of photo, with too little memory, and
// with Escape pressed half-way.

#include <functional>

#include "app/testing/editor_fixture.h"
#include "codes/commands/canvas.h"
#include "codes/commands/fill.h"
#include "codes/commands/selection.h"
#include "codes/tools/selection.h"
#include "commands/canvas/resize_commands.h"
#include "commands/clipboard/clipboard_image.h"
#include "commands/clipboard/paste.h"
#include "commands/fill/fill_commands.h"
#include "commands/selection/clear.h"
#include "commands/selection/float_selection.h"
#include "commands/selection/modify_selection.h"
#include "commands/selection/selection_change.h"
#include "commands/selection/selection_channels.h"
#include "commands/transform/move_command.h"
#include "commands/transform/transform_content.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "foundation/progress/abort.h"
#include "foundation/testing/hostile_disk.h"
#include "pixels/masks/wand.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/testing/test_pixels.h"
#include "testing/temporary_folder.h"
#include "tools/base/tool_box.h"
#include "tools/fill/bucket_tool.h"
#include "tools/fill/gradient_fill.h"
#include "tools/type/text_mask.h"
#include "tools/type/type_paste.h"

namespace {

// Puts the same pieces of work through trying conditions and compares whole documents before and
// after. A step only posts its command; the fixture then runs the queue at once, so a failure
// comes out where the test can catch it. On this rest a helper that presses Escape at a chosen
// moment and one that undoes and redoes. Several tests shrink the virtual memory, which is shared
// by the whole process, or limit the size of files to play a full disk.
struct HardStep {
  const char* name;
  std::function<void(TImageView&)> post;
};

void PostWandClick(TImageView& view) {
  const TImageDocument& photo = view.Document();
  const SampledImage image = {.mode = photo.Mode(),
                              .bounds = photo.GetBounds(),
                              .channels = photo.GetChannels(),
                              .tested = view.TargetChannels()};
  // So wide a tolerance takes in nearly all of the noise, which makes for a large and ragged mask.
  const WandOptions options = {.tolerance = 240, .antiAlias = AntiAlias::kYes};
  PostSelectionChange(kCmdWand, view, {SelectionMode::kNew, NewWandMask(image, {5, 5, 6, 6}, options)});
}

void PostDistortion(TImageView& view) {
  RealQuad corners = QuadFromRect(PieceToTransform(view).bounds);
  // Moving one corner alone makes this a true distortion, which no shift or change of size could
  // give.
  corners[2] += {4, 7};
  const LayerRef layer = view.Document().ImageData()->GetTargetLayerRef();
  // The work goes to the layer itself or to the selected piece, whichever the view would
  // transform.
  PostEvent(TransformsLayer(view) ? NewTransformLayerCommand(view, layer, corners)
                                  : NewFreeTransformCommand(view, corners));
}

const HardStep kWandStep = {"wand", PostWandClick};
// The radius follows the photo: 137 for a width of 1100, 3 for one of 30.
const HardStep kFeatherStep = {
    "feather", [](TImageView& view) {
      PostEvent(NewFeatherSelectionCommand(view, view.Document().GetBounds().Width() / 8));
    }};
const HardStep kMoveStep = {"move", [](TImageView& view) { PostMove(view, {{3, -11}}); }};
const HardStep kDistortStep = {"distort", PostDistortion};
// Shrinks one way and grows the other: 900 by 1100 becomes 450 by 1103.
const HardStep kResizeStep = {
    "resize", [](TImageView& view) {
      const LongPoint size = view.Document().GetBounds().Size();
      PostEvent(NewResizeCommand(view.Document(), {{size.v / 2, size.h + 3}, IntToFixed(72)}));
    }};
const HardStep kBucketStep = {"bucket", [](TImageView& view) {
                                PostEvent(NewBucketFillCommand(view, {5, 5}, {.tolerance = 240}, {}));
                              }};
const HardStep kGradientStep = {
    "gradient", [](TImageView& view) {
      PostEvent(NewGradientFillCommand(view, PresetGradient(view.Document(), GradientDirection::kOutward)));
    }};
// Showing layers reduced takes more working memory than these tests leave.
const HardStep kPasteStep = {
    "paste", [](TImageView& view) {
      view.SetMagnification(1, WindowSizing::kFitToImage);
      const auto other = NewNoiseDocument({801, 901}, 2);
      PostEvent(NewPasteLayerCommand(view, NewClipboardImageView(*other), {.newLayer = AddLayerRequest{}}));
    }};
const HardStep kLetteringStep = {
    "lettering", [](TImageView& view) {
      view.SetMagnification(1, WindowSizing::kFitToImage);
      PostEvent(NewTypePasteCommand(view, NewTextMaskSource({.text = "Hi", .size = 800}, 1, {800, 50})));
    }};

class HardCasesTest : public EditorFixture {
protected:
  // The small budgets that tests set would otherwise last into the next test.
  ~HardCasesTest() override { InitVirtualMemory(ConfiguredVirtualMemory()); }

  static void SelectSoftly() {
    // Noise as a mask selects most pixels only in part. The border of 3 rows and 5 columns stays
    // unselected.
    Photo().Selection().SetSelection(NewBufferOf(Photo().GetBounds().InsetByPoint({3, 5}), Noise(9)));
  }

  static void Perform(const HardStep& step) {
    step.post(*ActiveImageView());
    Application().PerformQueuedCommands();
  }

  // Escape is down when the work looks for it for this time. Answers whether it came to that.
  static bool PerformWithEscape(const HardStep& step, int look) {
    Services& services = GetServices();
    int64_t now = 0;
    // Each reading of the clock moves it on by 6, so how often the work looks for Escape depends
    // on its own course and not on the speed of the machine. The counter is declared first because
    // it must outlive this function.
    const ScopedValue ticks(services.ticks, decltype(services.ticks)([&] { return now += 6; }));
    const ScopedValue inFront(services.isInFront, decltype(services.isInFront)([] { return true; }));
    // True just once: with look at 4, three looks find nothing and the fourth finds Escape.
    const ScopedValue escape(services.isCancelRequested,
                             decltype(services.isCancelRequested)([&] { return --look == 0; }));
    // Ended before and after, so that no time carries over from one operation to another.
    EndTimedOperation();
    const auto failure = Protect([&] { Perform(step); });
    // Giving up is the one failure allowed here; running out of memory, say, would fail the test.
    EXPECT_TRUE(!failure || failure->IsCancel());
    EndTimedOperation();
    // Still above zero when the work was done before looking that often.
    return look <= 0;
  }

  void ExpectExactUndo(const HardStep& step) {
    SCOPED_TRACE(step.name);
    // Settles what was done earlier, so that the undo below concerns this step alone.
    Photo().CommitLastCommand();
    const auto before = CopyOfDocument(Photo());
    Perform(step);
    const auto after = CopyOfDocument(Photo());
    // A step that did nothing would pass the checks below without proving anything.
    ASSERT_FALSE(AreDocumentsEqual(*after, *before));
    EXPECT_TRUE(IsMergedImageFresh(Photo()));
    // The undo command goes to and fro: it undoes, redoes and undoes again. The photo is thus left
    // as it was found, ready for the next step.
    for (const TImageDocument* expected : {before.get(), after.get(), before.get()}) {
      ActiveImageView()->HandleCommand(kCmdUndo);
      Application().PerformQueuedCommands();
      ASSERT_TRUE(AreDocumentsEqual(Photo(), *expected));
      EXPECT_TRUE(IsMergedImageFresh(Photo()));
    }
  }

  TemporaryFolder scratch_;
};

TEST_F(HardCasesTest, LongWorkHeedsEscapeAndNeedsLittleMemory) {
  const auto open = [&] {
    OpenPhoto(NewNoiseDocument({900, 1100})->ImageData());
    SelectSoftly();
  };
  for (const HardStep& step : {kWandStep, kFeatherStep, kMoveStep, kDistortStep, kResizeStep, kBucketStep,
                               kGradientStep, kLetteringStep}) {
    SCOPED_TRACE(step.name);
    // The result with ordinary memory is the measure for the one with little. Memory is set before
    // the photo is opened, so that its pixels are stored under that budget.
    InitVirtualMemory(ConfiguredVirtualMemory());
    open();
    Perform(step);
    const auto expected = CopyOfDocument(Photo());

    // 2 MiB, too little for this photo, as the scratch files show.
    InitVirtualMemory({.budget = 2 << 20, .scratchFolders = {scratch_.Path()}});
    open();
    EXPECT_GT(TVirtualMemory::Current()->GetVMUsage().inScratchFiles, 0);
    const auto before = CopyOfDocument(Photo());
    int look = 1;
    // Escape comes at look 1, 2, 4 and so on, and each time the photo must be untouched. The first
    // run that ends before its look is the complete one, and its result is compared below.
    for (; PerformWithEscape(step, look); look *= 2) {
      ASSERT_TRUE(AreDocumentsEqual(Photo(), *before)) << "Escape at look " << look;
      ASSERT_FALSE(Photo().NeedsSaving());
    }
    // Escape was thus heeded at the first look and at the second.
    EXPECT_GT(look, 2);
    EXPECT_TRUE(AreDocumentsEqual(Photo(), *expected));
  }
  EXPECT_TRUE(reportedAlerts.empty());
}

TEST_F(HardCasesTest, ASoftPieceIsNotMovedInAPhotoWithSixteenBits) {
  Start();
  OpenPhoto(NewNoiseDocument({300, 400}, 1, {ImageMode::kGreyscale, 16, 1})->ImageData());
  SelectSoftly();
  const auto before = CopyOfDocument(Photo());
  SetCurrentTool(ToolId::kMove);
  const LongPoint middle = {150, 200};
  // The drag begins inside the selection, so it takes hold of the selected piece.
  Play(Script().Drag(InPhoto(middle), InPhoto(middle + LongPoint{40, 40})).ExpectText("16 bits").Click("OK"));
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
}

TEST_F(HardCasesTest, ARedoThatFindsTheDiskFullChangesNothingAndIsToldOnce) {
  Start();
  InitVirtualMemory({.budget = 2 << 20, .scratchFolders = {scratch_.Path()}});
  OpenPhoto(NewNoiseDocument({900, 1100})->ImageData());
  Perform(kPasteStep);
  const auto after = CopyOfDocument(Photo());
  Script script;
  Play(script.Press(platform::KeyFor('z'), kControl));
  // Copied while the disk still has room.
  const auto before = CopyOfDocument(Photo());
  {
    // No file can grow while this stands, so the redo finds nowhere to put its pixels.
    const FileSizeLimit fullDisk(0);
    Play(script.Press(platform::KeyFor('z'), kControl).ExpectText("not enough room").Click("OK"));
  }
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
  // The failed redo must not be used up: the same keys bring the layer back once there is room.
  Play(script.Press(platform::KeyFor('z'), kControl));
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *after));
}

TEST_F(HardCasesTest, LiftingASelectionChangesNothingWhereverTheDiskIsFull) {
  Start();
  InitVirtualMemory({.budget = 2 << 20, .scratchFolders = {scratch_.Path()}});
  OpenPhoto(NewNoiseDocument({900, 1100})->ImageData());
  SelectSoftly();
  const auto before = CopyOfDocument(Photo());
  bool wasLifted = false;
  // The room grows by 256 KiB a round, so the lifting fails at a later point each time, until it
  // succeeds and ends the loop.
  for (int64_t room = 0; !wasLifted; room += 256 << 10) {
    const FileSizeLimit fullDisk(room);
    wasLifted = !Protect([] { PieceToTransform(*ActiveImageView()); });
    // Holds for the last round as well: lifting alone does not alter the photo.
    ASSERT_TRUE(AreDocumentsEqual(Photo(), *before)) << room;
  }
}

TEST_F(HardCasesTest, APhotoThatThereWasNoRoomToDrawIsDrawnOnceAnotherHasClosed) {
  OpenPhoto({"r"}, 10);
  InitVirtualMemory({.budget = 2 << 20, .scratchFolders = {scratch_.Path()}});
  TImageDocument& photo = OpenPhoto(NewNoiseDocument({900, 1100})->ImageData());
  AddSolidLayer(photo, 90, photo.GetBounds()).info.opacity = 128;
  TImageView& view = *ActiveImageView();
  view.SetMagnification(1, WindowSizing::kFitToImage);
  // Takes a copy, since the window's own picture changes as it is painted.
  const auto shown = [&] { return platform::Image(view.ImageWindow().PlatformWindow().Content()); };
  Settle();
  {
    const FileSizeLimit fullDisk(0);
    // The new opacity calls for a new picture, for which there is no room.
    photo.ImageData()->GetLayerRef(1)->info.opacity = 20;
    photo.RefreshLayerDisplays();
    Play(Script().ExpectText("not enough room").Click("OK"));
    Settle();
    // A photo closes while the disk is still full, which cannot help; the one closed further down,
    // with room again, must bring the new picture.
    OpenPhoto({"r"}, 10);
    Play(Script().ChooseMenu({"File", "Close"}));
  }
  ASSERT_EQ(&Photo(), &photo);
  const platform::Image during = shown();
  OpenPhoto({"r"}, 10);
  Play(Script().ChooseMenu({"File", "Close"}));
  Settle();
  EXPECT_FALSE(shown() == during);
}

TEST_F(HardCasesTest, EveryKindOfPhotoIsUndoneExactly) {
  // These need no selection. The other list is tried only where there is one.
  const HardStep always[] = {
      kMoveStep,
      kResizeStep,
      {"margin",
       [](TImageView& view) {
         // A photo of 20 by 30 loses 5 rows and gains 11 columns, so cutting and adding are undone
         // together.
         PostEvent(NewCanvasSizeCommand(view.Document(), {15, 41}, Anchor::kMiddle));
       }},
      {"fill", [](TImageView& view) { PostEvent(NewFillCommand(kCmdFill, view, {}, FillKind::kBlack)); }}};
  const HardStep withSelection[] = {
      kFeatherStep,
      {"clear", PostClearCommand},
      {"copy",
       [](TImageView& view) {
         PostMove(view, {{-5, 3}, MoveKind::kCopy});
       }},
      {"move outline",
       [](TImageView& view) {
         PostMove(view, {{1, 3}, MoveKind::kOutline});
       }},
      {"flip", [](TImageView& view) { view.HandleCommand(kCmdFlipHorizontal); }},
      {"turn", [](TImageView& view) { view.HandleCommand(kCmdRotateRight); }},
      {"outline",
       [](TImageView& view) { PostEvent(NewStrokeSelectionCommand(view, 3, StrokeLocation::kCentre, {})); }}};

  std::vector<ImageDataRef> images;
  for (const ChannelLayout& layout : {ChannelLayout{ImageMode::kBitmap, 1, 1},
                                      {ImageMode::kIndexed, 8, 1},
                                      {ImageMode::kGreyscale, 8, 2},
                                      {ImageMode::kCMYK, 8, 4},
                                      {ImageMode::kLab, 8, 3}}) {
    images.push_back(NewNoiseDocument({20, 30}, 1, layout)->ImageData());
  }
  for (const int target : {kBackgroundLayer, kMaskedLayer, kOverhangingLayer}) {
    const ImageDataRef image = images.emplace_back(NewLayeredDocument()->ImageData());
    image->SetTargetLayer(target);
    // With the background as target the linked pair stays out of it; with either of the pair, the
    // other is concerned too.
    for (const int linked : {kMaskedLayer, kOverhangingLayer}) image->GetLayerRef(linked)->linkGroup = 1;
  }

  const auto expectAll = [&](const char* state) {
    SCOPED_TRACE(state);
    for (const HardStep& step : always) ExpectExactUndo(step);
    // Left out for the bitmap, which has one bit to a pixel.
    if (Photo().Depth() == 8) ExpectExactUndo(kDistortStep);
    if (!Photo().Selection().HasSelection()) return;
    for (const HardStep& step : withSelection) ExpectExactUndo(step);
  };
  // Each state builds on the one before, in the same photo: the steps tried in between are undone
  // again, while those performed outright stay.
  for (int index = 0; const ImageDataRef& image : images) {
    SCOPED_TRACE("photo " + std::to_string(index++));
    OpenPhoto(image);
    expectAll("nothing selected");
    SelectSoftly();
    expectAll("a soft selection");
    // The selection begins at column 5 and goes 11 to the left, so the floating piece hangs 6
    // columns over the edge.
    Perform(kMoveStep);
    expectAll("floating over the edge");
    if (Photo().Depth() == 8) {
      const HardStep enter = {"quick mask", PostEnterQuickMask};
      ExpectExactUndo(enter);
      // The check before has undone the quick mask, so it is entered once more, this time to stay.
      Perform(enter);
      expectAll("in the quick mask");
      ExpectExactUndo({"leaving it", PostExitQuickMask});
    }
    Settle();
  }
  EXPECT_TRUE(reportedAlerts.empty());
}

TEST_F(HardCasesTest, LinkedLayersMoveTogether) {
  OpenPhoto({"rrr"}, 10);
  AddSolidLayer(Photo(), 0, {0, 0, 10, 10}).linkGroup = 1;
  AddSolidLayer(Photo(), 255, {0, 10, 10, 20}).linkGroup = 1;
  Photo().InvalidateAll();
  // Black goes from the first cell to the second and white from the second to the third, which
  // bares the red of the first. Had only one layer moved, the cells would not read so.
  PostMove(*ActiveImageView(), {{0, 10}});
  Settle();
  ExpectPhoto({"rk."});
}

}  // namespace
