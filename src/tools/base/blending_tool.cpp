/*
 * Keeps the blend mode, strength and transparency setting of a painting tool and binds them to its
 * options form. The settings live in stored_, but GetBlendMode and GetStrength go through
 * SettingsOwner, which hands out the partner's while that tool is current. ModeIn narrows the
 * chosen mode to what a view's target allows, and GetBlendState builds on it to describe one
 * stroke's blending in that view. Nothing on this path changes stored_, so a mode that one photo
 * refuses is back with the next that allows it.
 */
#include "tools/base/blending_tool.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "document/image/channel_lists.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "tools/base/tool_box.h"

namespace {

bool CanChangeTransparency(const TImageView& view) {
  return static_cast<bool>(view.Document().ImageData()->TargetTransparencyForMask(view.TargetChannels()));
}

// An indexed image lacks shades only in its channel 0; with another channel as the target it has
// them.
bool TargetHasShades(const TImageView& view) {
  const ImageMode mode = view.Document().Mode();
  return mode != ImageMode::kBitmap && !(mode == ImageMode::kIndexed && view.IsTargetChannel(0));
}

// Without a photo every mode can be chosen.
bool AllowsMode(const TImageView* view, BlendMode mode) {
  if (!view) return true;
  const EffectiveMode target = EffectiveModeOfChannels(view->Document(), view->TargetChannels());
  return BlendModeAllowedForMode(mode, target.mode, target.reach) &&
         (!BlendModeNeedsTransparency(mode) || CanChangeTransparency(*view));
}

// Greys the items that the active photo does not allow, whenever the form is refreshed.
void GreyModesOfActivePhoto(Form& form, TPopup& popup, BlendModeList modes) {
  using Flags = std::vector<bool>;
  // Captures the list by value, because the form calls this long after the function has returned.
  const auto allowed = [modes] {
    Flags flags;
    for (const BlendMode mode : modes) flags.push_back(AllowsMode(ActiveImageView(), mode));
    return flags;
  };
  const auto show = [&popup](const Flags& flags) {
    for (int item = 1; item <= std::ssize(flags); ++item) {
      // Pop-up items count from 1 and flags from 0. The flags include separators, which keeps both
      // in step.
      if (!popup.IsSeparator(item)) popup.EnableItem(item, flags[item - 1]);
    }
  };
  // Binds one way only: the state goes to the pop-up, and nothing is ever read back from it.
  form.Bind<Flags>(popup, {allowed, [](const Flags&) {}}, {show, [] { return std::nullopt; }});
}

}  // namespace

TBlendingTool::TBlendingTool(const ToolDescription& description, const BlendingDescription& blending)
    : TTool(description), blending_(blending) {
  // Named with its class because a constructor does not reach a subclass's override; a subclass
  // has to set its own defaults itself.
  TBlendingTool::ResetSettings();
}

// Without a partner the empty optional equals no id, so the tool itself is the answer. A partner
// must be a TBlendingTool too, or the cast throws.
const TBlendingTool& TBlendingTool::SettingsOwner() const {
  const TTool& current = Tools().Current();
  return current.Id() == blending_.partner ? dynamic_cast<const TBlendingTool&>(current) : *this;
}

BlendMode TBlendingTool::GetBlendMode() const {
  if (!HasBlendModes()) return blending_.mode;
  // Partners have their modes in the same order.
  const TBlendingTool& owner = SettingsOwner();
  // Carries over the position, not the mode: the third entry of the partner's menu gives the third
  // of this one. A stored mode missing from the owner's menu counts as the first entry. The owner
  // must have a menu as well.
  return BlendModeAtIndex(BlendModeMenuIndex(BlendModeFromSettings(owner.stored_), owner.Modes()).value_or(1),
                          Modes());
}

// Writes this tool's own setting, even while the getters answer with the partner's.
void TBlendingTool::SetBlendMode(BlendMode mode) {
  stored_.SetMode(mode);
  UpdateOptionsView();
}

BlendMode TBlendingTool::ModeIn(const TImageView* view) const {
  const BlendMode mode = GetBlendMode();
  // A fixed mode is returned without asking the target.
  return !HasBlendModes() || AllowsMode(view, mode) ? mode : BlendMode::kNormal;
}

std::optional<int> TBlendingTool::GetStrength() const {
  // Whether there is a strength depends on this tool's kind, though the value may be the
  // partner's.
  if (GetStrengthKind() == StrengthKind::kNone) return std::nullopt;
  return SettingsOwner().stored_.opacityPercent;
}

uint8_t TBlendingTool::GetOpacity255() const {
  // The kind is tested first, so GetStrength has a value to dereference. 50 percent gives (12750 +
  // 50) / 100 = 128.
  return GetStrengthKind() == StrengthKind::kOpacity ? PercentToByte(*GetStrength()) : 255;
}

ToolBlendState TBlendingTool::GetBlendState(const TImageView& view) const {
  const BlendMode mode = ModeIn(&view);
  // Without shades a pixel is painted or not, and less than half the strength would paint none.
  const bool canBeFaint = TargetHasShades(view) || mode == BlendMode::kDissolve;
  return {.mode = mode,
          .preserveTransparency = PreserveTransparencyForMode(mode, stored_.preserveTransparency),
          .antiAlias = stored_.antiAlias,
          .opacity = canBeFaint ? GetOpacity255() : uint8_t{255}};
}

bool TBlendingTool::UsesSoftEdges() const {
  const TImageView* view = ActiveImageView();
  return !view || GetBlendMode() == BlendMode::kDissolve || TargetHasShades(*view);
}

void TBlendingTool::BindOptions(Form& form) {
  BindStrength(form);
  if (!HasBlendModes()) return;
  BindModes(form);
  // Goes by the tool's default mode, not the chosen one, as binding happens only once.
  if (BlendModeUsesPaintColor(blending_.mode)) BindPreserveTransparency(form);
}

void TBlendingTool::BindStrength(Form& form) {
  // The 100 is merely what the disabled field shows when the tool has no strength.
  const Bound<int32_t> strength = {[this] { return GetStrength().value_or(100); },
                                   [this](int32_t percent) { SetStrength(percent); }};
  const auto hasStrength = [this] { return GetStrength().has_value(); };
  form.Number("strn"_code, strength, {.range = {1, 100}}).EnabledIf(hasStrength);
}

void TBlendingTool::BindPreserveTransparency(Form& form) {
  const auto box = [this] {
    const TImageView* view = ActiveImageView();
    // Where the target's transparency cannot be changed, the box shows whether there is some, and
    // the stored choice is left alone.
    if (view && !CanChangeTransparency(*view)) {
      return PreserveTransparencyBox{.isOn = view->Document().ImageData()->TargetHasTransparency()};
    }
    return PreserveTransparencyBoxFor(ModeIn(view), stored_.preserveTransparency);
  };
  const auto set = [this](bool isOn) { stored_.preserveTransparency = isOn; };
  form.Check("keep"_code, {[=] { return box().isOn; }, set}).EnabledIf([=] { return box().isEnabled; });
}

void TBlendingTool::BindModes(Form& form) {
  std::vector<BlendMode> modes;
  // The choice counts real modes only, the pop-up separators too: in A, B, separator, C the last
  // is position 2 here but item 4 when greyed.
  std::ranges::remove_copy(Modes(), std::back_inserter(modes), BlendMode::kSeparator);
  const auto position = [this, modes] {
    const auto found = std::ranges::find(modes, ModeIn(ActiveImageView()));
    return found == modes.end() ? 0 : static_cast<int>(found - modes.begin());
  };
  GreyModesOfActivePhoto(form, form.Get<TPopup>("bpop"_code), Modes());
  form.Choice("bpop"_code, {position, [this, modes](int at) { stored_.SetMode(modes.at(at)); }});
}

void TBlendingTool::ResetSettings() {
  // Replaces the whole struct, so the settings not named here return to their defaults too.
  stored_ = {.modeKey = BlendModeKey(blending_.mode),
             .opacityPercent = static_cast<int16_t>(blending_.strength)};
}

void TBlendingTool::ExchangeSettings(FieldExchange& fields) {
  struct Record {
    BlendSettings& settings;
    void Read(TByteReader& reader) { settings = BlendSettings::Read(reader); }
    void Write(TByteWriter& writer) const { settings.Write(writer); }
  } record{stored_};
  fields.Record(record);
  // Stored settings may name a mode that the menu does not have, which becomes its first. A tool
  // with a fixed mode gets that one back whatever was stored.
  stored_.SetMode(HasBlendModes() ? BlendModeOrFirst(BlendModeFromSettings(stored_), Modes())
                                  : blending_.mode);
  // The options field starts at 1 as well.
  stored_.opacityPercent = std::max<int16_t>(stored_.opacityPercent, 1);
}
