/*
 * Lets the user draw, adjust and accept a crop frame, keeps the settings for it, and offers a
 * command that trims to a rectangular selection. The tool owns the options, while the frame
 * belongs to the mode that TCropMode::Running answers. Presses are handed to trackers, changes in
 * the options form go on to the running frame, and leaving the tool cancels it. InstallCropTool
 * connects the tool, the menu commands, the arrow keys and the figures for the info display.
 */
#include "tools/crop/crop_tool.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "codes/commands/crop.h"
#include "codes/tools/base.h"
#include "codes/tools/crop.h"
#include "codes/tools/move.h"
#include "commands/canvas/crop_command.h"
#include "commands/transform/turn_photo.h"
#include "document/image/image_document.h"
#include "document/info/info_updates.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "framework/controls/units.h"
#include "framework/dialogs/form.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"
#include "graphics/drawing/pictures.h"
#include "shell/preferences_record.h"
#include "tools/base/tool_box.h"
#include "tools/crop/crop_trackers.h"
#include "tools/move/move_tool.h"
#include "tools/selection/selection_trackers.h"

namespace {

// The fields count hundredths.
constexpr double kStepsPerUnit = 100;
constexpr NumberFormat kCropFieldFormat = {.decimals = 2, .dropTrailingZeros = true};

int CropUnitOfRulers() {
  return CropLength::kPixels + static_cast<int>(GetPreferences().rulerUnit);
}

// `unitSize` answers what one of the field's units is in the value's. An empty field is 0.
Bound<std::optional<int32_t>> BindOptionalAmount(Fixed& value, double largest,
                                                 std::function<double()> unitSize) {
  // The value is kept in pixels or inches whatever the field shows: 2 inches in a field of
  // centimeters read 5.08, which is 508 steps. The unit's size is asked for at each call because
  // the user may change the unit while the form is open.
  const auto get = [&value, unitSize]() -> std::optional<int32_t> {
    if (value == 0) return std::nullopt;
    return RealToLong(std::round(FixedToReal(value) / unitSize() * kStepsPerUnit));
  };
  const auto set = [&value, largest, unitSize](std::optional<int32_t> steps) {
    // A blank field is stored as 0, which the options take as not given. The limit applies to the
    // stored value, after the unit has been converted.
    value = RoundToFixed(std::min(steps.value_or(0) / kStepsPerUnit * unitSize(), largest));
  };
  return {value, get, set};
}

// The one in this view.
TCropMode* CropModeOf(const TImageView& view) {
  // A frame may be running in another view, and callers here must not act on that one.
  TCropMode* mode = TCropMode::Running();
  return mode && &mode->View() == &view ? mode : nullptr;
}

class TCropTool final : public TTool {
public:
  TCropTool()
      : TTool({.id = ToolId::kCrop,
               .code = "crop"_code,
               .version = CropOptions::kVersion,
               .oldestVersion = CropOptions::kOldestVersion,
               .name = kTextCropTool,
               .icon = kIconCropTool,
               .cursor = kCursorCrop,
               .preciseCursor = kCursorPrecise,
               .options = kViewCropOptions}) {}

  TTool& GetEffectiveTool(const ModifierState& keys) override {
    TTool& tool = TTool::GetEffectiveTool(keys);
    // Command gives way to the default tool just while no frame is running. With a frame, a press
    // with Command has to reach this tool, since the tracker then moves the frame.
    return &tool == this && keys.command && !TCropMode::Running() ? OrElseThis(ToolId::kDefault) : tool;
  }

  ListItem Hint(const ModifierState&) const override {
    if (!TCropMode::Running()) return kHintDrawCropFrame;
    return TCropMode::Running()->CanTurn() ? kHintAdjustCropFrame : kHintAdjustUprightCropFrame;
  }

  void SetCursor(TImageView& view, LongPoint point) override {
    const TCropMode* mode = CropModeOf(view);
    // Without a mode the hit has to be kNothing, as a default BoxHit is taken to be: the return
    // below is what keeps a null mode from being used for the cursor.
    const BoxHit hit = mode ? mode->Box().HitTest(point) : BoxHit{};
    if (hit.kind == BoxHit::kNothing) return TTool::SetCursor(view, point);
    SetCursorById(hit.kind == BoxHit::kInside ? kCursorMove : mode->Box().CursorFor(hit));
  }

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) override {
    if (TCropMode* mode = CropModeOf(view)) {
      const BoxHit hit = mode->Box().HitTest(point);
      // A press outside the frame accepts the crop; one on a handle or inside it starts an
      // adjustment.
      return hit.kind == BoxHit::kNothing ? mode->Accept() : StartCropTracker(*mode, hit, event);
    }
    // This comes first so that a photo that is refused keeps its selection.
    RequireTrimmable(view);
    PostDropSelection(view);
    StartNewCropFrame(view, event, options_);
  }

  // The first arrow key brings the frame that the next ones move.
  bool TakeKey(const platform::KeyEvent& key, TImageView& view) {
    // With a selection the arrow keys are left to others, so the key is not taken. Once a frame is
    // begun this key is used up and does not move it.
    if (!IsCurrent() || !NudgeOf(key, view) || view.Document().Selection().HasSelection()) return false;
    RequireTrimmable(view);
    TCropMode::BeginInMiddle(view, options_);
    return true;
  }

  // A photo that was turned by hand has empty corners: the frame lies inside them.
  void Activate() override {
    TImageView* view = ActiveImageView();
    if (!view || !CheckCanEditTarget(*view)) return;
    if (const auto part = PartWithoutEmptyCorners(*view->Document().ImageData()))
      TCropMode::Begin(*view, *part, options_);
  }
  // Choosing the tool again while it is in hand drops the frame, just as leaving it does.
  void Reselect() override { Deactivate(); }
  void Deactivate() override {
    if (TCropMode::Running()) TCropMode::Running()->Cancel();
  }

  void BindOptions(Form& form) override {
    form.Check("fixt"_code, options_.isFixed);
    BindSide(form, "cols"_code, "colU"_code, options_.width);
    BindSide(form, "rows"_code, "rowU"_code, options_.height);
    BindResolution(form);
    // The condition that follows asks for an active view, which this action uses without a check
    // of its own.
    form.Button("frnt"_code, [this] { TakeSizeOf(ImageSize::Of(ActiveImageView()->Document())); })
        .EnabledIf([this] { return options_.isFixed && ActiveImageView(); });
    form.OnChange(ShowOptionsInFrame);
  }

  void ResetSettings() override {
    options_ = {};
    // Rulers that show pixels would give kPixels, so the next unit is taken instead and both sides
    // start as lengths on paper.
    options_.width.unit = options_.height.unit = std::max(CropUnitOfRulers(), CropLength::kPixels + 1);
  }

private:
  static void RequireTrimmable(TImageView& view) {
    WithFailureMessage(kTextCropping, [&] {
      if (view.Role() == ViewRole::kScratch) RaiseFailure(kErrScratchPadKeepsSize);
      // The tool may have been in hand before this photo came to the front.
      Application().UpdateMenusIfStale();
      // Relies on the menus being brought up to date just above; 0 means that the command is
      // available.
      if (const AlertNumber why = WhyCommandIsGreyed(kCmdCropTool); why != 0) RefuseWithNotice(why);
      RequireEditableTarget(view);
    });
  }

  static void ShowOptionsInFrame() {
    if (TCropMode::Running()) TCropMode::Running()->FollowOptions();
  }

  void ExchangeSettings(FieldExchange& fields) override {
    // Reading follows the version that the record was written with, so that the oldest form is not
    // asked for its flag. Writing uses the current one.
    options_.Exchange(fields, fields.IsReading() ? StoredVersion() : Version());
  }

  void BindSide(Form& form, FourCharCode number, FourCharCode units, CropLength& side) {
    // The side is held by reference, so the scale follows its unit as that changes. The bindings
    // refer to options_ as well, so the tool has to outlive the form.
    const auto unitSize = [&side] {
      return ScaleToInches(LengthUnit(side.unit - CropLength::kPixels)).scale;
    };
    const auto isFixed = [this] { return options_.isFixed; };
    form.NumberOrBlank(number, BindOptionalAmount(side.value, kMaxImageSide, unitSize),
                       {{1, int32_t(kMaxImageSide * kStepsPerUnit)}, kCropFieldFormat})
        .EnabledIf(isFixed);
    // The menu counts from 0 and the stored units from 1. A choice goes through SetUnit because
    // the value may have to be converted along with the unit.
    form.Choice(units, {side, [&side] { return side.unit - CropLength::kPixels; },
                        [this, &side](int position) { SetUnit(side, CropLength::kPixels + position); }})
        .EnabledIf(isFixed);
  }

  void BindResolution(Form& form) {
    // The stored resolution is per inch in both cases. One pixel per centimeter is 2.54 per inch,
    // so 300 per inch shows as 118.11.
    const auto unitSize = [this] {
      const bool isPerInch = options_.resolutionUnit == DensityUnit::kPerInch;
      return isPerInch ? 1 : 1 / ScaleToInches(LengthUnit::kCentimeters).scale;
    };
    const auto isFixed = [this] { return options_.isFixed; };
    form.NumberOrBlank(
            "res "_code, BindOptionalAmount(options_.resolution, kFinestCropResolution, unitSize),
            {{int32_t(kStepsPerUnit), int32_t(kFinestCropResolution * kStepsPerUnit)}, kCropFieldFormat})
        .EnabledIf(isFixed);
    // No conversion is needed here: the choice changes how the stored number is shown, not the
    // number.
    form.Choice("resU"_code, options_.resolutionUnit, {DensityUnit::kPerInch, DensityUnit::kPerCentimeter})
        .EnabledIf(isFixed);
  }

  // The side stays as long, where a resolution tells how long that is.
  void SetUnit(CropLength& side, int unit) const {
    const TImageView* view = ActiveImageView();
    const double resolution = options_.ResolutionFor(view ? ImageSize::Of(view->Document()) : ImageSize{});
    // Lengths on paper are all stored in inches, so a value changes only between pixels and paper.
    // At 300 per inch, 2 inches become 600 pixels, and 600 pixels become 2 inches again. With no
    // resolution known, the number stays and just the unit changes.
    if (resolution != 0 && (side.unit == CropLength::kPixels) != (unit == CropLength::kPixels)) {
      const double pixels = std::min<double>(std::round(side.InPixels(resolution)), kMaxImageSide);
      side.value = RoundToFixed(unit == CropLength::kPixels ? pixels : pixels / resolution);
    }
    // This has to come last, since InPixels above still reads the old unit.
    side.unit = unit;
  }

  void TakeSizeOf(const ImageSize& photo) {
    // Both sides start in pixels, the default unit. The resolution must be in place before
    // SetUnit, which uses it to turn them into the unit of the rulers.
    options_ = {{IntToFixed(photo.pixels.h)},
                {IntToFixed(photo.pixels.v)},
                photo.resolution,
                photo.resolutionUnit,
                true};
    SetUnit(options_.width, CropUnitOfRulers());
    SetUnit(options_.height, CropUnitOfRulers());
    ShowOptionsInFrame();
  }

  CropOptions options_;
};

bool CanCropToSelection(const ViewMenuState& state) {
  // Trimming to a selection of the whole photo would change nothing, so the command is off for it.
  return state.hasSelection && state.isRectangleSelected && !state.document.Selection().SelectsEverything();
}

std::optional<CropInfo> CropInfoIn(const TImageView& view) {
  // A full turn of two pi is 3600 tenths of a degree, so a quarter of pi gives 450.
  constexpr double kTenthsPerRadian = 1800 / std::numbers::pi;
  const TCropMode* mode = CropModeOf(view);
  if (!mode) return std::nullopt;
  const CropFrame& frame = mode->Frame();
  // Reports the size after the crop, which differs from the frame's own when the options fix one.
  const ImageSize output = mode->Options().ComputeCropOutput(frame.size, ImageSize::Of(view.Document()));
  return CropInfo{output.pixels, output.resolution, int(std::lround(-frame.angle * kTenthsPerRadian))};
}

void CropToSelection(const ViewMenuState& state) {
  PostEvent(NewCropCommand(state.document, state.document.Selection().GetClippedSelection().rect));
}

}  // namespace

void InstallCropTool(Features& features) {
  // The commands below keep a reference to the tool, so it has to live as long as they do.
  auto& tool = AddTool<TCropTool>(features);
  features.Shared<InfoHooks>().cropIn = CropInfoIn;
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(
      kCmdCropTool, [&tool](const ViewMenuState&) { return CommandState(true).Checked(tool.IsCurrent()); },
      [](const ViewMenuState&) { SetCurrentTool(ToolId::kCrop); });
  commands.Add(kCmdCrop, CanCropToSelection, CropToSelection);
  commands.AddKeys(
      [&tool](const platform::KeyEvent& key, TImageView& view) { return tool.TakeKey(key, view); });
}
