// Where the controller joins in with the rest of the program.

#include "codes/framework.h"
#include "codes/product/buttons.h"
#include "codes/product/controller.h"
#include "document/image/image_document.h"
#include "document/saving/open_hooks.h"
#include "document/view/photo_commands.h"
#include "framework/features/features.h"
#include "layers/palettes/photo_list_view.h"
#include "product/activities/activity.h"
#include "product/controller/photo_operations.h"
#include "product/controller/photos_in_sight.h"
#include "product/controller/product_app.h"
#include "tools/base/tool_box.h"

namespace {

// Adds the menu commands that flip the product options, and ties the buttons Undo, Save and Save
// Copy to commands that exist already.
void InstallMenuOptions(Features& features) {
  // The text names what a click would bring: with fullMenus off it reads Full Menus. While the
  // Tools force the full bar, it reads Short Menus and is greyed, whatever the option says.
  const auto fullMenusState = [] {
    const bool isForced = ProductApp().AreFullMenusForced();
    return CommandState(!isForced).Text(isForced || GetProductOptions().fullMenus ? kTextShortMenus
                                                                                  : kTextFullMenus);
  };
  CommandTable<>& commands = features.Commands();
  commands.Add(kCmdFullMenus, fullMenusState,
               [] { ProductApp().SetFullMenus(!GetProductOptions().fullMenus); });

  // The lambdas use this reference long after the function has returned, so it has to lead into
  // the shared options and not to a local copy.
  bool& several = GetProductOptions().severalDocuments;
  commands.Add(
      kCmdSeveralPhotos, [&] { return CommandState(true).Checked(several); }, [&] { several = !several; });

  // These belong to every document.
  commands.Alias(kButtonUndo, kCmdUndo);
  commands.Alias(kButtonSave, kCmdSave);
  commands.Alias(kButtonSaveCopy, kCmdSaveCopy);
}

// Normalizing comes first, so that the activity finds the colours and layers already put right.
// Without an activity the answer is true.
bool PrepareOpenedDocument(TImageDocument& document) {
  NormalizeOpenedDocument(document);
  TQLActivity* activity = ProductApp().CurrentActivity();
  return !activity || activity->PrepareOpenedDocument(document);
}

void JoinOpening(Features& features) {
  OpenHooks& hooks = GetOpenHooks();
  hooks.allowsAnotherDocument = [] { return ProductApp().CurrentActivityAllowsDocument(); };
  hooks.normalize = PrepareOpenedDocument;
  hooks.convertColors = ConvertToWorkingColors;
  // A revert comes past here and not through PrepareOpenedDocument: layers are merged again if
  // there are too many, and the activity prepares the photo anew, but its answer is not used.
  features.Listen(hooks.reverted, [](TImageDocument& document) {
    LeaveRoomForLayers(document);
    if (TQLActivity* activity = ProductApp().CurrentActivity()) activity->PrepareOpenedDocument(document);
  });
  hooks.takeOverFile = [](const std::filesystem::path& path) {
    TQLActivity* activity = ProductApp().CurrentActivity();
    return activity && activity->TakeOpenedFile(path);
  };
  features.Listen(hooks.opened, [](TImageDocument& document) {
    if (TQLActivity* activity = ProductApp().CurrentActivity()) activity->PhotoArrived(document);
  });
}

}  // namespace

void ProductOptions::Exchange(FieldExchange& fields) {
  bool unused = true;
  fields.Boolean(fullMenus);
  fields.Boolean(showsTips);
  fields.Boolean(unused);
}

ProductOptions& GetProductOptions() {
  return GetFeatures().Shared<ProductOptions>();
}

// What is hung in here looks up ProductApp() when it is called, not now, because the column and
// the strip don't exist before Start has run.
void InstallController(Features& features) {
  features.Remember<ProductOptions>("qllm"_code, 2);
  InstallMenuOptions(features);
  InstallPhotoOperations(features);
  JoinOpening(features);
  features.Shared<PhotoListHooks>().isActivityCurrent = [] { return ProductApp().ShowsActivity(); };
  // Not the same question as the line above: an activity without pages counts here, but not for
  // the photo list.
  features.Shared<ToolBox>().pointerMovesSelection = [] { return ProductApp().CurrentActivity() != nullptr; };
  features.AtStart([] { ProductApp().Start(); });
  KeepPhotosInSight(features);
}
