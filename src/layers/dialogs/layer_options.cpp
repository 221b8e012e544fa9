#include "layers/dialogs/layer_options.h"

#include "codes/layers/dialogs.h"
#include "commands/base/image_command.h"
#include "core/scope_guard.h"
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

class TLayerOptionsCommand : public TImageCommand {
public:
  TLayerOptionsCommand(TImageView& view, int index, LayerOptions options)
      : TImageCommand(kCmdLayerOptions, view), index_(index), other_(std::move(options)) {}

private:
  void Do() override {
    SetOptionsOfLayer(Document(), index_, std::exchange(other_, OptionsOfLayer(Document(), index_)));
  }

  int index_;
  LayerOptions other_;
};

// Leaves the layer as it was.
LayerOptions RunLayerOptionsDialog(TImageDocument& document, int index) {
  const LayerOptions before = OptionsOfLayer(document, index);
  const std::string shownName = document.ImageData()->GetLayerName(index);
  const ScopeExit withdraw([&] { SetOptionsOfLayer(document, index, before); });
  bool& previews = GetFeatures().Shared<LayerOptionsMemory>().previews;

  LayerOptions options = before;
  std::string name = shownName;
  Form form(kViewLayerOptions);
  form.Text("name"_code, name);
  BindOpacity(form, options.info.opacity);
  BindBlendMode(form, options.info.blendMode, {.target = {document.Mode(), ColorReach::kFullColor}});
  form.Check("prot"_code, options.grouping).EnabledIf([=] { return index > 0; });
  BlendRangeFields ranges(form, options.info.ranges, document, CompositeMaskForMode(document.Mode()));
  form.Check("prev"_code, previews);
  form.OnChange([&] { SetOptionsOfLayer(document, index, previews ? options : before); }).AllowReset();
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kLayerOptionsPosition));

  if (name != shownName) options.info.name = name;
  return options;
}

}  // namespace

void PostLayerOptionsCommand(TImageView& view) {
  TImageDocument& document = view.Document();
  const int index = document.ImageData()->GetTargetLayer();
  const LayerOptions options = RunLayerOptionsDialog(document, index);
  if (options == OptionsOfLayer(document, index)) return;
  PostEvent(std::make_unique<TLayerOptionsCommand>(view, index, options));
}

void PostLayerOpacityChange(TImageView& view, int index, uint8_t opacity) {
  LayerOptions options = OptionsOfLayer(view.Document(), index);
  if (std::exchange(options.info.opacity, opacity) == opacity) return;
  PostEvent(std::make_unique<TLayerOptionsCommand>(view, index, options));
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
