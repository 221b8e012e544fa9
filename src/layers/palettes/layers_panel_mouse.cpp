// What the mouse does in the Layers palette.

#include <algorithm>

#include "commands/layers/copy_layer.h"
#include "commands/layers/duplicate.h"
#include "commands/layers/float_to_layer.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_rules.h"
#include "commands/layers/select_layer.h"
#include "commands/selection/deposit_floating.h"
#include "commands/transform/copy_selection.h"
#include "document/image/image_document.h"
#include "document/view/image_window.h"
#include "framework/application/application_base.h"
#include "layers/dialogs/layer_options.h"
#include "layers/dialogs/new_layer.h"
#include "layers/palettes/layers_panel.h"

namespace {

bool IsBackgroundLayer(const TImageData& image, int index) {
  return image.HasNoLayers() || image.GetLayerRef(index)->IsPlain();
}

// Some window managers keep Alt and the mouse for themselves.
bool ShowsOnlyThis(platform::Modifiers held) {
  return held.alt || held.control;
}

// The middle of the image, with Shift or beside it.
LongPoint DropPointIn(const TImageView& view, const platform::MouseEvent& release) {
  const LongRect& bounds = view.Document().GetBounds();
  const LongPoint point = view.GetZoom().ViewToImagePoint(view.ScreenToLocalPoint(release.screenPoint));
  const bool isAimed = bounds.ContainsPoint(point) && !release.modifiers.shift;
  return isAimed ? point : LongPoint{bounds.Height() / 2, bounds.Width() / 2};
}

// The layer, or else what floats over it.
void Delete(TImageView& view, int layer, bool onlyFloating) {
  if (onlyFloating) {
    Application().DispatchMenuCommand(kCmdClear);
  } else {
    PostEvent(NewDeleteLayerCommand(view, layer));
  }
}

void PostCopyOfFloating(TImageView& source, TImageView& target, LongPoint middle) {
  const LongRect from = source.Document().Selection().GetFloatingImage()->Bounds();
  const LongPoint topLeft = middle - LongPoint{from.Height() / 2, from.Width() / 2};
  PostEvent(NewCopySelectionCommand(source, target, topLeft - from.TopLeft()));
}

}  // namespace

void TLayerListView::ClickRow(RowPart part, const platform::MouseEvent& event) {
  if (part.row == FloatingRow()) return;
  const int layer = LayerAt(part.row);
  TImageView& view = PhotoViewToEdit();
  TImageDocument& document = view.Document();
  if (part.subItem && !document.HasQuickMask()) return ClickThumbnail(layer, *part.subItem, event.modifiers);

  if (FloatingRow() && layer == Image().GetTargetLayer())
    PostEvent(NewLayerCommand(document, OffCanvas::kKeep));
  PostSelectLayerCommand(view, layer, {.showOnly = true});
  const ChannelMask colors = CompositeMaskForMode(document.Mode());
  const bool editsLayer = (view.TargetChannels() & (colors | ChannelMaskBit(Image().MaskSlot()))) != 0;
  if (!editsLayer && !document.HasQuickMask()) view.SetChannelState(colors, colors);
}

// Alt or Control shows only what was clicked; Shift shows or hides that beside the rest.
void TLayerListView::ClickThumbnail(int layer, int subItem, platform::Modifiers held) {
  TImageView& view = PhotoView();
  const ChannelMask colors = CompositeMaskForMode(Image().Layout().mode);
  const ChannelMask mask = ChannelMaskBit(Image().MaskSlot());
  ChannelMask target = subItem == kMask ? mask : colors;
  ChannelMask shown = view.GetChannelState().shown;
  if (ShowsOnlyThis(held)) {
    shown = target;
  } else if (held.shift && (shown & target) != target) {
    shown |= target;
  } else if (held.shift && shown != target) {
    shown &= ~target;
    if (subItem == kPicture) target = mask;
  } else if ((shown & target) == 0) {
    shown |= colors;  // or the edits would not be seen
  }
  PostEvent(NewSelectLayerChannelsCommand(view, layer, target, shown));
}

void TLayerListView::DoubleClickRow(RowPart part) {
  if (part.row == FloatingRow() || !DescribeRow(part.row).selectable) return;
  TImageView& view = PhotoViewToEdit();
  if (!IsBackgroundLayer(Image(), Image().GetTargetLayer())) return PostLayerOptionsCommand(view);
  const ChannelLayout& layout = Image().Layout();
  const bool canBecomeLayer =
      Image().GetTargetLayer() == 0 && ModeAllowsLayers(layout.mode, layout.depth) && view.TargetsComposite();
  canBecomeLayer ? PostLayerFromBackground(view) : Application().Beep();
}

void TLayerListView::ClickCell(int cell, const platform::MouseEvent& event) {
  TImageView& view = PhotoViewToEdit();
  if (cell == kTrashCell) return Delete(view, Image().GetTargetLayer(), FloatingRow().has_value());
  PostNewLayer(view, event.modifiers.alt ? Asking::kWithoutDialog : Asking::kWithDialog);
}

bool TLayerListView::ClickIndicator(int row, int, const platform::MouseEvent& event) {
  if (row == FloatingRow()) return false;
  TImageView& view = PhotoView();
  const int layer = LayerAt(row);
  trackedEyes_.clear();
  for (int index = 0; index < Image().CountLayers(); ++index)
    trackedEyes_.push_back(Image().IsLayerVisible(index));

  if (IsEyeDimmed(layer) && !view.Document().HasQuickMask()) {
    view.SetShownChannels(CompositeMaskForMode(Image().Layout().mode));
    trackedEyes_[layer] = true;
    trackedEyes_[HiddenBaseOf(layer).value_or(layer)] = true;
    return false;
  }
  if (trackedEyes_.size() == 1 && trackedEyes_.front()) return false;
  if (ShowsOnlyThis(event.modifiers)) {
    const bool isAlone = trackedEyes_[layer] && std::ranges::count(trackedEyes_, true) == 1;
    trackedEyes_.assign(trackedEyes_.size(), isAlone);
    trackedEyes_[layer] = true;
  } else {
    trackedEyes_[layer].flip();
  }
  return true;
}

void TLayerListView::ApplyIndicatorRange(int firstRow, int row, int) {
  const bool isOpen = trackedEyes_.at(LayerAt(firstRow));
  for (int at = std::min(firstRow, row); at <= std::max(firstRow, row); ++at) {
    if (at != FloatingRow()) trackedEyes_.at(LayerAt(at)) = isOpen;
  }
}

void TLayerListView::EndIndicatorTrack() {
  const std::vector<bool> eyes = std::exchange(trackedEyes_, {});
  bool hasChanged = false;
  for (int index = 0; index < std::ssize(eyes); ++index) {
    const LayerRef layer = Image().GetLayerRef(index);
    if (layer) hasChanged |= std::exchange(layer->visible, eyes[index]) != eyes[index];
  }
  if (!hasChanged) return;
  TImageDocument& document = PhotoView().Document();
  document.RefreshLayerDisplays();
  document.Safety().Change();
}

// The rows that are left, without the floating one, are those of the layers.
int TLayerListView::LayerUnderMovedFloat(int to) {
  return Image().CountLayers() - 1 - to;
}

bool TLayerListView::CanMoveRow(int from, int to) {
  const std::optional<int> floating = FloatingRow();
  if (from == floating) return PhotoView().TargetsComposite() && LayerUnderMovedFloat(to) >= 0;
  // Nothing comes between what floats and its layer.
  if (floating && to == (from < to ? *floating : *floating + 1)) return false;
  return LayerAt(from) != LayerAt(to) && !IsBackgroundLayer(Image(), LayerAt(from)) &&
         !IsBackgroundLayer(Image(), LayerAt(to));
}

bool TLayerListView::CanDrop(RowPart part, const RowDropTarget& target) const {
  if (!DescribeRow(part.row).selectable) return false;
  const bool floats = part.row == FloatingRow();
  switch (target.kind) {
    case RowDropTarget::Kind::kRow: return CanMoveRow(part.row, target.index);
    case RowDropTarget::Kind::kCell:
      if (target.index == kTrashCell) return CanDeleteRow(part.row);
      return CanAddLayer(&PhotoView(), floats ? TargetNeeded::kComposite : TargetNeeded::kAny);
    case RowDropTarget::Kind::kDocument: break;
  }
  const TImageView* other = OtherViewAt(target);
  if (!other) return false;
  return floats ? PhotoView().TargetsComposite() && CanCopyPixelsTo(PhotoView(), *other)
                : CanCopyLayerTo(PhotoView(), *other);
}

void TLayerListView::DropRow(RowPart part, const RowDropTarget& target, const platform::MouseEvent& release) {
  const bool floats = part.row == FloatingRow();
  const int layer = LayerAt(part.row);
  const bool isMoved = target.kind == RowDropTarget::Kind::kRow;
  const int place = !isMoved ? layer : floats ? LayerUnderMovedFloat(target.index) : LayerAt(target.index);
  TImageView& view = PhotoViewToEdit();  // which may give the list other rows
  if (isMoved) {
    PostEvent(floats ? NewMoveFloatToLayerCommand(view, place) : NewMoveLayerCommand(view, layer, place));
  } else if (TImageView* other = OtherViewAt(target)) {
    const LongPoint point = DropPointIn(*other, release);
    if (floats) PostCopyOfFloating(view, *other, point);
    if (floats || PostCopyLayerTo(view, layer, *other, point)) other->ImageWindow().Select();
  } else if (target.index == kTrashCell) {
    Delete(view, layer, floats);
  } else if (floats) {
    PostNewLayer(view, Asking::kWithDialog);
  } else {
    DuplicateLayer(view, layer);
  }
}
