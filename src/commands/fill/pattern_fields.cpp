/*
 * Connects the pattern list and its preview to a dialog form, and turns the chosen number into a
 * pattern. The same ChosenPattern serves the preview and MakePatternCurrent, so what is shown is
 * what becomes current. The last shipped choice is shared through Features and is the start value
 * when the user has no pattern.
 */
#include "commands/fill/pattern_fields.h"

#include <algorithm>

#include "codes/commands/fill_patterns.h"
#include "commands/fill/pattern.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/views/view_registry.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "platform/look.h"

namespace {

constexpr PatternNumber kShippedPatterns[] = {kPatternDots,  kPatternStripes, kPatternChecks,
                                              kPatternStars, kPatternHearts,  kPatternBricks};

struct LastShippedPattern {
  int choice = 1;
};

// The choice must be kOwnPattern while an own pattern exists, or a number from 1 to 6; value()
// throws if the pattern is absent.
TPatternRecord ChosenPattern(int choice) {
  if (choice == kOwnPattern) return OwnPattern().value();
  return NewPatternFromPicture(GetPixPatternResource(kShippedPatterns[choice - 1]).value());
}

platform::Pixel PixelOfPattern(const TPatternRecord& pattern, LongPoint at) {
  // Three shifts by 8 carry this 0xFF to the top byte, which makes the pixel opaque.
  platform::Pixel pixel = 0xFF;
  for (const int slot : {0, 1, 2})
    pixel =
        pixel << 8 | (pattern.mode == ImageMode::kRGB ? pattern.channels[slot] : pattern.gray)->GetPixel(at);
  return pixel;
}

// Filled with the pattern, which is reduced if it would not be seen whole.
class TQLPatternView final : public TView {
public:
  using TView::TView;

  void SetPattern(const TPatternRecord& pattern) {
    const LongPoint period = pattern.Period();
    picture_ = platform::Image(Inside().Size());
    const LongPoint size = picture_.Size();
    // A period of 100 by 50 in a picture of 40 by 40 gives 2.5, so row 39 reads row 97. Small
    // patterns keep a step of 1 and repeat.
    const double step = std::max({1.0, double(period.v) / size.v, double(period.h) / size.h});
    for (int v = 0; v < size.v; ++v) {
      for (int h = 0; h < size.h; ++h)
        picture_.Row(v)[h] = PixelOfPattern(pattern, {int(v * step) % period.v, int(h * step) % period.h});
    }
    InvalidateAll();
  }

private:
  LongRect Inside() const { return GetExtent().InsetByPoint({1, 1}); }

  void Draw(GraphicsPort& port, const LongRect&) override {
    FillRectSolid(port, GetExtent(), ToRGB16Color(platform::look::kEdge));
    if (!picture_.IsEmpty()) DrawPicture(port, picture_, Inside());
  }

  platform::Image picture_;
};

}  // namespace

// The form's callbacks hold `kind` and `choice` by reference, so both must outlive the form.
void BindPatternFields(Form& form, const FillKind& kind, int& choice) {
  choice = OwnPattern() ? kOwnPattern : GetFeatures().Shared<LastShippedPattern>().choice;
  form.Get<TPopup>("ptrn"_code).EnableItem(1, OwnPattern().has_value());

  const auto isWanted = [&] { return kind == FillKind::kPattern; };
  const auto showChoice = [&] { form.Get<TQLPatternView>("patn"_code).SetPattern(ChosenPattern(choice)); };
  form.Choice("ptrn"_code, choice).EnabledIf(isWanted).OnChange(showChoice);
  form.Item("patn"_code).ShownIf(isWanted);
  // OnChange answers later changes; the first picture has to be set here.
  showChoice();
}

void MakePatternCurrent(int choice) {
  CurrentPattern() = ChosenPattern(choice);
  if (choice != kOwnPattern) GetFeatures().Shared<LastShippedPattern>().choice = choice;
}

void RegisterPatternView() {
  RegisterClass<TQLPatternView>("TQLPatternView");
}
