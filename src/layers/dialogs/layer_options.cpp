#include "layers/dialogs/layer_options.h"

#include "codes/layers/dialogs.h"
#include "commands/preview/preview_command.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/dialogs/form.h"
#include "layers/dialogs/blend_fields.h"

namespace {

constexpr FourCharCode kLayerOptionsPosition = "lyoL"_code;

struct LayerOptionsMemory {
  bool previews = true;
};

struct LayerOptions {
  LayerInfo info;
  Grouping grouping;

  friend bool operator==(const LayerOptions&, const LayerOptions&) = default;
};

LayerOptions OptionsOfLayer(const TImageDocument& document, int index) {
  const LayerEntry& entry = document.ImageData()->Layers().at(index);
  return {entry.layer->info, entry.grouping};
}

void SetOptionsOfLayer(TImageDocument& document, int index, const LayerOptions& options) {
  if (options == OptionsOfLayer(document, index)) return;
  document.ImageData()->GetLayerRef(index)->info = options.info;
  document.ImageData()->SetLayerGrouped(index, options.grouping);
  document.RefreshLayerDisplays();
}

class TLayerOptionsCommand : public TPreviewCommand {
public:
  TLayerOptionsCommand(TImageView& view, int index)
      : TPreviewCommand(kCmdLayerOptions, view),
        options(OptionsOfLayer(view.Document(), index)),
        index_(index),
        before_(options) {}

  bool ChangesAnything() const { return options != before_; }

  LayerOptions options;

private:
  void ApplyEffect() override { SetOptionsOfLayer(Document(), index_, options); }
  void RemoveEffect() override { SetOptionsOfLayer(Document(), index_, before_); }

  int index_;
  LayerOptions before_;
};

}  // namespace

void PostLayerOptionsCommand(TImageView& view) {
  const TImageDocument& document = view.Document();
  const int index = document.ImageData()->GetTargetLayer();
  auto command = std::make_unique<TLayerOptionsCommand>(view, index);
  LayerInfo& info = command->options.info;
  const std::string shownName = document.ImageData()->GetLayerName(index);
  std::string name = shownName;

  Form form(kViewLayerOptions);
  form.Text("name"_code, name);
  BindOpacity(form, info.opacity);
  BindBlendMode(form, info.blendMode, {.target = {document.Mode(), ColorReach::kFullColor}});
  form.Check("prot"_code, command->options.grouping).EnabledIf([=] { return index > 0; });
  BlendRangeFields ranges(form, info.ranges, document, CompositeMaskForMode(document.Mode()));
  command->PoseWithParameters(form, GetFeatures().SectionWithCode<TSettingsRecord>(kLayerOptionsPosition),
                              GetFeatures().Shared<LayerOptionsMemory>().previews);

  if (name != shownName) info.name = name;
  if (command->ChangesAnything()) PostEvent(std::move(command));
}

void InstallLayerOptions(Features& features) {
  features.Section<TSettingsRecord>(kLayerOptionsPosition);
  PhotoCommandsOf(features).Add(
      kCmdLayerOptions,
      [](const ViewMenuState& state) {
        return !state.isFlat && !state.floatingHasExactTargets && !state.image.GetTargetLayerRef()->IsPlain();
      },
      [](const ViewMenuState& state) { PostLayerOptionsCommand(state.view); });
}
