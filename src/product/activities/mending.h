#pragma once

#include "commands/canvas/resize_commands.h"
#include "document/image/image_document.h"
#include "product/activities/activity.h"

// Turns and trims. Its page tells how the frame is accepted, and that is not what the tip would say.
class TQLTransformActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
};

// Takes the red out of the eyes that were selected a step before.
class TQLSelectionFilterActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  // Also shows the whole photo again.
  void End() override;
};

// Sends a small photo, and gives it its size back.
class TQLMailActivity : public TQLTransformActivity {
public:
  using TQLTransformActivity::TQLTransformActivity;

  bool DoCommand(ButtonNumber button) override;
  void End() override;

private:
  struct State {
    static State Of(const TImageDocument& photo);
    friend bool operator==(const State&, const State&) = default;

    ImageDataRef image;
    ImageSize size;
    int32_t changes = 0;
  };

  TWeakRef<TImageDocument> photo_;
  State large_;
  State small_;
};
