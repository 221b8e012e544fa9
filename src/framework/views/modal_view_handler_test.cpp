/*
 * Runs a small crop operation in a probe document and compares the log with what each key or
 * command should leave there. Accepting posts its entry while cancelling writes it at once, so the
 * order of entries also shows when the queue is performed.
 */
#include "framework/views/modal_view_handler.h"

#include <gmock/gmock.h>

#include "codes/tools/navigation.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/application_fixture.h"
#include "framework/testing/probe_document.h"

namespace {

using platform::Key;
using platform::KeyFor;
using platform::Script;
using testing::ElementsAre;

constexpr platform::Modifiers kControl{.control = true};

class TCrop : public TModalViewHandler {
public:
  explicit TCrop(ViewLog& log) : log_(log) {}

  void Accept() override {
    // Captures the log and not `this`, since the handler may be freed before the action runs.
    PostAction(nullptr, [&log = log_] { log.push_back("cropped"); });
    Remove();
  }
  void Cancel() override {
    log_.push_back("cancelled");
    Remove();
  }

private:
  ViewLog& log_;
};

class ModalViewHandler : public ApplicationFixture {
protected:
  // What happens during one crop, without the keys that reach the view after it.
  ViewLog Crop(Script& script) {
    InstallModalViewHandler(document.view, std::make_unique<TCrop>(log));
    Play(script);
    // Keys that the operation lets through are logged by the view, such as the plain period below.
    std::erase_if(log, [](const std::string& entry) { return entry.starts_with("photo key"); });
    // Empties the log for the next crop.
    return std::exchange(log, {});
  }

  ViewLog log;
  TProbeDocument document{"photo", log, {40, 10}};
};

TEST_F(ModalViewHandler, EndsByKeyOrCommand) {
  const Connection tools =
      application.Hooks().defaultToolRequested.Connect([&] { log.push_back("default tool"); });
  const auto send = [&](CommandNumber number) {
    return [&, number] { application.DispatchMenuCommand(number); };
  };

  EXPECT_THAT(Crop(Script().Press(KeyFor('.')).Press(Key::kReturn)), ElementsAre("cropped"));
  EXPECT_THAT(Crop(Script().Press(Key::kEscape).Press(Key::kEscape)), ElementsAre("cancelled"));
  EXPECT_THAT(Crop(Script().Press(KeyFor('.'), kControl)), ElementsAre("cancelled"));
  // The release of Escape is swallowed without cancelling. The command then accepts: "cropped" is
  // only posted, so the default tool comes first.
  EXPECT_THAT(Crop(Script().KeyUp(Key::kEscape).Do(send(kCmdAcceptModalView))),
              ElementsAre("default tool", "cropped"));
  // Here the order is reversed, as Cancel logs directly.
  EXPECT_THAT(Crop(Script().Do(send(kCmdCancelModalView))), ElementsAre("cancelled", "default tool"));
  // Stands last because it closes the document's window.
  EXPECT_THAT(Crop(Script().Do([&] { document.window->Close(); })), ElementsAre("cancelled"));
}

TEST_F(ModalViewHandler, LeavesOnlyZoomingHelpAndClosingWhichAcceptsFirst) {
  constexpr CommandNumber kHelpWithoutItem = 31000;
  GetFeatures().Commands().Add(
      kHelpWithoutItem, kAlways, [&] { log.push_back("help"); }, CommandReach::kUnderDialogs);
  document.view.viewCommand = kCmdZoomIn;
  document.onClose = [&] { log.push_back("asked to close"); };
  Script script;
  script.Press(KeyFor('+'), kControl)
      .Do([] { EXPECT_FALSE(IsCommandEnabled(kCmdCascade)); })
      .Do([&] { EXPECT_TRUE(application.DispatchMenuCommand(kHelpWithoutItem)); })
      .Do([] { EXPECT_TRUE(RunningOperation()); });
  // Close has to wait: EndFirst accepts and performs the posted "cropped", and only then does the
  // command reach the window, which asks to close.
  EXPECT_THAT(Crop(script.Press(KeyFor('w'), kControl)),
              ElementsAre("photo command 1004", "help", "cropped", "asked to close"));
}

}  // namespace
