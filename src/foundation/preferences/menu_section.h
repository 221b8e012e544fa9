#pragma once

#include "codes/types.h"
#include "foundation/preferences/preference_section.h"

namespace platform {
struct KeyEvent;
}

// Only passed through here.
class TImageView;
struct ViewMenuState;

// A module that also serves menu commands and keys while an image view is the target.
class TMenuSection : public TPreferenceModule {
public:
  using TPreferenceModule::TPreferenceModule;

  virtual void SetupMenus(const ViewMenuState& state) = 0;
  // These two answer whether they handled it.
  virtual bool DoCommand(CommandNumber command, const ViewMenuState& state) = 0;
  virtual bool HandleKey(const platform::KeyEvent& /*key*/, TImageView& /*view*/) { return false; }
};

// For the image view. Menus are set up in the order of start-up, and commands and keys are offered in the
// opposite order, so that a later section has the last word on both.
void SetupSectionMenus(const ViewMenuState& state);
bool OfferCommandToSections(CommandNumber command, const ViewMenuState& state);
bool OfferKeyToSections(const platform::KeyEvent& key, TImageView& view);
