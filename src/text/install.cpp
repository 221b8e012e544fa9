/*
 * Has a Features keep one PathResourceHook, then hands the same Features to the dialog, tool and
 * paste installers.
 */
#include "text/install.h"

#include "framework/features/features.h"
#include "text/editing/picked_commands.h"
#include "text/editing/words_dialog.h"
#include "text/editing/words_tool.h"
#include "text/items/text_records.h"

void InstallText(Features& features) {
  features.Keep<PathResourceHook>();
  InstallWordsDialog(features);
  InstallWordsTool(features);
  InstallWordsPaste(features);
}
