#include "layers/dialogs/floating_options.h"

#include "codes/layers/dialogs.h"
#include "commands/base/image_command.h"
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

// All or nothing. The answer is the floating image that there was: Undo of earlier steps may hold on to it.
FloatingImageRef FloatWithBlend(TSelection& selection, const FloatBlendInfo& blend) {
  FloatingImageRef other = selection.GetFloatingImage()->Clone();
  other->blend = blend;
  selection.SwapFloating(other);
  return other;
}

class TCompositeControlsCommand : public TImageCommand {
public:
  TCompositeControlsCommand(TImageView& view, const FloatBlendInfo& blend)
      : TImageCommand(kCmdBlendFloating, view), blend_(blend) {}

private:
  void Do() override { other_ = FloatWithBlend(Document().Selection(), blend_); }
  void Undo() override { Document().Selection().SwapFloating(other_); }
  void Redo() override { Undo(); }

  FloatBlendInfo blend_;
  FloatingImageRef other_;
};

void BlendFloating(const ViewMenuState& state, bool& previews, TSettingsRecord& position) {
  TSelection& selection = state.document.Selection();
  FloatingImageRef original = selection.GetFloatingImage();
  const FloatBlendInfo before = original->blend;
  const bool hasTransparency = static_cast<bool>(state.image.TargetTransparencyForMask(state.targetChannels));

  FloatBlendInfo blend = before;
  Form form(kViewBlendFloating);
  BindOpacity(form, blend.opacity);
  BindBlendMode(
      form, blend.mode,
      {.menu = BlendModeMenu::kPaintingWithClear,
       .target = EffectiveModeOfChannels(state.document, state.targetChannels),
       .transparency = hasTransparency ? TargetTransparency::kEditable : TargetTransparency::kFixed})
      .OnChange([&] { blend.preserveTransparency &= BlendModeMayPreserveTransparency(blend.mode); });
  form.Check("prot"_code, blend.preserveTransparency).EnabledIf([&] {
    return hasTransparency && BlendModeMayPreserveTransparency(blend.mode);
  });
  BlendRangeFields ranges(form, blend.ranges, state.document, state.targetChannels);
  form.Check("prev"_code, previews);
  form.AllowReset().OnChange([&] {
    const FloatBlendInfo& shown = previews ? blend : before;
    if (shown != selection.GetFloatingImage()->blend) FloatWithBlend(selection, shown);
  });

  const std::optional<Failure> failure = Protect([&] { form.Run(position); });
  if (selection.GetFloatingImage() != original) selection.SwapFloating(original);
  if (failure) throw *failure;
  if (blend != before) PostEvent(std::make_unique<TCompositeControlsCommand>(state.view, blend));
}

}  // namespace

void InstallFloatingOptions(Features& features) {
  auto& memory = features.Remember<FloatingOptionsMemory>("cmpc"_code, 1);
  auto& position = features.Section<TSettingsRecord>("pcsL"_code);
  PhotoCommandsOf(features).Add(
      kCmdBlendFloating,
      [](const ViewMenuState& state) { return state.floatingHasExactTargets && state.canBlend; },
      [&](const ViewMenuState& state) { BlendFloating(state, memory.previews, position); });
}
