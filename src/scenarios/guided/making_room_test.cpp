// What becomes of a photo with changes when it is closed, or must make room for something new.

#include <functional>
#include <string>
#include <vector>

#include "app/testing/editor_fixture.h"
#include "codes/product/buttons.h"
#include "commands/convert/mode_change.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "foundation/files/paths.h"
#include "foundation/testing/hostile_disk.h"
#include "framework/application/application_base.h"
#include "framework/windows/window_list.h"
#include "product/activities/activity.h"
#include "product/controller/product_app.h"
#include "product/controller/sections.h"
#include "product/controls/strip.h"
#include "product/galleries/thumbnails/thumb_entry.h"
#include "product/hold/hold_folder.h"

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

// Sends changed photos down every listed road out of the editor and checks what is asked, what the
// answer does and what is left. A Road adds its steps to a script, after which the test adds the
// expected question and its answer and plays the whole. AllRoads lists the roads that close the
// photo, and EveryRoad appends one that merges it and one that holds it. Between two roads the
// activity has to be ended, and after Exit the program has to be started again before another
// photo can follow.
class MakingRoom : public EditorFixture {
protected:
  // A way out of the photo. Calling take only adds steps and plays nothing, so the expected
  // question can be put behind them.
  struct Road {
    std::string name;
    std::function<void(Script&)> take;
    // What the road does to the photo if nobody objects. Only the two roads that EveryRoad appends
    // differ from the default.
    enum Ending { kIsClosed, kIsMerged, kIsHeld } ending = kIsClosed;
  };

  void SetUp() override { Start(); }

  // What has changed are not its pixels, so that nothing is there to undo.
  TImageDocument& OpenChanged(const std::string& title = "Beach.jpg") {
    TImageDocument& photo = OpenPhoto({"rg"});
    // The title appears in the question, and without its extension it becomes the name in the
    // tray.
    photo.SetTitle(title);
    photo.Safety().Change();
    return photo;
  }

  static Road Menu(const std::vector<std::string>& item) {
    // The item is captured by value, since the road is used long after the argument is gone.
    return {item.back(), [=](Script& script) { script.ChooseMenu(item); }};
  }
  // Leaves the first step of an activity.
  static Road Activity(const std::string& name, ButtonNumber button, ButtonNumber section = kButtonCards) {
    return {name, [=](Script& script) {
              // The activity begins in one step and is left in the next. Tab 1 is the second one,
              // counted from zero, so a refusal leaves the activity at step 1 and consent takes it
              // to step 2.
              script.Do([=] {
                ProductApp().ShowSection(FindSection(section));
                ProductApp().DoCommand(button);
              });
              script.Do([] { ProductApp().Strip().Tabs().pressed.Emit(1); });
            }};
  }

  // The close box looks up its window when the road is taken, not when the script plays, so a
  // photo must be open by then. Exit stands last because it leaves the program quitting.
  static std::vector<Road> AllRoads() {
    return {Menu({"File", "Close"}),
            {"close box", [](Script& script) { script.Close(DocumentWindows().front()->PlatformWindow()); }},
            Menu({"Window", "Close All"}),
            Activity("card", kButtonGreetingCard),
            Activity("calendar", kButtonCalendar),
            Menu({"File", "Exit"})};
  }

  // Also those that the photo survives, merged or in the tray.
  static std::vector<Road> EveryRoad() {
    // New roads go to the end, so that the places of the earlier ones, by which the tests are
    // known, stay as they are.
    std::vector<Road> roads = AllRoads();
    roads.push_back(Activity("mending", kButtonLightAndColor, kButtonImprove));
    roads.back().ending = Road::kIsMerged;
    roads.push_back(Menu({"File", "Gallery and Tray", "Put in the Tray"}));
    roads.back().ending = Road::kIsHeld;
    return roads;
  }

  // Of an activity, if one has begun.
  static void ExpectStep(int step) {
    // Roads through a menu begin no activity, and then nothing is checked, so a loop over all
    // roads can call this without telling them apart.
    if (const TQLActivity* activity = ProductApp().CurrentActivity()) {
      EXPECT_EQ(activity->Step(), step);
    }
  }
  static size_t CountPhotos() { return Application().Documents().All().size(); }
  static std::vector<std::string> HeldNames() {
    std::vector<std::string> names;
    for (const auto& file : ListFolder(HoldFolder())) names.push_back(GetDisplayName(file));
    std::ranges::sort(names);
    return names;
  }
};

// A second question would fail the script.
TEST_F(MakingRoom, EveryWayAsksOnceAndTakesNoForAnAnswer) {
  for (const Road& road : AllRoads()) {
    SCOPED_TRACE(road.name);
    // A weak reference, because the photo may be gone after the script. The assertion below tests
    // that before it looks at the photo.
    const TWeakRef<TImageDocument> photo = &OpenChanged();
    Script script;
    road.take(script);
    Play(script.ExpectText("changes to “Beach.jpg”").Click("Cancel"));
    ASSERT_TRUE(photo && photo->NeedsSaving());
    ExpectStep(1);

    // The same road again: a refusal must neither block it nor count as an answer for the next
    // time.
    road.take(script);
    Play(script.Click("Don’t Save"));
    EXPECT_EQ(CountPhotos(), 0u);
    ExpectStep(2);
    // The next road must find no activity left over from this one.
    ProductApp().EndCurrentActivity();
  }
  // True because the last road was Exit.
  EXPECT_TRUE(platform::IsQuitting());
  EXPECT_THAT(HeldNames(), IsEmpty());
}

// Each road is a test of its own, and is known by its place.
constexpr int kRoads = 8;
class EveryRoadOut : public MakingRoom, public testing::WithParamInterface<int> {};

// A photo with a description, a saved selection and a second layer. Each way of saving it must give the same
// answer on every road.
TEST_P(EveryRoadOut, TakesNoWorkWithoutAQuestionHoweverItWasSaved) {
  const fs::path own = home.Path() / "own.kqd";
  const fs::path other = home.Path() / "other.kqd";
  const auto save = [](TImageDocument& photo, const fs::path& file, SaveKind kind,
                       LayersOfCopy layers = LayersOfCopy::kKept,
                       AlphaChannels channels = AlphaChannels::kIncluded) {
    // The extension picks the format. The result is dereferenced at once, so a file name used here
    // must belong to a known format.
    const TFileFormat& format =
        file.extension() == ".kqd" ? *GetFileFormatAt(kNativeFormatId) : *FileFormatForName(file);
    photo.GetFileHandler().SaveTo(file, format.CloneFormat(), kind, channels, layers);
  };
  // Each row starts from a photo that has just been saved in full to own.kqd. Then perform changes
  // the photo, its file or a copy, and why is a piece of the question that must follow.
  const struct {
    const char* way;
    std::string why;  // empty: nobody is asked
    std::function<void(TImageDocument&)> perform;
  } ways[] = {
      {"saved", "", [](TImageDocument&) {}},
      {"changed", "they are lost", [](TImageDocument& photo) { photo.Safety().Change(); }},
      {"its file deleted", "has been deleted", [&](TImageDocument&) { fs::remove(own); }},
      {"its file replaced by another program", "something else",
       [&](TImageDocument&) {
         // The new file has the length and the date of the old one, so neither can give the
         // exchange away; only its bytes differ.
         const fs::file_time_type date = fs::last_write_time(own);
         const std::vector<uint8_t> bytes(fs::file_size(own));
         PutFile(own, bytes);
         fs::last_write_time(own, date);
       }},
      {"changed, and a copy saved", "",
       [&](TImageDocument& photo) {
         photo.Safety().Change();
         // A copy that keeps everything counts as saved work, although the photo itself still has
         // unsaved changes.
         save(photo, other, SaveKind::kCopy);
       }},
      {"changed, and a copy saved and deleted", "has been deleted",
       [&](TImageDocument& photo) {
         photo.Safety().Change();
         save(photo, other, SaveKind::kCopy);
         // With the copy gone the changes exist nowhere else, so the question must come back.
         fs::remove(other);
       }},
      {"a merged copy over its own file", "without its layers",
       [&](TImageDocument& photo) { save(photo, own, SaveKind::kCopy, LayersOfCopy::kFlattened); }},
      {"a copy without channels over its own file", "without its saved selections",
       [&](TImageDocument& photo) {
         // The layers are kept and only the saved selection is left out, so the question must name
         // that loss and not the one of the row before.
         save(photo, own, SaveKind::kCopy, LayersOfCopy::kKept, AlphaChannels::kExcluded);
       }},
      {"changed, and exported as JPEG of the lowest quality", "full quality",
       [&](TImageDocument& photo) {
         photo.Safety().Change();
         // This script is played to its end here, before the road's own script is begun.
         Script script;
         script.ChooseMenu({"File", "Export", "JPEG"}).Click("Save").ExpectText("Save as JPEG");
         Play(script.Click("Options").ExpectText("JPEG Options").Type("0").Click("Save"));
       }},
      {"given inks, and saved as TIFF", "they are lost",
       [&](TImageDocument& photo) {
         ConvertDocumentMode(photo, {ImageMode::kCMYK});
         photo.Safety().Change();
         save(photo, home.Path() / "inks.tif", SaveKind::kSaveAs);
       }},
      {"changed, and exported", "without its layers, saved selections and description",
       [&](TImageDocument& photo) {
         photo.Safety().Change();
         save(photo, home.Path() / "export.bmp", SaveKind::kCopy);
       }},
      {"changed, and put in the tray", "",
       [](TImageDocument& photo) {
         photo.Safety().Change();
         // No question follows, because the held copy keeps all the photo has.
         WriteHeldCopy(photo, "Held");
       }},
      {"changed, put in the tray, and deleted there", "has been deleted",
       [](TImageDocument& photo) {
         photo.Safety().Change();
         // WriteHeldCopy returns the path of the new file, which is deleted at once.
         DeleteHeldPhoto(WriteHeldCopy(photo, "Held"));
       }},
  };
  // The tests are registered from kRoads, so a road added to EveryRoad alone would never be taken.
  // This assertion stops that: six roads from AllRoads and two more make 8.
  ASSERT_EQ(EveryRoad().size(), size_t{kRoads});
  const Road road = EveryRoad()[GetParam()];
  for (const auto& [way, why, perform] : ways) {
    SCOPED_TRACE(std::string(way) + ", then " + road.name);
    TImageDocument& photo = OpenPhoto({"rg"});
    AddNoiseLayer(photo, 1);
    const ChannelInfo channel = photo.GetChannelInfo(0);
    // Index 3 comes after red, green and blue, so this channel is the saved selection.
    photo.InsertChannel(3, NewConstantPixelBuffer(photo.GetBounds(), 8, 1), channel);
    photo.Properties().caption.emplace().text = "Ann";
    photo.Safety().Change();
    save(photo, own, SaveKind::kSaveAs);
    perform(photo);

    Script script;
    road.take(script);
    // Putting the photo in the tray is itself a way of keeping it, so Return accepts the proposed
    // name and no question is expected, whatever the row says.
    if (road.ending == Road::kIsHeld) {
      script.Press(Key::kReturn);
    } else if (!why.empty()) {
      // The merging road keeps the photo open but not its layers, so it offers a copy instead of
      // giving the row's reason.
      script.ExpectText(road.ending == Road::kIsMerged ? "Keep a copy of" : why).Click("Don’t Save");
    }
    Play(script);
    EXPECT_EQ(CountPhotos(), road.ending == Road::kIsMerged ? 1u : 0u);
    // Only the merged photo is still open. It is closed without a question so that the next row
    // starts with none.
    if (CountPhotos() > 0) Photo().CloseUnasked();
    ProductApp().EndCurrentActivity();
    // Otherwise the held copies of one row would still be there in the next.
    fs::remove_all(HoldFolder());
    // A failed row may leave a photo or a question behind, which would make the following rows
    // fail for no reason of their own.
    if (HasFailure()) return;
    // The Exit road has ended the program, and the next row needs a running one.
    if (platform::IsQuitting()) {
      End();
      Start();
    }
  }
}

// The end of the range is not included, so the places run from 0 to 7.
INSTANTIATE_TEST_SUITE_P(Of, EveryRoadOut, testing::Range(0, kRoads));

TEST_F(MakingRoom, TheTrayTakesPhotosOfOneNameAndLosesNoneOnAFullDisk) {
  const Road card = Activity("card", kButtonGreetingCard);
  // Two photos with the same title are open, so the road asks twice and the second held copy must
  // find a name of its own.
  OpenChanged();
  OpenChanged();
  Script script;
  card.take(script);
  Play(script.Click("Put in the Tray").Click("Put in the Tray"));
  EXPECT_THAT(HeldNames(), ElementsAre("Beach", "Beach 2"));
  EXPECT_EQ(CountPhotos(), 0u);
  ProductApp().EndCurrentActivity();

  OpenChanged();
  std::optional<FileSizeLimit> fullDisk;
  card.take(script);
  // The limit of 100 bytes begins just before the tray writes and ends before the alert is closed.
  script.ExpectText("Keep your changes").Do([&] { fullDisk.emplace(100); }).Click("Put in the Tray");
  Play(script.ExpectText("The disk is full").Do([&] { fullDisk.reset(); }).Click("OK"));
  // The failed write must leave the photo open, the activity at its first step and the tray with
  // its two earlier photos.
  EXPECT_EQ(CountPhotos(), 1u);
  ExpectStep(1);
  EXPECT_EQ(HeldNames().size(), 2u);
}

}  // namespace
