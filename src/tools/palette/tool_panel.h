#pragma once

#include "framework/palettes/palette_manager.h"

class TTool;

// A palette that comes and goes with the tools that need it.
class TToolPanel : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  // For each tool that is chosen. Those that only look at the photo, and those under a dialog, leave the
  // panel as it is.
  void FollowToolChoice();
  // Whenever another photo becomes active: a tool that was chosen before there was any brings the panel with
  // the first one.
  void FollowPhoto();

protected:
  virtual bool IsNeededBy(const TTool& tool) const = 0;

private:
  bool awaitsPhoto_ = false;
};
