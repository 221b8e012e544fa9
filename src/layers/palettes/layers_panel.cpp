#include "layers/palettes/layers_panel.h"

#include <algorithm>

#include "codes/commands/layers.h"
#include "codes/layers/dialogs.h"
#include "codes/layers/palettes.h"
#include "commands/layers/layer_rules.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/view_registry.h"
#include "layers/palettes/words_row.h"

namespace {

// An activity tells its layers by their places.
void LeaveLayersToActivity(const ViewMenuState&) {
  if (!GetFeatures().Shared<PhotoListHooks>().isActivityCurrent()) return;
  for (const CommandNumber command : {kCmdNewLayer, kCmdDuplicateLayer, kCmdDeleteTargetLayer,
                                      kCmdLayerOptions, kCmdAddOrRemoveMask, kCmdMergeVisible, kCmdFlatten}) {
    GreyCommand(command, kAlertNotDuringActivity);
  }
}

}  // namespace

const TImageData& TLayerListView::Image() {
  return *PhotoView().Document().ImageData();
}

std::optional<int> TLayerListView::FloatingRow() {
  const TImageView& view = PhotoView();
  if (!view.Document().Selection().FloatingHasExactChannels(view.TargetChannels())) return std::nullopt;
  return Image().CountLayers() - 1 - Image().GetTargetLayer();
}

int TLayerListView::LayerAt(int row) {
  const std::optional<int> floating = FloatingRow();
  return Image().CountLayers() - 1 - row + (floating && row > *floating);
}

int TLayerListView::RowCount() const {
  return ActiveImageView() ? Image().CountLayers() + FloatingRow().has_value() : 0;
}

int TLayerListView::CurrentRow() const {
  return Image().CountLayers() - 1 - Image().GetTargetLayer();
}

bool TLayerListView::CanDeleteRow(int row) {
  if (row == FloatingRow()) return true;
  const TLayerList& layers = Image().Layers();
  const auto isOwn = [](const LayerEntry& entry) { return !entry.layer->projectData; };
  return std::ranges::count_if(layers, isOwn) > 1 && isOwn(layers.at(LayerAt(row)));
}

std::optional<int> TLayerListView::HiddenBaseOf(int layer) {
  int base = layer;
  while (base > 0 && Image().IsLayerGrouped(base)) --base;
  const auto isVisible = [](const LayerEntry& entry) { return entry.layer->visible; };
  const bool hides = base != layer && !Image().IsLayerVisible(base) &&
                     std::ranges::count_if(Image().Layers(), isVisible) > 1;
  return hides ? std::optional(base) : std::nullopt;
}

bool TLayerListView::IsEyeDimmed(int layer) {
  return !PhotoView().IsChannelShown(PhotoView().Document().CompositeChannel()) || HiddenBaseOf(layer);
}

std::vector<ThumbnailSubject> TLayerListView::SubjectsOfRow(int row) const {
  if (row == FloatingRow()) return {};
  const LayerRef layer = Image().GetLayerRef(LayerAt(row));
  std::vector<ThumbnailSubject> subjects = {
      {layer ? LayerAt(row) : kMergedLayer, PhotoView().Document().CompositeChannel()}};
  if (layer && layer->HasMask()) subjects.push_back({LayerAt(row), Image().MaskSlot()});
  return subjects;
}

ListRow TLayerListView::DescribeRow(int row) const {
  const TImageView& view = PhotoView();
  const TImageData& image = Image();
  const bool editsColors = (view.TargetChannels() & CompositeMaskForMode(image.Layout().mode)) != 0;
  const bool editsMask = image.TargetHasMask() && view.IsTargetChannel(image.MaskSlot());
  const RowSelection highlight = editsColors || editsMask ? RowSelection::kTarget : RowSelection::kSelected;
  if (row == FloatingRow()) {
    return {.text = GetIndexedString(kTextFloatingRow),
            .face = kFaceItalic,
            .selection = highlight,
            .separator = image.TargetKeepsTransparency() && !image.IsLayerOpaque(image.GetTargetLayer())
                             ? RowSeparator::kDashed
                             : RowSeparator::kPlain};
  }

  const int index = LayerAt(row);
  const LayerRef layer = image.GetLayerRef(index);
  const bool isTarget = index == image.GetTargetLayer();
  const bool isGrouped = image.IsLayerGrouped(index);
  const bool isBase = !isGrouped && index + 1 < image.CountLayers() && image.IsLayerGrouped(index + 1);
  ListRow content = {.text = image.GetLayerName(index),
                     .selection = row == CurrentRow() ? highlight : RowSelection::kNone,
                     .separator = isGrouped ? RowSeparator::kDashed : RowSeparator::kPlain,
                     .selectable = !layer || !layer->projectData};
  if (!layer || layer->IsPlain()) content.face |= kFaceItalic;
  if (isBase) content.face |= kFaceUnderline;

  content.indicators = {EyeOf(
      content.text, index < std::ssize(trackedEyes_) ? trackedEyes_[index] : image.IsLayerVisible(index))};
  content.indicators.front().dimmed = IsEyeDimmed(index);
  content.subItems = {{NameOfPart(kTextPictureOfRow, content.text), isTarget && editsColors}};
  if (layer && layer->HasMask()) {
    content.subItems.push_back({NameOfPart(kTextMaskOfRow, content.text), isTarget && editsMask});
  }
  return content;
}

std::vector<IconCell> TLayerListView::Cells() const {
  const TImageView* view = ViewForButtons();
  return {{GetIndexedString(kTextNewLayerCell), kIconNewRow, CanAddLayer(view)},
          {GetIndexedString(kTextDeleteLayerCell), kIconDeleteRow, view && CanDeleteRow(CurrentRow())}};
}

void InstallLayersPalette(Features& features) {
  RegisterClass<TPhotoListPanel>("TPhotoListPanel");
  RegisterClass<TLayerListView>("TLayerListView");
  RegisterClass<TLayerRealTextView>("TLayerRealTextView");
  AddPhotoListPanel(features,
                    {.view = kViewLayersPanel,
                     .title = kTextLayersPanel,
                     .command = kCmdShowLayers,
                     .popoutMenu = kMenuLayersPanel,
                     .section = "layr"_code,
                     .sectionVersion = 12,
                     .resizable = true},
                    kCmdLayersPaletteOptions);
  PhotoCommandsOf(features).AfterSetUp(LeaveLayersToActivity);
}
