#include "layers/dialogs/floating_options.h"

#include <optional>

#include "codes/layers/dialogs.h"
#include "commands/preview/preview_command.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/dialogs/form.h"
#include "layers/dialogs/blend_fields.h"

namespace {

struct FloatingOptionsMemory {
  bool previews = true;

  void Exchange(FieldExchange& fields) { fields.Boolean(previews); }
};

class TCompositeControlsCommand : public TPreviewCommand {
public:
  explicit TCompositeControlsCommand(TImageView& view)
      : TPreviewCommand(kCmdBlendFloating, view),
        blend(Selection().GetFloatingImage()->blend),
        original_(Selection().GetFloatingImage()) {}

  bool ChangesAnything() const { return blend != original_->blend; }

  FloatBlendInfo blend;

private:
  TSelection& Selection() const { return Document().Selection(); }

  void ApplyEffect() override {
    if (!blended_ || blended_->blend != blend) {
      blended_ = original_->Clone();
      blended_->blend = blend;
    }
    Float(blended_);
  }
  void RemoveEffect() override { Float(original_); }

  void Float(FloatingImageRef image) {
    if (image != Selection().GetFloatingImage()) Selection().SwapFloating(image);
  }

  FloatingImageRef original_;  // never changed: Undo of earlier steps may hold on to it
  FloatingImageRef blended_;
};

void BlendFloating(const ViewMenuState& state, bool& previews, TSettingsRecord& position) {
  auto command = std::make_unique<TCompositeControlsCommand>(state.view);
  FloatBlendInfo& blend = command->blend;
  const bool hasTransparency = static_cast<bool>(state.image.TargetTransparencyForMask(state.targetChannels));

  // The dots of a bitmap and the numbers of a colour table have no tones to judge by.
  const bool hasTones = state.canBlend;
  Form form(hasTones ? kViewBlendFloating : kViewBlendFloatingWithoutTones);
  BindOpacity(form, blend.opacity);
  BindBlendMode(
      form, blend.mode,
      {.menu = BlendModeMenu::kPaintingWithClear,
       .target = EffectiveModeOfChannels(state.document, state.targetChannels),
       .transparency = hasTransparency ? TargetTransparency::kEditable : TargetTransparency::kFixed})
      .OnChange([&] { blend.preserveTransparency &= BlendModeMayPreserveTransparency(blend.mode); });
  std::optional<BlendRangeFields> ranges;
  if (hasTones) {
    form.Check("prot"_code, blend.preserveTransparency).EnabledIf([&] {
      return hasTransparency && BlendModeMayPreserveTransparency(blend.mode);
    });
    ranges.emplace(form, blend.ranges, state.document, state.targetChannels);
  }
  command->PoseWithParameters(form, position, previews);
  if (command->ChangesAnything()) PostEvent(std::move(command));
}

}  // namespace

void InstallFloatingOptions(Features& features) {
  auto& memory = features.Remember<FloatingOptionsMemory>("cmpc"_code, 1);
  auto& position = features.Section<TSettingsRecord>("pcsL"_code);
  PhotoCommandsOf(features).Add(
      kCmdBlendFloating, [](const ViewMenuState& state) { return state.floatingHasExactTargets; },
      [&](const ViewMenuState& state) { BlendFloating(state, memory.previews, position); });
}
