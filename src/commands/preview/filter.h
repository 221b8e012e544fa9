#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "codes/shell/help.h"
#include "codes/types.h"
#include "commands/preview/block.h"

// What an adjustment or a filter says about itself. Dialog, preview, selection, transparency, progress,
// Escape and Undo come from filter_dialog.h and filter_command.h.

enum class Unit { kNumber, kSize, kPercent, kDegrees, kChoice };

struct Parameter {
  ListItem label;
  Unit unit = Unit::kNumber;  // a size is in Scene::u, and has one decimal
  double least = 0;
  double most = 100;
  double initial = 0;
  MenuNumber choices = 0;  // they count from 0
};

struct Values {
  double operator[](size_t parameter) const { return numbers.at(parameter); }
  double Fraction(size_t parameter) const { return numbers.at(parameter) / 100; }

  std::vector<double> numbers;
  std::optional<LongPoint> click = {};  // at full size

  friend bool operator==(const Values&, const Values&) = default;
};

// A reduced copy of what is selected, for statistics. Its fourth plane tells how far a pixel is selected and
// opaque.
struct SceneSample {
  Block pixels;
  int reduction;
};

// The image that an effect is planned for. A draft is planned for a reduced one, and should look the same.
struct Scene {
  int reduction = 1;
  // Sizes count in this many pixels: the thousandth part of a square as large as the canvas.
  double u = 1;
  LongRect canvas;
  LongRect area;  // around the selection; centres and radii come from it

  // These two do not depend on `reduction`. The sample is at most 512 pixels long.
  std::function<const SceneSample&()> sample;
  // With a fourth plane like the sample's. `rect` counts pixels that are reduced by `by`, and is cut to the
  // image.
  std::function<Block(const LongRect& rect, int by)> read;
};

struct Effect {
  // Fills `to`, which has as many planes as `from`. Pure, on any thread; the bytes must not depend on
  // to.Area().
  std::function<void(const Block& from, Block& to)> run;
  // What `from` must cover; beyond the canvas its outermost pixels repeat.
  std::function<LongRect(const LongRect&)> sourceFor = std::identity();
  // For the dialog, in the place of the filter's hint.
  ListItem note = {};
};

inline std::function<LongRect(const LongRect&)> Reaching(LongPoint reach) {
  return [=](const LongRect& rect) { return rect.InsetByPoint(-reach); };
}

inline std::function<LongRect(const LongRect&)> Reaching(int32_t reach) {
  return Reaching({reach, reach});
}

// Who moves the transparency gets it as a fourth plane, by which the colours are multiplied, and treats all
// four alike.
enum class Moves { kColors, kColorsAndTransparency };

struct Filter {
  CommandNumber command = 0;  // its menu item names the dialog and Undo
  std::vector<Parameter> parameters =
      {};  // at most three numbers, and one choice before them; none: no dialog
  Effect (*plan)(const Values&, const Scene&) = nullptr;
  Moves moves = Moves::kColors;
  // Other filters also work on greys and on single channels, each of which they see as a grey photo.
  bool needsColor = false;
  // A reduced view hides what it does, so the dialog shows a piece at actual size.
  bool showsDetail = false;
  bool takesClick = false;
  ListItem hint = {};
  int32_t helpTopic = kHelpOnEffects;
  // Takes the place of the values that were used last, where they depend on the photo.
  void (*suggest)(Values&, const Scene&) = nullptr;
  // A dialog of its own, which starts with these values. Cancel fails silently.
  Values (*ask)(Values, const Scene&) = nullptr;

  Values InitialValues() const {
    Values values;
    for (const Parameter& parameter : parameters) values.numbers.push_back(parameter.initial);
    return values;
  }
};
