#pragma once

#include "app/testing/editor_fixture.h"
#include "product/controller/product_app.h"
#include "product/controller/product_hooks.h"
#include "product/controls/strip.h"

// For the activities that bring photos in.
class SourcesFixture : public EditorFixture {
protected:
  // From now on they are noted instead of shown.
  void NoteTips() {
    GetProductHooks().showTip = [this](TipNumber tip) { return tips.push_back(tip), true; };
  }

  static platform::Spot InGuide(const std::string& name) { return platform::Named(name, "Guide"); }
  // A tab by the number that it shows: two may have one name.
  static platform::Spot Step(int number) {
    return platform::Spot([number] {
      TQLPaletteTitle& tabs = ProductApp().Strip().Tabs();
      return tabs.LocalToScreenPoint(tabs.Buttons().at(number).part.bounds.TopLeft() + LongPoint{9, 9});
    });
  }
  static size_t CountPhotos() { return Application().Documents().All().size(); }

  std::vector<TipNumber> tips;
};
