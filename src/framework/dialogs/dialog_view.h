#pragma once

#include "framework/views/view.h"

// The content of a dialog. It names the default button, which Enter presses and which has the focus at
// first, unless the window names another target.
class TDialogView : public TView {
public:
  explicit TDialogView(ViewRecord& record);

  // kBlankCode, or the name of anything but a TButton, means none.
  void SetDefaultButton(FourCharCode identifier);
  void DoPostCreate() override;

private:
  FourCharCode defaultButton_;
};
