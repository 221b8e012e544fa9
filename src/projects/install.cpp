#include "projects/install.h"

#include "framework/features/features.h"
#include "projects/paper/label_sheet_dialog.h"
#include "projects/templates/project_files.h"
#include "projects/templates/project_printing.h"

void InstallProjects(Features& features) {
  features.Keep<ProjectFileHooks>();
  InstallProjectPrinting();
  InstallLabelSheetDialog(features);
}
