#include "layers/dialogs/new_layer.h"

#include <utility>

#include "codes/commands/clipboard.h"
#include "codes/layers/dialogs.h"
#include "commands/clipboard/paste.h"
#include "commands/layers/float_to_layer.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_rules.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "layers/dialogs/blend_fields.h"

namespace {

constexpr FourCharCode kNewLayerPosition = "layL"_code;
// The last item among the modes, which is none.
constexpr auto kAsBackground = static_cast<BlendMode>(30);

enum class GroupingChoice { kFixed, kFree };

BlendModeChoice LayerModesOf(const TImageDocument& document) {
  return {.target = {document.Mode(), ColorReach::kFullColor}};
}

// An empty name keeps the one that was proposed.
void RunWithLayerFields(Form& form, LayerInfo& info, Grouping& grouping, GroupingChoice choice) {
  const std::string proposed = info.name;
  const auto isLayer = [&info] { return info.blendMode != kAsBackground; };
  form.Text("name"_code, info.name).EnabledIf(isLayer);
  BindOpacity(form, info.opacity).EnabledIf(isLayer);
  form.Check("prot"_code, grouping).EnabledIf([=] { return isLayer() && choice == GroupingChoice::kFree; });
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kNewLayerPosition));
  if (info.name.empty()) info.name = proposed;
}

void RunMakeLayerDialog(const TImageDocument& document, LayerInfo& info, Grouping& grouping,
                        GroupingChoice choice) {
  Form form(kViewMakeLayer);
  BindBlendMode(form, info.blendMode, LayerModesOf(document));
  RunWithLayerFields(form, info, grouping, choice);
}

void RunNewLayerDialog(const TImageDocument& document, AddLayerRequest& request) {
  LayerInfo info{.name = MakeDefaultLayerName(*document.ImageData())};
  bool fills = false;
  const auto isBackground = [&] { return info.blendMode == kAsBackground; };
  const auto canFill = [&] { return !isBackground() && BlendModeHasNeutralColor(info.blendMode); };

  Form form(kViewNewLayer);
  BlendModeChoice modes = LayerModesOf(document);
  if (!document.ImageData()->IsLayerOpaque(0)) {
    form.Get<TPopup>("mode"_code).AppendItem(GetIndexedString(kTextAsBackground));
    modes.extraItem = kAsBackground;
  }
  // A background has no settings. They are put by until another mode is chosen.
  LayerInfo others;
  Grouping otherGrouping = Grouping::kAlone;
  bool wasBackground = false;
  BindBlendMode(form, info.blendMode, modes).OnChange([&] {
    if (isBackground() == std::exchange(wasBackground, isBackground())) return;
    std::swap(info.name, others.name);
    std::swap(info.opacity, others.opacity);
    std::swap(request.grouping, otherGrouping);
  });
  form.Check("fill"_code,
             {[&] { return isBackground() || (fills && canFill()); }, [&](bool on) { fills = on; }})
      .EnabledIf(canFill);
  RunWithLayerFields(form, info, request.grouping, GroupingChoice::kFree);

  if (isBackground()) {
    request = {.content = NewLayerContent::kBackground};
    return;
  }
  request.info = info;
  if (fills && canFill()) request.content = NewLayerContent::kNeutral;
}

bool FloatsOverComposite(const TImageView& view) {
  return view.TargetsComposite() &&
         view.Document().Selection().FloatingHasExactChannels(view.TargetChannels());
}

void PasteAsLayer(const ViewMenuState& state) {
  const ClipboardImageRef image = RequireClipboardImage();
  AddLayerRequest request = ProposeLayerAboveTarget(state.document);
  if (!Application().AltDownAtCommand()) {
    request.info = LayerInfo{.name = MakeDefaultLayerName(state.image)};
    RunMakeLayerDialog(state.document, *request.info, request.grouping, GroupingChoice::kFree);
  }
  PostEvent(NewPasteLayerCommand(state.view, image, {kCmdPasteAsLayer, request}));
}

}  // namespace

void PostNewLayer(TImageView& view, Asking asking) {
  const TImageDocument& document = view.Document();
  if (FloatsOverComposite(view)) {
    FloatLayerSettings settings = ProposeLayerForFloating(document);
    if (asking == Asking::kWithDialog) {
      RunMakeLayerDialog(document, settings.info, settings.grouping, GroupingChoice::kFree);
    }
    return PostEvent(NewFloatToLayerCommand(view, settings));
  }

  AddLayerRequest request = ProposeLayerAboveTarget(document);
  if (asking == Asking::kWithDialog) RunNewLayerDialog(document, request);
  PostEvent(NewAddLayerCommand(view, request));
}

void PostLayerFromBackground(TImageView& view) {
  LayerInfo info = ProposeLayerFromBackground(view.Document());
  Grouping grouping = Grouping::kAlone;
  RunMakeLayerDialog(view.Document(), info, grouping, GroupingChoice::kFixed);
  PostEvent(NewLayerFromBackgroundCommand(view, info));
}

void InstallNewLayer(Features& features) {
  features.Section<TSettingsRecord>(kNewLayerPosition);
  PhotoCommandsOf(features).Add(
      kCmdNewLayer,
      [](const ViewMenuState& state) -> CommandState {
        return CommandState(CanAddLayer(&state.view))
            .Text(FloatsOverComposite(state.view) ? kTextMakeLayerItem : kTextNewLayerItem);
      },
      [](const ViewMenuState& state) {
        PostNewLayer(state.view,
                     Application().AltDownAtCommand() ? Asking::kWithoutDialog : Asking::kWithDialog);
      });
  PhotoCommandsOf(features).Add(
      kCmdPasteAsLayer,
      [](const ViewMenuState& state) {
        return ClipboardHasImage() && CanAddLayer(&state.view, TargetNeeded::kComposite);
      },
      PasteAsLayer);
}
