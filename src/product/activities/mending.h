#pragma once

#include <list>

#include "core/signal.h"
#include "product/activities/activity.h"
#include "product/activities/small_picture.h"

// Turns and trims. Its page tells how the frame is accepted, and that is not what the tip would say.
class TQLTransformActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;

private:
  // After a turn by hand, the step that trims begins with a frame.
  void StepChanged(int from) override;
};

// Takes the red out of the eyes that were selected a step before.
class TQLSelectionFilterActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  // Also shows the whole photo again.
  void End() override;
};

// Softens the edge of the part that was selected a step before, so that its new light shows no line.
class TQLSoftPartActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

private:
  void StepChanged(int from) override;

  PixelBufferRef softened_;  // who comes back with it again has one that is soft enough
};

// Makes a small picture of the photo to send or show, and gives the photo its size back: at the end, or
// before its window closes or its own file or the tray is written, where the small one would take its place.
class TQLSharingActivity : public TQLTransformActivity {
public:
  explicit TQLSharingActivity(const ActivityRow& row);

  bool DoCommand(ButtonNumber button) override;
  void End() override;

private:
  void GiveSizeBackTo(const TDocument& photo);

  std::list<SmallPicture> small_;  // signing leaves several photos open
  Connection closing_;
  Connection writing_;
};
