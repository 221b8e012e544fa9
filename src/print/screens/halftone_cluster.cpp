/*
 * Ties the fields of a form to one halftone screen: frequency, angle and shape, where a custom
 * shape has a text that is edited in a further form. The cluster remembers the last shape and
 * custom text, so that a cancelled edit can go back and a text that was put aside can return.
 * `BindPlain` offers fixed shapes only and needs none of this.
 */
#include "print/screens/halftone_cluster.h"

#include <cmath>
#include <utility>

#include "codes/print/screens.h"
#include "document/print_records/spot_function.h"
#include "foundation/services.h"
#include "foundation/text/text.h"
#include "framework/controls/number_field.h"
#include "framework/controls/unit_field.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/views/view_registry.h"

namespace {

constexpr FourCharCode kSpotFunctionPosition = "cspL"_code;
constexpr int kAngleDecimals = 4;
// Must be 10 to the power of `kAngleDecimals`, as the field counts in units of its last decimal:
// 45.5 degrees are 455000 steps.
constexpr int kStepsPerDegree = 10'000;

}  // namespace

void THalftoneCluster::Bind(Form& form, HalftoneScreen& screen) {
  form.Measure("freU"_code, screen.frequency, screen.unit);
  BindAngle(form, screen);
  BindShape(form, screen);
}

void THalftoneCluster::BindPlain(Form& form, HalftoneScreen& screen) {
  form.Measure("freU"_code, screen.frequency, screen.unit);
  BindAngle(form, screen);
  using enum DotShape;
  form.Choice("shap"_code, screen.shape, {kRound, kDiamond, kEllipse, kLine, kSquare, kCross});
}

// Like the frequency, it is blank while it is greyed.
void THalftoneCluster::BindAngle(Form& form, HalftoneScreen& screen) {
  auto& field = RequireSubView<TFixedPoint>("angl"_code);
  field.SetRange(-180 * kStepsPerDegree, 180 * kStepsPerDegree);
  field.SetDecimals(kAngleDecimals);
  field.SetDropTrailingZeros(true);
  field.SetRequired(true);
  const auto get = [&screen] { return int32_t(std::lround(FixedToReal(screen.angle) * kStepsPerDegree)); };
  const auto set = [&screen](int32_t steps) { screen.angle = RoundToFixed(double(steps) / kStepsPerDegree); };
  const auto show = [&field](int32_t steps) {
    field.IsEnabled() ? field.SetValue(steps) : field.ClearText();
  };
  const auto read = [&field] { return field.IsValid() ? std::optional(field.GetValue()) : std::nullopt; };
  form.Bind<int32_t>(field, {screen.angle, get, set}, {show, read});
}

void THalftoneCluster::BindShape(Form& form, HalftoneScreen& screen) {
  const auto isCustom = [&screen] { return screen.shape == DotShape::kCustom; };
  const auto choose = [=, this, &screen](int position) {
    // The test must come before the shape is replaced. The text is put aside because a screen
    // keeps none under another shape.
    if (isCustom()) previousSpotFunction_ = std::exchange(screen.spotFunction, {});
    previousShape_ = std::exchange(screen.shape, static_cast<DotShape>(position));
  };
  form.Choice("shap"_code, {screen, [&screen] { return static_cast<int>(screen.shape); }, choose})
      .OnChange([=, this, &screen] {
        // Choosing the custom shape opens the editor at once; if that ends without a text, the old
        // shape returns.
        if (isCustom() && !EditCustomSpotFunction(screen)) screen.shape = previousShape_;
      });
  form.Button("edit"_code, [this, &screen] { EditCustomSpotFunction(screen); }).ShownIf(isCustom);
}

// Answers whether the screen got a text.
bool THalftoneCluster::EditCustomSpotFunction(HalftoneScreen& screen) {
  // Works on a copy, so Cancel leaves the screen as it was. If the screen has no text, the one put
  // aside is offered.
  std::string text = MakeValidUtf8(screen.spotFunction.empty() ? previousSpotFunction_ : screen.spotFunction);
  Form form(kViewSpotFunction);
  form.Text("text"_code, text);
  form.AcceptIf([&] {
    // Blank text passes so that the form can close, and then counts as a cancel below.
    if (TrimSpaces(text).empty() || IsHarmlessProcedure(text)) return true;
    GetServices().showAlert({kAlertBadSpotFunction});
    return false;
  });
  // `InstallHalftoneCluster` adds this section under the same code, and must have run before.
  auto& position = GetFeatures().SectionWithCode<TSettingsRecord>(kSpotFunctionPosition);
  if (form.Pose(&position) != kOkItem || TrimSpaces(text).empty()) return false;
  screen.spotFunction = text;
  return true;
}

void InstallHalftoneCluster(Features& features) {
  RegisterClass<THalftoneCluster>("THalftoneCluster");
  features.Section<TSettingsRecord>(kSpotFunctionPosition);
}
