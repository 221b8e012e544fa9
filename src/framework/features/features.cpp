/*
 * Owns the shared objects, preference sections and start-up work of one run. Instances may nest:
 * each becomes the latest and gives way to the one before it when it ends.
 */
#include "framework/features/features.h"

#include <algorithm>
#include <stdexcept>

#include "foundation/preferences/preferences.h"

namespace {

Features* latestFeatures = nullptr;

}  // namespace

Features& GetFeatures() {
  if (!latestFeatures) throw std::logic_error("there are no Features");
  return *latestFeatures;
}

Features::Features() : outer_(std::exchange(latestFeatures, this)) {}

Features::~Features() {
  // Comes before the latest is reset, so destructors that call GetFeatures still find this one.
  End();
  latestFeatures = outer_;
}

size_t Features::NewPlace() {
  // Counted for the whole program, since a type keeps its place in every Features.
  static size_t count = 0;
  return count++;
}

void Features::AddSection(TPreferenceSection& section) {
  if (section.IsStored() && std::ranges::count(sections_, section.Code(), &TPreferenceSection::Code) > 0) {
    throw std::logic_error("section " + FourCharCodeText(section.Code()) + " is installed twice");
  }
  sections_.push_back(&section);
}

TPreferenceSection& Features::RequireSection(FourCharCode code) const {
  const auto found = std::ranges::find(sections_, code, &TPreferenceSection::Code);
  if (found == sections_.end()) throw std::logic_error("no section " + FourCharCodeText(code));
  return **found;
}

void Features::LoadPreferences(const std::filesystem::path& file) {
  hasLoaded_ = true;
  LoadPreferencesAtStartup(sections_, file);
}

void Features::Start() {
  // Work added by other work goes to a fresh list and does not disturb this loop.
  for (const auto& work : std::exchange(atStart_, {})) work();
}

void Features::End() {
  if (std::exchange(hasLoaded_, false)) ForgetPreferenceSections();
  sections_.clear();
  // Taken out first: a destructor may ask for another object.
  while (!objects_.empty()) {
    const auto last = std::move(objects_.back());
    objects_.pop_back();
    // Asking for the type again makes a new object.
    std::ranges::replace(shared_, last.get(), nullptr);
  }
}
