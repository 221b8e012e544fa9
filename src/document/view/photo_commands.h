#pragma once

#include <functional>
#include <vector>

#include "document/view/view_menu_state.h"
#include "framework/features/features.h"

namespace platform {
struct KeyEvent;
}

extern template class CommandTable<const ViewMenuState&>;

// The commands and keys that need a photo. The image view that is the target serves them, before its own.
class PhotoCommands : public CommandTable<const ViewMenuState&> {
public:
  // Answers whether it has taken the key.
  using KeyHandler = std::function<bool(const platform::KeyEvent&, TImageView&)>;

  // The latest is asked first.
  void AddKeys(KeyHandler handler) { keyHandlers_.push_back(std::move(handler)); }
  bool OfferKey(const platform::KeyEvent& key, TImageView& view) const;

private:
  std::vector<KeyHandler> keyHandlers_;
};

inline PhotoCommands& PhotoCommandsOf(Features& features) {
  return features.Shared<PhotoCommands>();
}
