#pragma once

#include <cstdint>
#include <vector>

#include "core/signal.h"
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

// Sends a small photo, and gives it its size back: at the end, or before its window closes or its own file is
// written, where the small one would take its place.
class TQLMailActivity : public TQLTransformActivity {
public:
  explicit TQLMailActivity(const ActivityRow& row);

  bool DoCommand(ButtonNumber button) override;
  void End() override;

private:
  struct Version {
    static Version Of(const TImageDocument& photo);
    friend bool operator==(const Version&, const Version&) = default;

    ImageDataRef image;
    int32_t changes = 0;
  };

  void GiveSizeBack();

  TWeakRef<TImageDocument> photo_;
  Version large_;
  ImageProperties largeProperties_;
  std::vector<Version> small_;  // it may be made smaller more than once
  Connection closing_;
  Connection writing_;
};
