/*
 * Lets the user balance colours by clicking on pictures of the outcome. Each click adds steps to
 * four numbers, and every picture is then redrawn from the scene's sample with the numbers it
 * would lead to. The filter builds its tables from the chosen numbers with the same function as
 * the pictures, so both show the same tones. The view class has to be registered by name before
 * the dialog can be made from it.
 */
#include "filters/mend/color_variations.h"

#include <algorithm>

#include "codes/filters/variations.h"
#include "color/adjustments/tone_tables.h"
#include "filters/base/field.h"
#include "framework/controls/control_host.h"
#include "framework/dialogs/form.h"
#include "framework/views/view_registry.h"
#include "graphics/drawing/pictures.h"
#include "pixels/rows/pixel_plane.h"
#include "platform/controls/buttons.h"

namespace {

// A click adds so many steps to the three of a colour balance, and to the brightness.
struct Variation {
  // Names the picture in the dialog that shows this variation and takes its clicks.
  FourCharCode item;
  std::array<int, 4> steps;
};

// The first has no steps, so it shows the present state.
constexpr Variation kVariations[] = {
    {"now "_code, {0, 0, 0, 0}},  {"red "_code, {1, 0, 0, 0}},  {"cyan"_code, {-1, 0, 0, 0}},
    {"gren"_code, {0, 1, 0, 0}},  {"mgnt"_code, {0, -1, 0, 0}}, {"blue"_code, {0, 0, 1, 0}},
    {"yelw"_code, {0, 0, -1, 0}}, {"lite"_code, {0, 0, 0, 1}},  {"dark"_code, {0, 0, 0, -1}},
};

ToneTables VariationTables(const Values& values) {
  ToneTables tables = ColorBalanceTables({values[0], values[1], values[2]});
  const MapTable brightness = BrightnessContrastTable(values[3], 0);
  // Runs the brightness over the results of the balance, so that one lookup for each channel does
  // both.
  for (MapTable& table : tables)
    std::ranges::transform(table, table.begin(), [&](uint8_t level) { return brightness[level]; });
  return tables;
}

// Expects no more numbers than there are steps. At the limit a step is cut short: 95 and 10 more
// give 100, and 10 less then gives 90, not 95.
Values Varied(Values values, const Variation& variation, int step) {
  for (size_t index = 0; double& number : values.numbers)
    number = std::clamp(number + step * variation.steps[index++], -100.0, 100.0);
  return values;
}

class TVariationView : public TNativeControl {
public:
  explicit TVariationView(ViewRecord& record) : TNativeControl(record) {
    MakeControl<platform::KeyboardButton>().onClick = [this] { SendHit(); };
  }

  // Keeps the picture in the sample's size; Draw fits it to the view.
  void Show(const Block& sample, const ToneTables& tables) {
    picture_ = platform::Image(sample.Size());
    ForEachPixel(LongRect::OfSize(sample.Size()), [&](LongPoint at) {
      picture_.Row(at.v)[at.h] =
          OpaquePixel(tables[0][sample[0][at]], tables[1][sample[1][at]], tables[2][sample[2][at]]);
    });
    InvalidateAll();
  }

protected:
  void Draw(GraphicsPort& port, const LongRect&) override {
    // Nothing has been shown yet, and the scale would divide by 0.
    if (picture_.IsEmpty()) return;
    // The smaller ratio keeps the whole picture in view with its proportions. It stands at the
    // bottom, centred across.
    const double scale = std::min(double(Size().v) / picture_.Size().v, double(Size().h) / picture_.Size().h);
    const LongPoint size = {std::max(int32_t(scale * picture_.Size().v), 1),
                            std::max(int32_t(scale * picture_.Size().h), 1)};
    DrawPicture(port, picture_, LongRect::At({Size().v - size.v, (Size().h - size.h) / 2}, size));
  }

private:
  platform::Image picture_;
};

// The handlers refer to the local numbers, step and form, so they are only of use until this
// returns.
Values AskForVariation(Values values, const Scene& scene) {
  int step = 10;
  Form form(kViewColorVariations);
  const auto show = [&] {
    for (const Variation& variation : kVariations) {
      form.Get<TVariationView>(variation.item)
          .Show(scene.sample().pixels, VariationTables(Varied(values, variation, step)));
    }
  };
  for (const Variation& variation : kVariations) {
    // The variation lies in the constant table, so the handler can go on referring to it after the
    // loop.
    form.Item(variation.item).On(kEventControlHit, [&] {
      values = Varied(values, variation, step);
      show();
    });
  }
  // A new step changes no number yet, only what the pictures promise.
  form.Choice("step"_code, step, {5, 10, 40}).OnChange(show);
  form.Button("rset"_code, [&] {
    std::ranges::fill(values.numbers, 0);
    show();
  });
  show();
  form.Run();
  return values;
}

}  // namespace

// The four ranges match the clamp in Varied.
extern const Filter kColorVariationsFilter = {
    .command = kCmdColorVariations,
    .parameters = std::vector<Parameter>(4, {.least = -100, .most = 100}),
    .plan = [](const Values& values, const Scene&) { return TableEffect(VariationTables(values)); },
    .needsColor = true,
    .ask = AskForVariation};

void RegisterVariationClass() {
  RegisterClass<TVariationView>("TVariationView");
}
