#include "layers/palettes/channels_panel.h"

#include <algorithm>

#include "codes/layers/channels.h"
#include "codes/layers/palettes.h"
#include "commands/selection/selection_change.h"
#include "commands/selection/selection_channels.h"
#include "document/image/image_document.h"
#include "document/view/image_window.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/views/view_registry.h"
#include "layers/channels/channel_commands.h"
#include "layers/channels/channel_options.h"
#include "layers/channels/channel_selection.h"
#include "layers/channels/duplicate_channel.h"
#include "layers/palettes/photo_list_view.h"

namespace {

std::vector<ChannelCode> ChannelRowsOf(const TImageDocument& document) {
  std::vector<ChannelCode> rows;
  if (document.CompositeChannel() < 0) rows.push_back(document.CompositeChannel());
  for (int slot = 0; slot < document.CountColorChannels(); ++slot) rows.push_back(slot);
  if (document.ImageData()->TargetHasMask()) rows.push_back(document.MaskSlot());
  for (int slot = document.CountColorChannels(); slot < document.MaskSlot(); ++slot) rows.push_back(slot);
  return rows;
}

// Neither a colour nor one of the two masks.
bool IsAlphaChannel(const TImageDocument& document, ChannelCode code) {
  return document.IsExtraChannel(code) && code < document.QuickMaskIndex();
}

ChannelState AfterClickOnChannel(const TImageDocument& document, ChannelState state, ChannelCode code,
                                 platform::Modifiers held) {
  const ChannelMask clicked = ChannelMaskBit(code);
  const ChannelMask layerColors = document.ImageData()->LayerChannelMask();
  const ChannelMask masks = ChannelMaskBit(document.QuickMaskIndex()) | ChannelMaskBit(document.MaskSlot());
  const bool isOfTargetsKind = ((clicked & layerColors) != 0) == ((state.target & layerColors) != 0);
  if (code == document.MaskSlot()) {
    if (!IsChannelInMask(code, state.shown)) state.shown = layerColors;
    state.target = clicked;
  } else if (code == document.QuickMaskIndex()) {
    state.shown |= clicked;
    state.target = clicked;
  } else if (held.shift && isOfTargetsKind && IsChannelInMask(code, state.target & state.shown)) {
    state.target &= ~clicked;
    state.shown &= ~clicked;
  } else if (held.shift && isOfTargetsKind) {
    state.target = (state.target | clicked) & ~masks;
    state.shown |= clicked;
  } else if (clicked != state.target) {
    const bool isInSight = IsChannelInMask(code, state.shown) || state.excluded == code;
    if (!isInSight || state.target == state.shown) state.shown = state.excluded == code ? 0 : clicked;
    state.target = clicked;
  }
  return state;
}

class TChannelListView : public TPhotoListView {
public:
  using TPhotoListView::TPhotoListView;

private:
  enum Cell { kSelectionCell, kNewCell, kTrashCell };

  static const TImageDocument& Photo() { return PhotoView().Document(); }
  static ChannelCode CodeAt(int row) { return ChannelRowsOf(Photo()).at(row); }

  static void SelectChannel(ChannelCode code, platform::Modifiers held) {
    if (Photo().Depth() == 1) return Application().Beep();
    LoadChannelAsSelection(PhotoView(), code, SelectionModeFromModifiers(Photo(), held));
  }

  int RowCount() const override {
    return ActiveImageView() ? static_cast<int>(ChannelRowsOf(Photo()).size()) : 0;
  }

  int CurrentRow() const override {
    int row = 0;
    while (row < RowCount() - 1 && !PhotoView().IsTargetChannel(CodeAt(row))) ++row;
    return row;
  }

  std::vector<ThumbnailSubject> SubjectsOfRow(int row) const override {
    const bool isMask = CodeAt(row) == Photo().MaskSlot();
    return {{isMask ? Photo().ImageData()->GetTargetLayer() : kMergedLayer, CodeAt(row)}};
  }

  ListRow DescribeRow(int row) const override {
    const TImageView& view = PhotoView();
    const ChannelCode code = CodeAt(row);
    const std::string name = GetChannelName(Photo(), code);
    RowIndicator eye = EyeOf(name, view.IsChannelShown(code));
    if (view.GetChannelState().excluded == code) eye.icon = kIconMatteChannel;
    return {.text = name,
            .face = code >= Photo().QuickMaskIndex() ? kFaceItalic : kFacePlain,
            .selection = view.IsTargetChannel(code) ? RowSelection::kTarget : RowSelection::kNone,
            .indicators = {eye},
            .subItems = {{NameOfPart(kTextPictureOfRow, name)}}};
  }

  std::vector<IconCell> Cells() const override {
    const TImageView* view = ViewForButtons();
    return {{GetIndexedString(kTextKeepSelectionCell), kIconKeepSelection,
             view && Photo().CanAddChannel() && Photo().Selection().HasSelection()},
            {GetIndexedString(kTextNewChannelCell), kIconNewRow, view && Photo().CanAddChannel()},
            {GetIndexedString(kTextDeleteChannelCell), kIconDeleteRow,
             view && view->HasSingleTarget() && CanDeleteChannel(Photo(), CodeAt(CurrentRow()))}};
  }

  void ClickRow(RowPart part, const platform::MouseEvent& event) override {
    TImageView& view = PhotoViewToEdit();
    if (event.modifiers.alt) return SelectChannel(CodeAt(part.row), event.modifiers);
    view.SetChannelState(
        AfterClickOnChannel(Photo(), view.GetChannelState(), CodeAt(part.row), event.modifiers));
  }

  void DoubleClickRow(RowPart part) override {
    const ChannelCode code = CodeAt(part.row);
    if (Photo().IsExtraChannel(code)) PostChannelOptionsCommand(PhotoViewToEdit(), code);
  }

  void ClickCell(int cell, const platform::MouseEvent& event) override {
    TImageView& view = PhotoViewToEdit();
    if (cell == kSelectionCell) return PostEvent(NewSaveSelectionInNewChannelCommand(view));
    if (cell == kTrashCell) return PostDeleteChannel(view, CodeAt(CurrentRow()));
    PostNewChannelCommand(view, event.modifiers.alt ? Asking::kWithoutDialog : Asking::kWithDialog);
  }

  bool ClickIndicator(int row, int, const platform::MouseEvent& event) override {
    if (event.modifiers.alt) {
      ToggleMatte(CodeAt(row));
      return false;
    }
    opensEyes_ = !PhotoView().IsChannelShown(CodeAt(row));
    ApplyIndicatorRange(row, row, 0);
    return true;
  }

  // One channel always stays in sight.
  void ApplyIndicatorRange(int firstRow, int row, int) override {
    ChannelState state = PhotoView().GetChannelState();
    for (int at = std::min(firstRow, row); at <= std::max(firstRow, row); ++at) {
      const ChannelMask channel = ChannelMaskBit(CodeAt(at));
      state.shown = opensEyes_ ? state.shown | channel : state.shown & ~channel;
    }
    if (state.shown == 0) state.shown = ChannelMaskBit(CodeAt(row));
    if (state.excluded && IsChannelInMask(*state.excluded, state.shown)) state.excluded.reset();
    PhotoView().SetChannelState(state);
  }

  static void ToggleMatte(ChannelCode code) {
    ChannelState state = PhotoView().GetChannelState();
    if (state.excluded == code) {
      state.excluded.reset();
    } else if (IsAlphaChannel(Photo(), code) && state.shown != ChannelMaskBit(code)) {
      state.excluded = code;
      state.shown &= ~ChannelMaskBit(code);
    }
    PhotoView().SetChannelState(state);
  }

  bool CanDrop(RowPart part, const RowDropTarget& target) const override {
    const ChannelCode code = CodeAt(part.row);
    switch (target.kind) {
      case RowDropTarget::Kind::kRow:
        return IsAlphaChannel(Photo(), code) && IsAlphaChannel(Photo(), CodeAt(target.index));
      case RowDropTarget::Kind::kCell:
        if (target.index == kSelectionCell) return Photo().Depth() == 8;
        if (target.index == kTrashCell) return CanDeleteChannel(Photo(), code);
        return CanDuplicateChannel(Photo(), code) && Photo().CanAddChannel();
      case RowDropTarget::Kind::kDocument: break;
    }
    const TImageView* other = OtherViewAt(target);
    return other && CanDuplicateChannel(Photo(), code) && other->Document().CanAddChannel();
  }

  void DropRow(RowPart part, const RowDropTarget& target, const platform::MouseEvent& release) override {
    TImageView& view = PhotoViewToEdit();
    const ChannelCode code = CodeAt(part.row);
    if (target.kind == RowDropTarget::Kind::kRow) {
      PostEvent(NewMoveChannelCommand(view, code, CodeAt(target.index)));
    } else if (TImageView* other = OtherViewAt(target)) {
      PostCopyChannelTo(Photo(), code, *other);
      other->ImageWindow().Select();
    } else if (target.index == kSelectionCell) {
      SelectChannel(code, release.modifiers);
    } else if (target.index == kTrashCell) {
      PostDeleteChannel(view, code);
    } else if (code == Photo().QuickMaskIndex()) {
      PostCopyChannelTo(Photo(), code, view);
    } else {
      DuplicateChannelWithDialog(view, code);
    }
  }

  bool CanDropCell(int cell, const RowDropTarget& target) const override {
    if (cell != kSelectionCell) return false;
    return target.kind == RowDropTarget::Kind::kRow ? Photo().IsExtraChannel(CodeAt(target.index))
                                                    : target.index == kNewCell;
  }

  void DropCell(int, const RowDropTarget& target, const platform::MouseEvent& release) override {
    TImageView& view = PhotoViewToEdit();
    if (target.kind == RowDropTarget::Kind::kCell) return PostSaveSelectionWithOptions(view);
    PostEvent(NewSaveSelectionCommand(view, CodeAt(target.index),
                                      SelectionModeFromModifiers(Photo(), release.modifiers)));
  }

  bool opensEyes_ = false;
};

}  // namespace

void InstallChannelsPalette(Features& features) {
  RegisterClass<TChannelListView>("TChannelListView");
  AddPhotoListPanel(features,
                    {.view = kViewChannelsPanel,
                     .title = kTextChannelsPanel,
                     .command = kCmdShowChannels,
                     .popoutMenu = kMenuChannelsPanel,
                     .section = "chan"_code,
                     .sectionVersion = 8,
                     .resizable = true},
                    kCmdChannelsPaletteOptions);
}
