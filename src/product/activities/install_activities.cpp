/*
 * Registers the command for a new page and ties the size menu, the red eye filter and the saved
 * event to the running activity. The hooks ask for the current activity each time they are called,
 * so nothing here has to be told when one starts or ends.
 */
#include "product/activities/install_activities.h"

#include "codes/filters.h"
#include "codes/product/activities.h"
#include "codes/product/tips.h"
#include "commands/canvas/size_menu.h"
#include "commands/preview/filter_command.h"
#include "commands/preview/filter_dialog.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/saving/file_events.h"
#include "document/view/photo_commands.h"
#include "filters/base/filter_list.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"
#include "product/activities/new_pages.h"
#include "product/controller/button_commands.h"
#include "product/controller/product_app.h"
#include "product/controller/product_hooks.h"

namespace {

void ShowCloseTipIfWanted(TImageDocument& photo, SaveKind, const std::filesystem::path& file) {
  const TQLActivity* activity = ProductApp().CurrentActivity();
  if (activity && activity->WantsCloseTip(photo) &&
      FileFormatForName(file) == FileFormatForExtension(ExtensionCode("JPG")))
    PostTip(kTipSaveUnderNewName);
}

// The filter knows eyes only by their colour. The activity has said what to select, and so does not ask.
void GuardRedEyeFilter(Features& features) {
  // Measured on the rectangle around the selection, so two small eyes far apart count with all
  // that lies between. 200 by 200 is 40000 and runs at once, while 201 by 200 is 40200 and asks.
  constexpr int64_t kMostPixelsOfEyes = 40000;
  constexpr int kAnswerGoOn = 1;
  // False while an activity runs, so that this handler with its question serves only a user who
  // works without one.
  const auto when = [](const ViewMenuState& state) {
    return !ProductApp().CurrentActivity() && CanRunFilter(*FilterForCommand(kCmdRemoveRedEyeFilter), state);
  };
  PhotoCommandsOf(features).Override(kCmdRemoveRedEyeFilter, when, [](const ViewMenuState& state) {
    if (!RequireSelection()) return;
    const LongRect rect = state.document.Selection().GetClippedSelection().rect;
    const bool isLarge = int64_t{rect.Width()} * rect.Height() > kMostPixelsOfEyes;
    if (!isLarge || AlertWithAnswer(kAlertLargeRedEye) == kAnswerGoOn)
      RunFilter(state.view, *FilterForCommand(kCmdRemoveRedEyeFilter));
  });
}

}  // namespace

void InstallActivities(Features& features) {
  features.Commands().Add(kCmdNewPage, HasRoomForDocumentWindow, AskForNewPage);
  // The pages speak of pixels.
  SizeHooks& size = features.Shared<SizeHooks>();
  size.startsInPixels = [] { return ProductApp().CurrentActivity() != nullptr; };
  // 0 stands for no proposal, both without an activity and when the activity has no side to share.
  size.proposedSide = [] {
    const TQLActivity* activity = ProductApp().CurrentActivity();
    return activity ? activity->SideToShare() : 0;
  };
  // True while an activity runs that proposes no side. It refers to the shared hooks and calls the
  // two functions above, so a replacement for either of them counts here too.
  size.offersFullDialog = [&] { return size.startsInPixels() && size.proposedSide() == 0; };
  GuardRedEyeFilter(features);
  features.Listen(GetFileEvents().saved, ShowCloseTipIfWanted);
}
