/*
 * Leads through printing a photo on labels: first the sheet is chosen, then the number of copies.
 * Both steps share the current paper of GetPapers(), which the constructor takes from the document
 * in front, the sheet dialog changes and the number dialog reads.
 */
#include "projects/labels/label_activity.h"

#include "codes/product/buttons.h"
#include "codes/projects/labels.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "projects/labels/n_up_dialog.h"
#include "projects/paper/label_sheet_dialog.h"
#include "projects/paper/papers.h"

ActivityRow TQLLabelActivity::Row() {
  return {.button = kButtonPhotoLabels,
          .make = MakeActivity<TQLLabelActivity>,
          .flattening = FirstStepFlattening::kKeepLayers,
          .ownButtons = {kButtonChooseSheet}};
}

TQLLabelActivity::TQLLabelActivity(const ActivityRow& row) : TQLActivity(row) {
  StartWithPaperOfFrontDocument();
}

bool TQLLabelActivity::DoCommand(ButtonNumber button) {
  const TImageView* view = ActiveImageView();
  if (button == kButtonChooseSheet) {
    PhotoToWorkOn();
    // Cancel goes on as a silent failure, not as a command that was carried out.
    if (!RunLabelSheetDialog()) RaiseFailure(kErrSilent);
  } else if (button == kButtonSeveralOnSheet && view && IsCommandEnabled(button)) {
    // The command would forget the sheet.
    RunNUpDialog(view->Document());
  } else {
    return TQLActivity::DoCommand(button);
  }
  return true;
}

// A project may know its sheet.
bool TQLLabelActivity::IsDone(ButtonNumber button) const {
  // Choosing plain paper leaves no current paper, so the answer is then up to the base class.
  return (button == kButtonChooseSheet && GetPapers().Current()) || TQLActivity::IsDone(button);
}
