/*
 * Hooks projects into the application: first the listeners, the hooks and the dialogs, then the
 * rows that describe the activities.
 */
#include "projects/install.h"

#include "codes/product/tips.h"
#include "commands/layers/pixel_layer_target.h"
#include "framework/features/features.h"
#include "product/activities/activity_table.h"
#include "product/controller/product_hooks.h"
#include "projects/calendars/calendar_activity.h"
#include "projects/cards/card_activity.h"
#include "projects/cards/template_activity.h"
#include "projects/labels/label_activity.h"
#include "projects/labels/n_up_dialog.h"
#include "projects/pages/install_pages.h"
#include "projects/paper/label_sheet_dialog.h"
#include "projects/templates/placeholders.h"
#include "projects/templates/project_files.h"
#include "projects/templates/project_printing.h"
#include "projects/templates/template_reader.h"

void InstallProjects(Features& features) {
  features.Keep<ProjectFileHooks>();
  features.Listen(TemplateHadNoTags(), [] { PostTip(kTipNoPlaces); });
  InstallProjectPrinting();
  GetLayerTargetHooks().drawPrompt = RenderPlaceholderPrompt;
  // The question about turning the page, which this hooks in, uses the settings section that
  // InstallLabelSheetDialog makes. It asks for that section only when it opens, so this call may
  // come first, but it needs the other one.
  InstallProjectPages(features);
  InstallLabelSheetDialog(features);
  InstallNUp(features);

  DescribeActivities(TemplateActivities());
  DescribeActivities(TQLCardActivity::Rows());
  DescribeActivities({TQLCalendarActivity::Row(), TQLLabelActivity::Row()});
}
