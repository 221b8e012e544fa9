// The clipboard and drag and drop, with programs that we did not write.

#include <csignal>
#include <fstream>
#include <thread>

#include "codes/commands/clipboard.h"
#include "codes/exchange.h"
#include "codes/shell/preferences.h"
#include "commands/clipboard/clipboard_image.h"
#include "commands/convert/mode_change.h"
#include "document/shapes/draw_words.h"
#include "document/testing/layered_documents.h"
#include "document/testing/test_documents.h"
#include "document/view/image_view.h"
#include "exchange/transfer/drops.h"
#include "exchange/transfer/image_data_object.h"
#include "formats/testing/photo_files.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/window_list.h"
#include "platform/transfer/drag_and_drop.h"
#include "scenarios/testing/desktop_fixture.h"
#include "testing/printers.h"
#include "text/editing/picked_words.h"
#include "tools/base/tool_box.h"

namespace {

using testing::EndsWith;
using testing::Not;

// Plays the program on a desktop beside other processes, xclip and a GTK helper, and compares what
// they print with what our photos hold. Pictures, words and files travel both ways, by the
// clipboard and by dragging. The others act in their own time, so tests use WaitFor where a result
// may come late. A command that ends in a question is posted, so that Play is already running the
// script that answers it. Points are given as row and column, rectangles as top, left, bottom and
// right.
class OtherProgramsTest : public DesktopFixture {
protected:
  static constexpr int kSquare = 20;
  static constexpr LongPoint kBesideThePhotos = {620, 900};

  static std::string XClip(const std::string& type, const std::string& what) {
    // With -quiet xclip stays in the foreground, so the launched process itself owns the clipboard
    // for as long as it runs.
    return "xclip -quiet -selection clipboard -t " + type + " " + what;
  }
  static bool CanPaste() {
    // The menu state is cached. Without this update the answer would be the one from before the
    // clipboard changed owner.
    Application().UpdateMenusIfStale();
    return IsCommandEnabled(kCmdPaste);
  }
  static int CountLayers() { return Photo().ImageData()->CountLayers(); }

  // Each letter of the sketch becomes a square of scale pixels: {"rgb"} at 20 is a photo 60 wide
  // and 20 high.
  void StartWith(const Sketch& sketch, int scale = kSquare) {
    StartOnDesktop();
    OpenPhoto(sketch, scale);
  }
  // The first cell wholly, the second not at all, the third by half.
  void CopySoftSelection() {
    StartWith({"rgb"});
    const PixelBufferRef mask = NewConstantPixelBuffer(Photo().GetBounds(), 8, 255);
    mask->FillRect({0, kSquare, kSquare, 2 * kSquare}, 0);
    mask->FillRect({0, 2 * kSquare, kSquare, 3 * kSquare}, 128);
    Photo().Selection().SetSelection(mask);
    // The selection was set directly and not by a command, so the menus must be marked stale
    // before Copy is dispatched through them.
    InvalidateMenuState();
    ASSERT_TRUE(Application().DispatchMenuCommand(kCmdCopy));
  }
  // And with a window that takes it.
  const Neighbour& StartWithFileToDrag() {
    // The file must exist before the program starts, since it is named on the command line. The
    // space in its name shows up as %20 when the file is handed over.
    RunCommand(Gtk("save 'a b.bmp'"));
    StartOnDesktop({"-u", "a b.bmp"});
    WaitFor([] { return ActiveImageView() != nullptr; });
    SetCurrentTool(ToolId::kMove);
    return LaunchGtk("drop");
  }
  std::string FetchWithXClip(const std::string& type) {
    // The shell puts the bytes into a file, which the helper then describes as size and colours.
    // The picture is thus judged by a reader that is not ours.
    RunCommand(XClip(type, "-o >fetched"));
    return RunCommand(Gtk("describe fetched"));
  }
};

TEST_F(OtherProgramsTest, ACopyArrivesWithItsTransparencyAndOutlastsItsPhoto) {
  CopySoftSelection();
  // The photo is gone before anybody asks for the picture, so the clipboard must hold pixels of
  // its own.
  Application().DispatchMenuCommand(kCmdClose);
  // The mask travels as alpha: its 255, 0 and 128 arrive as ff, 00 and 80.
  EXPECT_EQ(FetchWithXClip("image/png"), "60x20 ff0000ff ffffff00 0000ff80\n");
  // The BMP arrives opaque, with the picture laid on white. Blue at 128 of 255 lets 127 of the
  // white through, hence 7f in red and green.
  EXPECT_EQ(FetchWithXClip("image/bmp"), "60x20 ff0000ff ffffffff 7f7fffff\n");
  EXPECT_EQ(RunCommand(Gtk("paste")), "60x20 ff0000ff ffffff00 0000ff80\n");
}

TEST_F(OtherProgramsTest, ThePreferencesCanKeepACopyInside) {
  CopySoftSelection();
  const auto turnOverPreference = [] {
    platform::Post([] { Application().DispatchMenuCommand(kCmdGeneralPreferences); });
    // More opens a second dialog on top of the first, which is why OK is clicked twice. The click
    // on the option toggles it, so the same steps turn it off and on again.
    Play(Script().Click("More").Click("Let other programs paste what I copy here").Click("OK").Click("OK"));
  };
  // Turning the option off also withdraws the copy already made, but only from others: our own
  // Paste stays enabled.
  turnOverPreference();
  EXPECT_EQ(RunCommand(Gtk("paste")), "nothing\n");
  EXPECT_TRUE(CanPaste());
  Application().DispatchMenuCommand(kCmdCopy);
  EXPECT_EQ(RunCommand(Gtk("paste")), "nothing\n");
  // Turning it on again offers the present copy at once, without another Copy.
  turnOverPreference();
  EXPECT_THAT(RunCommand(Gtk("paste")), testing::StartsWith("60x20"));
}

TEST_F(OtherProgramsTest, TheirPicturesArePastedAndTheirTextGreysPaste) {
  StartWith({"ggg"});
  RunCommand(Gtk("save theirs.png"));
  RunCommand(Gtk("save theirs.bmp"));
  // The photo beneath is green to tell the cases apart. The middle of the PNG is transparent and
  // leaves the green there, while the BMP brings white, which a sketch writes as a dot.
  const std::pair<std::string, Sketch> cases[] = {{XClip("image/png", "-i theirs.png"), {"rgb"}},
                                                  {XClip("image/bmp", "-i theirs.bmp"), {"r.b"}},
                                                  {Gtk("copy"), {"rgb"}}};
  for (const auto& [command, expected] : cases) {
    SCOPED_TRACE(command);
    Launch(command);
    // Launch does not wait for the other program to claim the clipboard, so Paste becomes
    // available some time later.
    WaitFor(CanPaste);
    Application().DispatchMenuCommand(kCmdPaste);
    ExpectPhoto(expected);
    Application().DispatchMenuCommand(kCmdUndo);
    ExpectPhoto({"ggg"});

    // Text takes the clipboard over, and Paste must be grey before the next round. Otherwise the
    // next wait for CanPaste would end at once on the picture of this round.
    Launch(XClip("UTF8_STRING", "-i display"));
    WaitFor([] { return !CanPaste(); });
  }
}

TEST_F(OtherProgramsTest, ABadPictureLeavesThePhotoAndOurClipboardAsTheyWere) {
  CopySoftSelection();
  // Kept to show at the end that the clipboard still holds this very view, and not one made from
  // the foreign data.
  const ClipboardViewRef ours = Clipboard().Current();
  RunCommand(Gtk("save cut.png"));
  // The signature and header chunk of a PNG end at byte 33, so 70 bytes still look like a PNG at
  // the start and fail only further on.
  std::filesystem::resize_file(home.Path() / "cut.png", 70);
  Launch(XClip("image/png", "-i cut.png"));
  // Here the foreign picture is merely known to be there. It is fetched and read by Paste, which
  // is where the alert comes from.
  WaitFor([] { return Clipboard().HasDataToImport(); });

  platform::Post([] { Application().DispatchMenuCommand(kCmdPaste); });
  ExpectNoChange(Script().ExpectText("is damaged").Click("OK"));
  EXPECT_EQ(Clipboard().Current(), ours);
}

// A question that waited for the answer would have given up, and Paste would stay greyed.
TEST_F(OtherProgramsTest, NothingWaitsForAFrozenOwner) {
  ProgramProcess& owner = LaunchGtk("copy").Process();
  // A stopped process still owns the clipboard but answers nothing. The program is started only
  // now, so its first question meets the silent owner.
  owner.Signal(SIGSTOP);
  StartWith({"ggg"});
  EXPECT_FALSE(CanPaste());
  // The owner wakes and answers the question asked earlier. No new copy is made, so Paste can come
  // alive only through that late answer.
  owner.Signal(SIGCONT);
  WaitFor(CanPaste);
}

TEST_F(OtherProgramsTest, APasteElsewhereIsMadeBesideOurLoopAndNotKept) {
  constexpr size_t kLength = 9 << 20;  // takes several pieces
  std::vector<std::thread::id> makers;
  // Notes the thread of each request. The commands below run one after the other, and the list is
  // read after both have ended.
  const auto make = [&] {
    makers.push_back(std::this_thread::get_id());
    return platform::TransferBytes(kLength, 'x');
  };
  StartOnDesktop();
  // The offer is replaced by one that ignores the view, so the empty view claimed next is enough
  // to put these bytes on the clipboard.
  Clipboard().conversions.offer = [&](const auto&) { return platform::TDataObject{{"image/png", make}}; };
  Clipboard().ClaimClipboard(std::make_shared<TClipboardView>());
  for (int times = 0; times < 2; ++times)
    EXPECT_EQ(RunCommand(XClip("image/png", "-o | wc -c")), std::to_string(kLength) + "\n");
  // Two requests make two calls, so the bytes were not kept after the first. Neither call ran on
  // the thread of this test.
  EXPECT_THAT(makers, testing::AllOf(testing::SizeIs(2), Not(testing::Contains(std::this_thread::get_id()))));
}

// So large that Qt would not hand it over while it ends.
TEST_F(OtherProgramsTest, WhatWasCopiedOutlastsTheProgramWhereTheDesktopCanKeepIt) {
  const Neighbour& manager = LaunchGtk("keep-clipboard");
  StartOnDesktop();
  // Noise hardly compresses, so the picture stays large as a PNG too. It is 2000 rows by 3000
  // columns, which the manager reports as 3000x2000.
  OpenPhoto(NewNoiseDocument({2000, 3000})->ImageData());
  Play(Script().ChooseMenu({"Edit", "Select All"}).ChooseMenu({"Edit", "Copy"}));
  platform::Post([] { Application().DispatchMenuCommand(kCmdQuit); });
  Play(Script().Click("Keep"));
  EXPECT_TRUE(platform::IsQuitting());
  EXPECT_THAT(manager.Output(), testing::HasSubstr("3000x2000"));
}

TEST_F(OtherProgramsTest, WhoeverIsToldThatTheCopyCanNotBeKeptMayStay) {
  Neighbour& manager = LaunchGtk("keep-clipboard");
  CopySoftSelection();
  // The manager must still be alive when the question comes up, or it would not be asked, and must
  // be gone before Keep is clicked. Waiting for the exit makes sure of the second.
  const auto endManager = [&] {
    manager.Process().Signal(SIGKILL);
    manager.Process().WaitForExit();
  };
  platform::Post([] { Application().DispatchMenuCommand(kCmdQuit); });
  Script script;
  script.ExpectText("Keep what you copied?").Do(endManager).Click("Keep");
  Play(script.ExpectText("could not be kept").Click("Stay"));
  // Stay calls off the quitting that the command had begun.
  EXPECT_FALSE(platform::IsQuitting());
}

TEST_F(OtherProgramsTest, ADroppedFileOpensOrBecomesALayer) {
  StartWith({"ggg", "ggg"}, 100);
  const TImageDocument& green = Photo();
  const LongPoint onPhoto = InPhoto({50, 250}).OnScreen();
  RunCommand(Gtk("save 'a b%.png'"));
  // The URI spells the space as %20 and the percent sign as %25. The file is found only if both
  // are decoded, and exactly once.
  LaunchGtk("drag-file file://" + home.Path().string() + "/a%20b%25.png");

  DragThrough({kInOtherWindow, onPhoto});
  WaitFor([] { return CountLayers() == 2; });
  // The pointer never rests quite.
  const LongRect bounds = green.ImageData()->GetTargetLayerRef()->GetBounds();
  EXPECT_EQ(bounds.Size(), (LongPoint{20, 60}));
  // The layer is centred on the drop: 20 by 60 pixels around row 50 and column 250 gives rows 40
  // to 60 and columns 220 to 280. One more column is allowed for the pointer.
  EXPECT_TRUE((LongRect{40, 220, 60, 281}).ContainsRect(bounds)) << testing::PrintToString(bounds);

  DragThrough({kInOtherWindow, kBesideThePhotos});
  WaitFor([] { return DocumentWindows().size() == 2; });
  EXPECT_THAT(Photo().GetTitle(), testing::StartsWith("a b%"));
}

TEST_F(OtherProgramsTest, ADroppedPictureOpensOrBecomesALayerAndLeavesTheClipboard) {
  CopySoftSelection();
  const ClipboardViewRef ours = Clipboard().Current();
  // This photo comes to the front and takes the first drop. The copied one stays open, so the last
  // drop makes the third window.
  OpenPhoto({"ggg"}, kSquare);
  const LongPoint onPhoto = InPhoto({10, 30}).OnScreen();
  LaunchGtk("drag-image");

  DragThrough({kInOtherWindow, onPhoto});
  WaitFor([] { return CountLayers() == 2; });
  // The transparent middle shows the green of the photo. Opened by itself further down, the same
  // picture shows white there.
  ExpectPhoto({"rgb"});

  DragThrough({kInOtherWindow, kBesideThePhotos});
  WaitFor([] { return DocumentWindows().size() == 3; });
  ExpectPhoto({"r.b"});
  // The picture came without a file, so the new photo counts as unsaved from the start.
  EXPECT_TRUE(Photo().NeedsSaving());
  EXPECT_EQ(Clipboard().Current(), ours);
}

TEST_F(OtherProgramsTest, WhoeverOnlyWantsToMoveAPictureKeepsIt) {
  StartOnDesktop();
  const Neighbour& other = LaunchGtk("give-away");
  DragThrough({kInOtherWindow, kBesideThePhotos});
  // The window and the other program's report come in no fixed order, so both are awaited.
  WaitFor([&] { return DocumentWindows().size() == 1 && other.Output() != "ready\n"; });
  // The source is told that the drop was a copy, and so has no cause to delete its picture.
  EXPECT_EQ(other.Output(), "ready\ncopy\n");
}

TEST_F(OtherProgramsTest, ALayerIsDraggedOutOrComesBack) {
  StartWith({"ggg"}, 80);
  AddSolidLayer(Photo(), 0, {20, 20, 60, 60});
  // The layer was added behind the back of the commands, so the display has to be refreshed by
  // hand before it can be dragged.
  Photo().RefreshLayerDisplays();
  Photo().InvalidateAll();
  SetCurrentTool(ToolId::kMove);
  const LongPoint onLayer = InPhoto({40, 40}).OnScreen();
  const Neighbour& other = LaunchGtk("drop");

  // Escape is pressed on the way, and the pause lets it take effect. The other window must receive
  // nothing.
  DragThrough({onLayer, kInOtherWindow}, "key Escape sleep 0.3");
  EXPECT_EQ(other.Output(), "ready\n");
  DragThrough({onLayer, kInOtherWindow});
  WaitFor([&] { return other.Output() != "ready\n"; });
  // Only the layer goes out, at its own 40x40 and not at the 240x80 of the photo.
  EXPECT_EQ(other.Output(), "ready\n40x40 000000ff 000000ff\n");
  ExpectPhoto({"kgg"});

  // Out and back in one drag is an ordinary move: from column 40 to 200 the layer shifts by 160
  // pixels, from the first cell into the third.
  DragThrough({onLayer, kInOtherWindow, InPhoto({40, 200}).OnScreen()});
  WaitFor([] { return SketchOf(Photo(), 80) == Sketch{"ggk"}; });
}

TEST_F(OtherProgramsTest, WordsAreDraggedOutAsTextAndStayWhereTheyWere) {
  StartWith({"..."}, 100);
  TextFields fields;
  fields.wording.text = "Dear Zoë";
  const TextItemRef words = TRealTextItem(fields).CentredOn({50, 150}, Photo().Resolution());
  AddAndPick(kCmdPaste, *ActiveImageView(), words);
  // Leaving the photo starts as a move of the words, so their place is noted here to show that it
  // is restored after the drop.
  const TPathList before = PathsOf(Photo());

  const Neighbour& other = LaunchGtk("drop");
  DragThrough({InPhoto({50, 150}).OnScreen(), kInOtherWindow});
  WaitFor([&] { return other.Output() != "ready\n"; });
  EXPECT_EQ(other.Output(), "ready\nDear Zoë\n");
  WaitFor([&] { return PathsOf(Photo()) == before; });
}

TEST_F(OtherProgramsTest, AnUnchangedPhotoIsDraggedOutAsItsFile) {
  const Neighbour& other = StartWithFileToDrag();
  DragThrough({InPhoto({10, 30}).OnScreen(), kInOtherWindow});
  WaitFor([&] { return other.Output() != "ready\n"; });
  const std::string asFile = other.Output();
  EXPECT_THAT(asFile, EndsWith("/a%20b.bmp\n"));

  // Writing the file anew makes it differ in age from the one that was opened, whatever its
  // content, and the program must ask before handing it over.
  RunCommand(Gtk("save 'a b.bmp'"));  // perhaps another picture
  // Launched without waiting for its end, since the question has to be answered while the drag is
  // under way.
  Launch(DragCommand({InPhoto({10, 30}).OnScreen(), kInOtherWindow}));
  Play(Script().ExpectText("Save “a b.bmp” first?").Click("Cancel"));
  EXPECT_EQ(other.Output(), asFile);
}

TEST_F(OtherProgramsTest, AChangedPhotoIsSavedBeforeItsFileIsHandedOver) {
  const Neighbour& other = StartWithFileToDrag();
  Photo().Properties().caption.emplace().text = "Ann";  // for which a BMP has no place
  // The caption was set directly, so the change has to be recorded by hand. Without it the photo
  // would count as unchanged and be handed over without a question.
  Photo().Safety().Change();
  Launch(DragCommand({InPhoto({10, 30}).OnScreen(), kInOtherWindow}));
  Play(Script().ExpectText("Save your changes").Click("Save"));
  WaitFor([&] { return other.Output() != "ready\n"; });
  EXPECT_THAT(other.Output(), EndsWith("/a%20b.bmp\n"));
  // Saving for the drag counts as a real save: the present state is the one on disk.
  EXPECT_FALSE(Photo().Safety().IsNewerThan(Photo().Safety().Home()));
}

using OfferedImageTest = EditorFixture;

// A clipboard manager asks that late.
TEST_F(OfferedImageTest, EveryModeIsRenderedAsItLooksAfterTheProgramHasEnded) {
  using enum ImageMode;
  for (const ImageMode mode : {kBitmap, kGreyscale, kIndexed, kRGB, kCMYK, kLab}) {
    ConvertDocumentMode(OpenPhoto({"k.k"}), {mode});
    const PixelBufferRef mask = NewConstantPixelBuffer(Photo().GetBounds(), 8, 255);
    mask->FillRect({0, 20, 10, 30}, 128);
    Photo().Selection().SetSelection(mask);
    const platform::TDataObject offer = OfferImage(*NewClipboardImageView(*ActiveImageView()));
    // The program's documents are gone before a format is rendered, so the offer must carry all it
    // needs.
    Abandon();

    for (const platform::OfferedFormat& format : offer) {
      SCOPED_TRACE(format.type + " of mode " + std::to_string(static_cast<int>(mode)));
      const ChannelSet seen = ReadOfferedImage(format.render())->GetFlattenedChannels().Clone();
      EXPECT_NEAR(seen[0]->GetPixel({5, 5}), 0, 2);
      EXPECT_NEAR(seen[0]->GetPixel({5, 15}), 255, 2);
      // Black at 128 of 255 over white gives 127. The tolerance of 2 leaves room for rounding in
      // the colour conversions.
      EXPECT_NEAR(seen[0]->GetPixel({5, 25}), 127, 2);
    }
  }
}

// What a drop does, without the desktop.
class DropsTest : public EditorFixture {
protected:
  // The drop is captured by value, because it is taken later, from the loop, when the caller's own
  // may be gone.
  static void PostDrop(platform::Drop drop) {
    platform::Post([drop] { TakeDrop(drop); });
  }
};

TEST_F(DropsTest, ALargePhotoIsMadeToFitAndUndoneInOneStep) {
  const std::filesystem::path file = home.Path() / "red.bmp";
  ASSERT_EQ(RunTool("gm convert -size 400x400 xc:red " + Quoted(file)).exitCode, 0);
  OpenPhoto({"gggg", "gggg", "gggg", "gggg"});
  const auto drop = [&] { TakeDrop({InPhoto({10, 30}).OnScreen(), {file, "/second/is/ignored"}}); };
  ExpectUndoAndRedo("Add Photo", Script().Do(drop));
  // The photo is 40 by 40 and the picture 400 by 400. It shrinks to 20 by 20 around row 10 and
  // column 30, which fills the upper right quarter.
  ExpectPhoto({"ggrr", "ggrr", "gggg", "gggg"});
}

TEST_F(DropsTest, WhatIsNoPictureGetsOneAlert) {
  const std::filesystem::path text = home.Path() / "letter.png";
  std::ofstream(text) << "Dear friend, this is no picture.";
  OpenPhoto({"gg"});
  const LongPoint onPhoto = InPhoto({5, 5}).OnScreen();
  // In turn: a file with a misleading name, a drop with nothing in it, a promised picture without
  // bytes, one broken byte, and a broken BMP beside the photo, where it would have opened a
  // window.
  const std::pair<platform::Drop, std::string> cases[] = {
      {{onPhoto, {text}}, "letter.png"},
      {{onPhoto}, "only a link"},
      {{onPhoto, {}, "image/png"}, "did not hand over"},
      {{onPhoto, {}, "image/png", {1}}, "is damaged"},
      {{{-50, -50}, {}, "image/bmp", {'B', 'M', 255, 255, 255, 255}}, "is damaged"}};
  for (const auto& [drop, words] : cases) {
    PostDrop(drop);
    ExpectNoChange(Script().ExpectText(words).Click("OK"));
  }
  EXPECT_EQ(DocumentWindows().size(), 1u);
}

}  // namespace
