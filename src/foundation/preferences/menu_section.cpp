/*
 * Passes menu set-up, commands and keys on to those preference sections that are a TMenuSection.
 * Set-up reaches each of them in list order, while commands and keys travel backwards until one
 * section accepts.
 */
#include "foundation/preferences/menu_section.h"

#include <algorithm>

#include "foundation/preferences/preferences.h"

namespace {

// any_of stops at the first true, so sections before the one that accepts aren't asked. A section
// of another kind counts as declining.
template <typename Offer>
bool OfferFromLastToFirst(Offer offer) {
  const auto sections = GetPreferenceSections();
  return std::any_of(sections.rbegin(), sections.rend(), [&](TPreferenceSection* section) {
    auto* menuSection = dynamic_cast<TMenuSection*>(section);
    return menuSection && offer(*menuSection);
  });
}

}  // namespace

void SetupSectionMenus(const ViewMenuState& state) {
  for (TPreferenceSection* section : GetPreferenceSections()) {
    if (auto* menuSection = dynamic_cast<TMenuSection*>(section)) menuSection->SetupMenus(state);
  }
}

bool OfferCommandToSections(CommandNumber command, const ViewMenuState& state) {
  return OfferFromLastToFirst([&](TMenuSection& section) { return section.DoCommand(command, state); });
}

bool OfferKeyToSections(const platform::KeyEvent& key, TImageView& view) {
  return OfferFromLastToFirst([&](TMenuSection& section) { return section.HandleKey(key, view); });
}
