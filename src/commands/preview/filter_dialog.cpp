/*
 * Takes a filter from its menu item to the posted command. One without parameters is posted at
 * once, one with its own dialog is asked for values, and the others get a form built from their
 * parameter list. Changes in the form, Reset and clicks that the filter takes end in Follow, which
 * hands the values to the preview and restarts the wait before idle time refines it. OK passes the
 * preview's full-size run on to the command, so that finished pixels are not made twice.
 */
#include "commands/preview/filter_dialog.h"

#include <cmath>
#include <map>

#include "codes/color/pickers.h"
#include "codes/commands/preview.h"
#include "codes/tools/base.h"
#include "commands/preview/filter_command.h"
#include "commands/preview/filter_preview.h"
#include "commands/preview/proxy_view.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "document/view/view_hooks.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "framework/application/application_base.h"
#include "framework/controls/buttons.h"
#include "framework/controls/popup.h"
#include "framework/controls/static_text.h"
#include "framework/dialogs/dialog.h"
#include "framework/dialogs/form.h"
#include "framework/events/modifier_state.h"
#include "framework/views/view_registry.h"
#include "framework/windows/mnemonics.h"
#include "graphics/drawing/pictures.h"
#include "platform/frame.h"
#include "platform/look.h"

namespace {

constexpr FourCharCode kSliderItems[] = {"par1"_code, "par2"_code, "par3"_code};
// The values rest for so long before the draft is refined.
constexpr int64_t kTicksOfRest = 15;

// Shared by all filter dialogs: values by command, and one corner for all of them.
struct FilterMemory {
  std::map<CommandNumber, Values> lastValues;
  std::optional<LongPoint> dialogCorner;  // its top right
};

ListItem UnitText(Unit unit) {
  return unit == Unit::kPercent ? kTextPercentSign : unit == Unit::kDegrees ? kTextDegreeSign : ListItem();
}

std::string TextOrNothing(ListItem text) {
  return text == ListItem() ? std::string() : GetIndexedString(text);
}

// Its resource has all that a filter may need; what this one does not is taken out.
class TFilterPreviewDialog : public TKVDialog {
public:
  using TKVDialog::TKVDialog;

  void LeaveOut(FourCharCode identifier) {
    TView& item = RequireSubView<TView>(identifier);
    TView& page = *item.SuperView();
    // The frame is read while the removed view still exists. With a gap of 8, an item from 40 to
    // 60 that goes lets one at 68 move up by 28 to 40, and the dialog gets 28 shorter.
    const LongRect gone = page.RemoveSubView(item)->GetFrame();
    const LongPoint gap = {gone.Height() + platform::look::kGap, 0};
    for (const auto& below : page.SubViews()) {
      if (below->GetFrame().top >= gone.bottom) below->SetFrame(below->GetFrame() - gap);
    }
    Resize(Size() - gap);
  }

  std::function<void()> idle = [] {};

protected:
  void DoIdle(IdlePhase phase) override {
    TKVDialog::DoIdle(phase);
    idle();
  }
};

class FilterDialog {
public:
  FilterDialog(TImageView& view, const Filter& filter, std::optional<Values> start)
      : view_(view), filter_(filter), preview_(view, filter), defaults_(filter.InitialValues()) {
    // Before the values are chosen, as both they and Reset use the suggestion.
    if (filter.suggest) filter.suggest(defaults_, preview_.FullScene());
    const auto last = memory_.lastValues.find(filter.command);
    // `start` wins; remembered values count only for a filter that suggests none.
    values_ = start ? *start : last == memory_.lastValues.end() || filter.suggest ? defaults_ : last->second;

    dialog_.SetTitle(GetServices().commandText(filter.command));
    dialog_.SetHelpId(filter.helpTopic);
    dialog_.SetWorksOnImage(true);
    dialog_.idle = [this] { RefineAtRest(); };
    dialog_.SetIdleFrequency(kIdleAlways);
    BindParameters();
    AddDetail();
    if (filter.hint == ListItem()) dialog_.LeaveOut("note"_code);
    form_.Check("prev"_code, shown_);
    form_.Button("rset"_code, [this] {
      values_ = defaults_;
      Follow();
    });
    form_.OnChange([this] { Follow(); });
    // Until now the preview has no values, and offers nothing to draw.
    Follow();
  }

  std::unique_ptr<TFilterCommand> Run() {
    // A copy, so that the replacements below can hand clicks and cursors on to the former hooks
    // instead of calling themselves.
    const ImageViewHooks tools = GetImageViewHooks();
    const ScopedValue clicks(
        GetImageViewHooks(),
        ImageViewHooks{.setCursor =
                           [&](TImageView& view, LongPoint point) {
                             if (!PixelToTake(view, point)) return tools.setCursor(view, point);
                             SetCursorById(filter_.takesClick ? kCursorEyedropper : kCursorPrecise);
                             return true;
                           },
                       .mouseDown =
                           [&](TImageView& view, LongPoint point, const platform::MouseEvent& event) {
                             const auto pixel = PixelToTake(view, point);
                             pixel ? TakeClick(*pixel) : tools.mouseDown(view, point, event);
                           }});

    // Beside the photo rather than over its middle.
    const LongRect area = Application().Frame().WorkArea().InsetByPoint(
        {platform::look::kCaptionHeight * 2, platform::look::kGroupGap});
    // Only the horizontal part, as the right edge is kept: a corner at 1000 puts a dialog 300 wide
    // at 700.
    const LongPoint width = {0, dialog_.Size().h};
    dialog_.SetLocation(memory_.dialogCorner.value_or(LongPoint{area.top, area.right}) - width);
    const FourCharCode answer = form_.Pose();
    // Kept after Cancel too, while the values below are kept only after OK.
    memory_.dialogCorner = dialog_.GetFrame().TopLeft() + width;
    if (answer != kOkItem) RaiseFailure(kErrSilent);

    // Equal values leave the preview's run as it is; other ones discard it, and the command then
    // plans its own.
    preview_.SetValues(values_);
    // The click is left out, as it is a place in this image only.
    memory_.lastValues[filter_.command] = {values_.numbers};
    return std::make_unique<TFilterCommand>(view_, filter_, values_, preview_.TakeRun());
  }

private:
  void BindParameters() {
    size_t sliders = 0;
    bool hasChoice = false;
    Mnemonics letters;
    // Reserved first, so that no parameter's label takes a letter of these two.
    letters.Reserve(form_.Get<TCheckBox>("prev"_code).GetControlTitle());
    letters.Reserve(form_.Get<TButton>("rset"_code).GetControlTitle());
    for (size_t index = 0; index < filter_.parameters.size(); ++index) {
      const Parameter& parameter = filter_.parameters[index];
      // A size of 2.5 is 25 in its control, with one decimal; other units go in whole numbers.
      const int scale = parameter.unit == Unit::kSize ? 10 : 1;
      const auto scaled = [=](double number) { return int32_t(std::lround(number * scale)); };
      const Bound<int32_t> value(
          [=, this] { return scaled(values_[index]); },
          [=, this](int32_t shown) { values_.numbers[index] = double(shown) / scale; });
      // A choice takes no slider, so the numbers fill the items in their own order. There must not
      // be more of them than kSliderItems has.
      const FourCharCode item = parameter.unit == Unit::kChoice ? "choi"_code : kSliderItems[sliders++];
      TView& row = form_.Get(item);
      row.RequireSubView<TStaticText>("name"_code)
          .SetCaption(letters.Assign(GetIndexedString(parameter.label)));
      if (parameter.unit == Unit::kChoice) {
        form_.Get<TPopup>("kind"_code).SetMenu(GetMenuRecord(parameter.choices), 1);
        form_.Choice("kind"_code, value);
        hasChoice = true;
      } else {
        row.RequireSubView<TStaticText>("unit"_code).SetText(TextOrNothing(UnitText(parameter.unit)));
        form_.Number(
            item, value,
            {.range = {scaled(parameter.least), scaled(parameter.most)}, .format = {.decimals = scale / 10}});
      }
    }
    if (!hasChoice) dialog_.LeaveOut("choi"_code);
    // One number leaves `sliders` at 1, and the second and third rows go.
    for (; sliders < std::size(kSliderItems); ++sliders) dialog_.LeaveOut(kSliderItems[sliders]);
  }

  void AddDetail() {
    if (!filter_.showsDetail) return dialog_.LeaveOut("zoom"_code);
    proxy_ = &form_.Get("hole"_code).AddSubView(std::make_unique<TProxyView>(view_.Document()));
    proxy_->SetChannelState(view_.GetChannelState());
    preview_.AddView(*proxy_);
    // Starts in the middle of what is both seen and selected, or of the selection when that is
    // scrolled out of view.
    const LongRect seen = view_.VisibleImageRect(), selected = preview_.FullScene().area;
    const LongRect middle = seen.Overlaps(selected) ? seen.Intersect(selected) : selected;
    proxy_->ShowPoint(middle.TopLeft() + LongPoint{middle.Height() / 2, middle.Width() / 2});
  }

  // Nothing for a click that is not meant for this filter.
  std::optional<LongPoint> PixelToTake(const TImageView& view, LongPoint point) const {
    // With the space bar down, the click is left to the tools.
    if (&view != &view_ || !(proxy_ || filter_.takesClick) || ModifierState::ReadKeyboard().space)
      return std::nullopt;
    const LongPoint pixel = view_.GetZoom().ViewToImageRect(LongRect::At(point, {1, 1})).TopLeft();
    return view_.Document().GetBounds().ContainsPoint(pixel) ? std::optional(pixel) : std::nullopt;
  }

  void TakeClick(LongPoint pixel) {
    // The piece at actual size moves without a new plan; only a click that is a value needs one.
    if (proxy_) proxy_->ShowPoint(pixel);
    if (!filter_.takesClick) return;
    values_.click = pixel;
    Follow();
  }

  void Follow() {
    preview_.SetValues(values_);
    preview_.SetShown(shown_);
    restsFrom_ = GetServices().ticks() + kTicksOfRest;
    // The constructor has taken the note's item out of such a dialog.
    if (filter_.hint == ListItem()) return;
    // Asking for the note plans the filter at full size, if that has not been done for these
    // values.
    const ListItem note = preview_.Note();
    form_.Get<TStaticText>("note"_code).SetTextFromList(note == ListItem() ? filter_.hint : note);
  }

  void RefineAtRest() {
    // Refine is not called before the values have rested, and when it returns false no further
    // turn is asked for.
    const bool goesOn = GetServices().ticks() >= restsFrom_ && preview_.Refine();
    if (!goesOn) return;
    dialog_.SetIdleFrequency(kIdleAlways);
    Application().RequestIdleTurn();
  }

  TImageView& view_;
  const Filter& filter_;
  FilterMemory& memory_ = GetFeatures().Shared<FilterMemory>();
  FilterPreview preview_;
  Values defaults_;
  Values values_;
  bool shown_ = true;
  int64_t restsFrom_ = 0;
  Form form_{kViewFilter};
  // Declared after the form that it comes from; the cast throws std::bad_cast if the dialog is of
  // another class.
  TFilterPreviewDialog& dialog_ = dynamic_cast<TFilterPreviewDialog&>(form_.Dialog());
  TProxyView* proxy_ = nullptr;
};

}  // namespace

void RunFilter(TImageView& view, const Filter& filter, std::optional<Values> start) {
  if (filter.parameters.empty()) return PostEvent(std::make_unique<TFilterCommand>(view, filter, Values()));
  if (filter.ask) {
    const FilterTarget target = FilterTarget::Of(view.Document(), view.TargetChannels(), filter.moves);
    std::optional<SceneSample> sample;
    Values values = filter.ask(start.value_or(filter.InitialValues()), target.SceneAt(1, sample));
    return PostEvent(std::make_unique<TFilterCommand>(view, filter, std::move(values)));
  }
  // The dialog lives until the command is posted. Cancel raises a failure in Run, so that nothing
  // is posted.
  PostEvent(FilterDialog(view, filter, std::move(start)).Run());
}

void AddFilterCommand(Features& features, const Filter& filter, CommandNumber number) {
  const auto when = [&filter](const ViewMenuState& state) { return CanRunFilter(filter, state); };
  const auto perform = [&filter](const ViewMenuState& state) { RunFilter(state.view, filter); };
  PhotoCommandsOf(features).Add(number != 0 ? number : filter.command, when, perform);
}

void InstallFilterDialog(Features&) {
  RegisterClass<TFilterPreviewDialog>("TFilterPreviewDialog");
}
