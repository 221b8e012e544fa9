/*
 * Runs the colour picker, for the pair of paint colours or for a single colour. A ColorChooser
 * owns the form and a working copy of the colours; patches, ramp, swatches and clicks in a photo
 * all change that copy, and Show then brings the controls in line with it. Callers get the colours
 * only after an OK. While the dialog is up, hooks of the image views turn a drag in a photo into
 * sampling. Installation registers the view classes and puts the choice between this picker and
 * the desktop's behind a hook.
 */
#include "color/pickers/color_dialog.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>

#include "codes/color/pickers.h"
#include "color/pickers/color_list_view.h"
#include "color/pickers/color_ramp.h"
#include "color/pickers/swatches.h"
#include "core/scope_guard.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "document/view/view_colors.h"
#include "document/view/view_hooks.h"
#include "framework/application/application_base.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/views/track_command.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "graphics/drawing/smooth_shapes.h"
#include "platform/look.h"
#include "shell/preferences_record.h"

namespace {

constexpr FourCharCode kPickerPlace = "cpkL"_code;

ColorSpec SpecOfRGB8(RGB8 color) {
  return ColorSpec::FromRGB8(color[0], color[1], color[2]);
}

// A patch with a ring around it while it is the one that is being chosen.
class TColorLayerControl final : public TColorPatch {
public:
  using TColorPatch::TColorPatch;

  void SetSelected(bool selected) {
    // Show sets both patches each time, so only a real change is drawn again.
    if (std::exchange(selected_, selected) != selected) InvalidateAll();
  }

protected:
  void Draw(GraphicsPort& port, const LongRect&) override {
    namespace look = platform::look;
    const auto fill = [&](int32_t inset, RGB16Color color) {
      // Each fill covers the middle of the one before, so they have to go from the outside in.
      // What stays visible is a ring 2 wide, a gap of 1, an edge of 1 and then the colour. The
      // corners lose the inset from their radius, to stay parallel.
      FillRoundedRect(port, GetExtent().InsetByPoint({inset, inset}), look::kWindowCorner - inset, color);
    };
    if (selected_) {
      fill(0, ToRGB16Color(look::kAccent));
      fill(2, ToRGB16Color(look::kFace));
    }
    fill(3, ToRGB16Color(look::kEdge));
    fill(4, GetColor());
  }

  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override {
    // A double click on the other patch falls through and counts as a press that selects it.
    if (selected_ && event.clicks == 2) return HandleEvent(kEventColorDoubleClicked, this);
    // Tells DoEvent that a hit during this call comes from the mouse, so that a single click on
    // the chosen patch does not open anything.
    const ScopedValue mousePress(isMousePress_, true);
    TColorPatch::DoMouseCommand(point, event);
  }

  // By the keyboard, a press on the patch that is chosen already does what a double click does.
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    const bool opens = number == kEventColorPatchHit && selected_ && !isMousePress_;
    TColorPatch::DoEvent(opens ? kEventColorDoubleClicked : number, source, event);
  }

private:
  bool selected_ = false;
  bool isMousePress_ = false;
};

// Clicks go through to document windows, or no colour could be picked up from a photo while the
// dialog is open.
class TColorDialog final : public TKVDialog {
public:
  using TKVDialog::TKVDialog;

protected:
  bool LetsMouseThroughTo(const TWindow& window) const override {
    return window.PlatformWindow().Kind() == platform::WindowKind::kDocument;
  }
};

// Tells the colours under a drag in a photo.
class TPhotoSampler final : public TTrackCommand {
public:
  TPhotoSampler(TImageView& view, LongPoint start, std::function<void(const ColorSpec&)> take)
      : TTrackCommand(kCmdChooseColors, view, start), view_(view), take_(std::move(take)) {}

protected:
  void TrackConstrain(TrackStep&) override {}
  void TrackFeedback(GraphicsPort&, const TrackStep&) override {}
  void TrackHook(const TrackStep& step) override {
    // Where there is nothing to sample, the last colour stays.
    if (const std::optional<ColorSample> sample = SampleColor(view_, step.next)) take_(sample->color);
  }

private:
  TImageView& view_;
  std::function<void(const ColorSpec&)> take_;
};

class ColorChooser {
public:
  explicit ColorChooser(const ColorPair& colors) : colors_(colors) {
    // The list gets a copy of the swatches. Run writes it back after an OK.
    list_.SetColors(swatches_.colors);
    list_.AllowDeleting();
    BindPatch("fore"_code, PaintColor::kForeground);
    BindPatch("back"_code, PaintColor::kBackground);
    form_.Choice("whic"_code, which_).OnChange([this] { Show(); });
    form_.Choice("kind"_code, kind_).OnChange([this] {
      // A new kind also takes the present colours as its ends, which may have moved since by picks
      // in the ramp.
      ramp_.SetKind(kind_);
      ShowInRamp();
    });
    form_.Item("ramp"_code).On(kEventRampColorPicked, [this] {
      // The ramp keeps its ends, or it would slide away under the drag.
      Chosen().SetRGB16(ramp_.PickedColor());
      Show();
    });
    BindSwatches();
    Show();
  }

  // For a single colour: the background patch and the labels go, and the foreground patch takes
  // the width of the view around it. The choice stays on the foreground, whose patch is the only
  // one left to press.
  void LeaveOutBackground(const std::string& title) {
    if (!title.empty()) form_.Dialog().SetTitle(title);
    for (const FourCharCode item : {"back"_code, "bstr"_code, "fstr"_code}) ShowItem(form_.Get(item), false);
    TView& patch = form_.Get("fore"_code);
    patch.Resize({patch.Size().v, patch.SuperView()->Size().h});
  }

  std::optional<ColorPair> Run() {
    // Borrowing the eyedropper instead would put down the current tool, and end what it is in the middle of.
    const ScopedValue sampling(GetImageViewHooks(), SamplingHooks());
    const ScopedValue<decltype(ApplicationHooks::toolClaimsClick)> staysBehind(
        Application().Hooks().toolClaimsClick, [](auto&...) { return true; });
    // Anything but OK drops the colours and the edits of the list, apart from what Keep has
    // stored.
    if (form_.Pose(&GetFeatures().SectionWithCode<TSettingsRecord>(kPickerPlace)) != kOkItem) {
      return std::nullopt;
    }
    swatches_.colors = list_.Colors();
    return colors_;
  }

private:
  // A reference into the pair, so that assigning to it changes the colour that is being edited.
  ColorSpec& Chosen() { return which_ == PaintColor::kForeground ? colors_.foreground : colors_.background; }

  void BindPatch(FourCharCode item, PaintColor which) {
    // The handlers hold `this`, so a chooser must stay where it is while its form lives.
    const auto select = [this, which] {
      which_ = which;
      Show();
    };
    const auto askDesktop = [this] {
      if (const std::optional<ColorSpec> color = PickSystemColor(Chosen())) Take(*color);
    };
    form_.Item(item).On(kEventColorPatchHit, select).On(kEventColorDoubleClicked, askDesktop);
  }

  void BindSwatches() {
    form_.Item("swtc"_code)
        .On(kEventListColorChosen, [this] { Take(SpecOfRGB8(*list_.SelectedColor())); })
        .On(kEventListColorDeleted, [this] { Show(); });
    form_.Button("adds"_code, [this] { Keep(Chosen().GetRGB8()); }).EnabledIf([this] {
      return list_.Colors().size() < Swatches::kMost;
    });
    form_.Button("rmov"_code, [this] { list_.DeleteSelected(); }).EnabledIf([this] {
      return list_.SelectedColor().has_value();
    });
  }

  // Also for whoever then cancels: all else that was done to the list takes an OK.
  void Keep(RGB8 color) {
    list_.SelectOrAddColor(color);
    std::vector<RGB8>& kept = swatches_.colors;
    // The list and the stored swatches can differ, so room is checked for each. If the stored ones
    // are full and one was deleted from the list, a new colour goes into the list alone and is
    // stored by an OK.
    if (kept.size() < Swatches::kMost && std::ranges::count(kept, color) == 0) kept.push_back(color);
  }

  ImageViewHooks SamplingHooks() {
    const auto take = [this](const ColorSpec& color) {
      Take(color);
      // The drag is still going on, so the controls are refreshed and drawn at once to follow it.
      form_.Refresh();
      form_.Dialog().UpdateNow();
    };
    return {.setCursor =
                [](TImageView&, LongPoint) {
                  SetCursorById(kCursorEyedropper);
                  return true;
                },
            .mouseDown =
                [take](TImageView& view, LongPoint point, const platform::MouseEvent& event) {
                  // Other buttons do nothing here.
                  if (event.button != platform::MouseButton::kLeft) return;
                  PostEvent(std::make_unique<TPhotoSampler>(view, point, take));
                }};
  }

  void Take(const ColorSpec& color) {
    Chosen() = color;
    // Unlike a pick in the ramp, a colour from elsewhere gives the ramp new ends.
    ShowInRamp();
    Show();
  }

  // The ends are always foreground and background, whichever of them is chosen.
  void ShowInRamp() { ramp_.SetEnds(colors_.foreground.GetScreenRGB(), colors_.background.GetScreenRGB()); }

  // Call this after each change of the colours or of the choice. It leaves the ramp alone, which
  // needs ShowInRamp.
  void Show() {
    for (const PaintColor which : {PaintColor::kForeground, PaintColor::kBackground}) {
      auto& patch =
          form_.Get<TColorLayerControl>(which == PaintColor::kForeground ? "fore"_code : "back"_code);
      patch.SetColor(colors_[which].GetScreenRGB());
      patch.SetSelected(which == which_);
    }
    list_.SelectColor(Chosen().GetRGB8());
  }

  ColorPair colors_;
  PaintColor which_ = PaintColor::kForeground;
  RampKind kind_ = RampKind::kColors;
  Swatches& swatches_ = GetFeatures().Shared<Swatches>();
  // Has to stay above the ramp and the list: members are initialised in this order, and those two
  // are looked up in the form.
  Form form_{kViewColorPicker};
  TColorRamp& ramp_ = form_.Get<TColorRamp>("ramp"_code);
  TColorListView& list_ = form_.Get<TColorListView>("swtc"_code);
};

std::optional<ColorSpec> PickInPreferredWindow(const std::string& prompt, const ColorSpec& initial) {
  // The prompt is shown by the program's own dialog only; the desktop's gets just the colour to
  // start from.
  return GetPreferences().colorPicker == kDesktopColorPicker ? PickSystemColor(initial)
                                                             : RunColorPickerDialog(prompt, initial);
}

void ChoosePaintColors(const ViewMenuState&) {
  if (const std::optional<ColorPair> colors = RunColorPickerDialog(PaintColors().Current())) {
    PaintColors().SetPaintColors(*colors);
  }
}

}  // namespace

std::optional<ColorSpec> RunColorPickerDialog(const std::string& title, const ColorSpec& initial) {
  // The second colour is not shown, but the ramp can still mix with it.
  const auto& [paint, background] = PaintColors().Current();
  // If the colour to start from is the background, the paint colour becomes the other end, since a
  // ramp between two equal colours would have nothing to mix.
  ColorChooser chooser({initial, initial == background ? paint : background});
  chooser.LeaveOutBackground(title);
  const std::optional<ColorPair> colors = chooser.Run();
  return colors ? std::optional(colors->foreground) : std::nullopt;
}

std::optional<ColorPair> RunColorPickerDialog(const ColorPair& initial) {
  return ColorChooser(initial).Run();
}

void InstallColorPicker(Features& features) {
  // The chooser asks its form for views of these types, so they have to be registered before it
  // first opens.
  RegisterClass<TColorDialog>("TColorDialog");
  RegisterClass<TColorLayerControl>("TColorLayerControl");
  RegisterClass<TColorListView>("TColorListView");
  RegisterClass<TColorRamp>("TColorRamp");
  features.Remember<Swatches>("swat"_code, 1);
  features.Section<TSettingsRecord>(kPickerPlace);
  // Whoever picks a colour through this hook gets the window that the preferences name at that
  // moment.
  features.Shared<ColorPickerHooks>().pickColor = PickInPreferredWindow;
  PhotoCommandsOf(features).Add(
      kCmdChooseColors, [](const ViewMenuState&) { return true; }, ChoosePaintColors);
}
