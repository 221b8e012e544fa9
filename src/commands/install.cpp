/*
 * Runs the installers of the command groups one after another on the same Features object. It also
 * registers a small record, `util`, whose name survives from one preferences file to the next.
 */
#include "commands/install.h"

#include "commands/canvas/rotate_menu.h"
#include "commands/canvas/size_menu.h"
#include "commands/clipboard/clipboard_menu.h"
#include "commands/convert/mode_change.h"
#include "commands/fill/fill_menu.h"
#include "commands/layers/duplicate.h"
#include "commands/layers/layer_menu.h"
#include "commands/layers/matting.h"
#include "commands/preview/filter_dialog.h"
#include "commands/selection/selection_menu.h"
#include "foundation/text/text.h"
#include "framework/features/features.h"

namespace {

// Nothing uses it, but preferences files have it and keep it.
struct UtilityName {
  static constexpr size_t kLongest = 63;

  std::string name;

  void Exchange(FieldExchange& fields) {
    fields.CountedString(name);
    // Cuts after the exchange, so a longer name that was read in is held to 63 characters from
    // then on.
    name = FirstCharacters(name, kLongest);
  }
};

}  // namespace

void InstallCommands(Features& features) {
  features.Remember<UtilityName>("util"_code, 1);
  InstallFilterDialog(features);
  InstallModeConversion(features);
  InstallRotate(features);
  InstallResize(features);
  InstallSelectionCommands(features);
  InstallFillCommands(features);
  InstallLayerCommands(features);
  InstallDuplicate(features);
  InstallMatting(features);
  InstallClipboardCommands(features);
}
