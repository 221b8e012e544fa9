// Buttons and activities send numbers, so the menus are not the only guard.

#include <gmock/gmock.h>

#include "app/testing/program_fixture.h"
#include "codes/commands/canvas.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/file_replacement.h"
#include "framework/events/event_filter.h"
#include "framework/menus/menu_commands.h"

namespace {

// Sits on the command target and fails the test for each command that reaches it.
class TCommandTrap : public TEventFilter {
public:
  TCommandTrap() : TEventFilter("trap"_code) {}
  void PassCommand(CommandNumber number) override { ADD_FAILURE() << number << " was let through"; }
};

class GreyedCommands : public ProgramFixture {
protected:
  // Those of all menus. None may so much as reach the target.
  static void SendAllThatAreGreyed() {
    TEventTarget& target = Application().GetTarget();
    const TEventFilter& trap = target.AddFilter(std::make_unique<TCommandTrap>());
    Application().UpdateMenusIfStale();
    std::vector<CommandNumber> greyed;
    for (const platform::Menu* menu : Application().Menus().Bar()) GatherGreyed(*menu, greyed);
    // Keeps the test from passing on an empty list, where the loop below would check nothing.
    EXPECT_THAT(greyed, testing::Contains(kCmdRotateRight));
    for (const CommandNumber number : greyed) EXPECT_FALSE(Application().DispatchMenuCommand(number));
    // Off again, or the next command that is allowed would set off the trap.
    target.RemoveFilter(trap);
  }

  // Goes down into a submenu before looking at the item itself, so a greyed item that has a
  // submenu is listed too, beside the greyed ones inside.
  static void GatherGreyed(const platform::Menu& menu, std::vector<CommandNumber>& greyed) {
    for (const platform::MenuItem& item : menu.items) {
      if (item.submenu) GatherGreyed(*item.submenu, greyed);
      if (!item.enabled) greyed.push_back(item.command);
    }
  }
};

TEST_F(GreyedCommands, DoNothingWithoutAPhotoOnOneOfSixteenBitsAndUnderADialog) {
  Start();
  Settle();
  SendAllThatAreGreyed();
  End();

  ReplaceFileContents(home.Path() / "beach.jpg", jpeg::Encode(jpeg::MakePhoto(40, 30)));
  Start({"beach.jpg"});
  Settle();
  // The dialog is open while the commands are sent, and it must still be there for Cancel to
  // close.
  Play(platform::Script()
           .ChooseMenu({"Orientation", "Turn by an Angle"})
           .ExpectText("Cancel")
           .Do(SendAllThatAreGreyed)
           .Click("Cancel"));

  TImageDocument& photo = ActiveImageView()->Document();
  // Put in place directly, not by a command, so this step leaves the photo as one that needs no
  // saving. If NeedsSaving holds at the end, a greyed command has got through.
  ImageDataRef deep = MakeCounted<TImageData>(photo.GetBounds(), ChannelLayout{ImageMode::kGreyscale, 16, 1});
  deep->SetChannelRef(0, NewConstantPixelBuffer(deep->Bounds(), 16, 0));
  photo.ExchangeImageData(deep);
  SendAllThatAreGreyed();
  EXPECT_FALSE(photo.NeedsSaving());
  EXPECT_THAT(reportedAlerts, testing::IsEmpty());
}

}  // namespace
