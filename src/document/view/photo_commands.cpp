/*
 * Asks the key handlers from the newest to the oldest until one takes the key; without handlers
 * the answer is false.
 */
#include "document/view/photo_commands.h"

#include <algorithm>

template class CommandTable<const ViewMenuState&>;

bool PhotoCommands::OfferKey(const platform::KeyEvent& key, TImageView& view) const {
  return std::any_of(keyHandlers_.rbegin(), keyHandlers_.rend(),
                     [&](const KeyHandler& handler) { return handler(key, view); });
}
