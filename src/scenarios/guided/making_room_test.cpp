// What becomes of a photo with changes when it is closed, or must make room for something new.

#include <functional>
#include <string>
#include <vector>

#include "app/testing/editor_fixture.h"
#include "codes/product/buttons.h"
#include "foundation/files/paths.h"
#include "foundation/testing/hostile_disk.h"
#include "framework/application/application_base.h"
#include "framework/windows/window_list.h"
#include "product/controller/product_app.h"
#include "product/controller/sections.h"
#include "product/controls/strip.h"
#include "product/galleries/thumbnails/thumb_entry.h"
#include "product/hold/hold_folder.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class MakingRoom : public EditorFixture {
protected:
  struct Road {
    std::string name;
    std::function<void(Script&)> take;
  };

  void SetUp() override { Start(); }

  // What has changed are not its pixels, so that nothing is there to undo.
  TImageDocument& OpenChanged(const std::string& title = "Beach.jpg") {
    TImageDocument& photo = OpenPhoto({"rg"});
    photo.SetTitle(title);
    photo.SetChangeCount(1);
    return photo;
  }

  static Road Menu(const std::vector<std::string>& item) {
    return {item.back(), [=](Script& script) { script.ChooseMenu(item); }};
  }
  // Leaves the first step of an activity.
  static Road Activity(const std::string& name, ButtonNumber button) {
    return {name, [=](Script& script) {
              script.Do([=] {
                ProductApp().ShowSection(FindSection(kButtonCards));
                ProductApp().DoCommand(button);
              });
              script.Do([] { ProductApp().Strip().Tabs().pressed.Emit(1); });
            }};
  }

  static std::vector<Road> AllRoads() {
    return {Menu({"File", "Close"}),
            {"close box", [](Script& script) { script.Close(DocumentWindows().front()->PlatformWindow()); }},
            Menu({"Window", "Close All"}),
            Activity("card", kButtonGreetingCard),
            Activity("calendar", kButtonCalendar),
            Menu({"File", "Exit"})};
  }

  // Of an activity, if one has begun.
  static void ExpectStep(int step) {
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
    const TWeakRef<TImageDocument> photo = &OpenChanged();
    Script script;
    road.take(script);
    Play(script.ExpectText("changes to “Beach.jpg”").Click("Cancel"));
    ASSERT_TRUE(photo && photo->NeedsSaving());
    ExpectStep(1);

    road.take(script);
    Play(script.Click("Don’t Save"));
    EXPECT_EQ(CountPhotos(), 0u);
    ExpectStep(2);
    ProductApp().EndCurrentActivity();
  }
  EXPECT_TRUE(platform::IsQuitting());
  EXPECT_THAT(HeldNames(), IsEmpty());
}

TEST_F(MakingRoom, TheTrayTakesPhotosOfOneNameAndLosesNoneOnAFullDisk) {
  const Road card = Activity("card", kButtonGreetingCard);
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
  script.ExpectText("Keep the changes").Do([&] { fullDisk.emplace(100); }).Click("Put in the Tray");
  Play(script.ExpectText("The disk is full").Do([&] { fullDisk.reset(); }).Click("OK"));
  EXPECT_EQ(CountPhotos(), 1u);
  ExpectStep(1);
  EXPECT_EQ(HeldNames().size(), 2u);
}

}  // namespace
