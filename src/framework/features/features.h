#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "core/signal.h"
#include "foundation/preferences/field_exchange.h"
#include "framework/features/command_table.h"

// All that the features have brought, for one run of the program. Each Install… function is handed it;
// src/README.md tells how a feature plugs in. View classes go to RegisterClass (views/view_registry.h).
//
// A command or a section's code that comes twice is a program error, which stops the start.
class Features {
public:
  // The application has one. A test or a tool without an application may make its own.
  Features();
  ~Features();
  Features(const Features&) = delete;
  Features& operator=(const Features&) = delete;

  // Those that need no photo. For the others, see document/view/photo_commands.h.
  CommandTable<>& Commands() { return Shared<CommandTable<>>(); }

  // Preferences. They have been read by the time of AtStart.

  // Shared<Values>(), kept between runs. It needs an Exchange(FieldExchange&).
  template <typename Values>
  Values& Remember(FourCharCode code, int16_t version) {
    Section<TValuesSection<Values>>(code, version, Shared<Values>());
    return Shared<Values>();
  }
  // A section with a class of its own.
  template <typename SectionClass>
  SectionClass& Section(auto&&... arguments) {
    auto& section = Keep<SectionClass>(std::forward<decltype(arguments)>(arguments)...);
    AddSection(section);
    return section;
  }
  // It must have been installed.
  template <typename SectionClass = TPreferenceSection>
  SectionClass& SectionWithCode(FourCharCode code) const {
    return dynamic_cast<SectionClass&>(RequireSection(code));
  }

  // Objects. They outlive all documents, and end in the opposite order while the application is still there.

  template <typename Object>
  Object& Keep(auto&&... arguments) {
    const auto object = std::make_shared<Object>(std::forward<decltype(arguments)>(arguments)...);
    objects_.push_back(object);
    return *object;
  }
  // The one object of this type, made when it is first asked for: what takes the place of a global, and is
  // found as quickly. For the main thread.
  template <typename Object>
  Object& Shared() {
    static const size_t place = NewPlace();
    if (place >= shared_.size()) shared_.resize(place + 1);
    if (!shared_[place]) {
      Object& object = Keep<Object>();  // may ask for others
      shared_[place] = &object;
    }
    return *static_cast<Object*>(shared_[place]);
  }
  // For the rest of the run.
  template <typename... Arguments>
  void Listen(const Signal<Arguments...>& signal, typename Signal<Arguments...>::Listener listener) {
    Keep<Connection>(signal.Connect(std::move(listener)));
  }

  // When all are installed, the preferences are read and photos can be made; before the frame is shown.
  void AtStart(std::function<void()> work) { atStart_.push_back(std::move(work)); }

  // For the start-up, in this order

  // With an empty path, every section gets its defaults.
  void LoadPreferences(const std::filesystem::path& file);
  void Start();
  // Lets go of the preferences, then of the objects. The destructor does it too.
  void End();

private:
  // Of a type, in the shared objects of every run.
  static size_t NewPlace();
  void AddSection(TPreferenceSection& section);
  TPreferenceSection& RequireSection(FourCharCode code) const;

  Features* outer_;
  std::vector<std::shared_ptr<void>> objects_;
  std::vector<void*> shared_;  // by place; null until it is asked for
  std::vector<TPreferenceSection*> sections_;
  std::vector<std::function<void()>> atStart_;
  bool hasLoaded_ = false;
};

// The latest that exists. There must be one.
Features& GetFeatures();
