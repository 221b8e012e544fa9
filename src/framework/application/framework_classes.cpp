/*
 * Calls the registrations of views, controls, dialogs and palettes in turn, so that one call
 * covers them all.
 */
#include "framework/application/framework_classes.h"

#include "framework/controls/control_classes.h"
#include "framework/dialogs/dialog.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"

void RegisterFrameworkClasses() {
  RegisterViewClasses();
  RegisterControlClasses();
  RegisterDialogClasses();
  RegisterPaletteClasses();
}
