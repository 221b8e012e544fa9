#pragma once

#include "framework/application/frame_base.h"
#include "shell/status_line.h"

// The program's frame, as the user left it the last time. It is born hidden.
class TMainFrame : public TFrameBase {
public:
  TMainFrame();

  TStatusLine& StatusLine() { return statusLine_; }
  bool HasBeenPainted() const { return painted_; }
  // Its place, and whether the status line is shown.
  void SaveState() const;

  void OnMenuHighlight(const platform::MenuItem* item) override;
  void OnStatusInfoClick(const LongRect& screenBounds) override {
    statusLine_.infoClicked.Emit(screenBounds);
  }
  void OnFirstPaint() override { painted_ = true; }

private:
  TStatusLine statusLine_;
  bool painted_ = false;
};

// Null under a frame of another class, as in the tests of lower folders.
TStatusLine* GetStatusLine();
