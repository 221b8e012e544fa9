/*
 * Gives the frame its title, icon and last placement, and passes the help texts of menu items to
 * the status line. SaveState stores the placement that the constructor reads at the next start.
 */
#include "shell/main_frame.h"

#include "codes/framework/windows.h"
#include "codes/shell.h"
#include "foundation/resources/resources.h"
#include "graphics/drawing/pictures.h"
#include "shell/frame_placement.h"

TMainFrame::TMainFrame() : statusLine_(*this) {
  SetTitle(GetString(kStringFrameTitle));
  if (const auto icon = GetIconResource(kIconApplication)) SetIcon(*icon);
  SetPlacement(ReadWindowPlacement());
}

void TMainFrame::SaveState() const {
  SaveWindowPlacement(Placement());
  statusLine_.SaveVisibility();
}

void TMainFrame::OnMenuHighlight(const platform::MenuItem* item) {
  statusLine_.ShowMenuHelpText(item ? item->help : "");
}

TStatusLine* GetStatusLine() {
  // The cast turns null into null, so there is no status line without a frame either.
  auto* frame = dynamic_cast<TMainFrame*>(platform::Frame::Current());
  return frame ? &frame->StatusLine() : nullptr;
}
