#pragma once

#include <functional>

#include "core/scope_guard.h"

class Form;
class TImageDocument;

// While one lives and its dialog is in front, the Window menu lists the photos, and choosing one hands it to
// the dialog instead of bringing it forward.
class [[nodiscard]] SizeTaker {
public:
  // `take` assigns to the form's variables.
  SizeTaker(Form& form, std::function<void(const TImageDocument&)> take);

  // Null unless the dialog in front has one.
  static const SizeTaker* InFront();
  void Take(const TImageDocument& photo) const;

private:
  Form& form_;
  std::function<void(const TImageDocument&)> take_;
  ScopedValue<const SizeTaker*> latest_;
};
