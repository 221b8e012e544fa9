/*
 * Follows a drag that moves pixels, a copy of them or just the selection outline. TrackMove
 * settles the kind and creates the preview and the drop target, ShowFeedback draws from these, and
 * TrackRelease posts one command or finishes a drop onto another place. MoveKindFor and
 * StartMoveTracker are the way in for the tools.
 */
#include "tools/move/move_tracker.h"

#include <optional>

#include "codes/commands/transform.h"
#include "codes/tools/move.h"
#include "commands/layers/placeholder.h"
#include "commands/selection/selection_commands.h"
#include "commands/transform/move_command.h"
#include "commands/transform/piece_preview.h"
#include "document/image/image_document.h"
#include "document/info/info_updates.h"
#include "document/view/contour_overlay.h"
#include "document/view/image_view.h"
#include "document/view/mask_outline.h"
#include "document/view/view_menu_state.h"
#include "framework/features/features.h"
#include "framework/windows/window_list.h"
#include "graphics/drawing/pictures.h"
#include "tools/base/tool_box.h"
#include "tools/base/tracker.h"
#include "tools/move/photo_drop.h"
#include "tools/move/return_animation.h"

namespace {

class TMoveTracker : public TWindowDragTracker {
public:
  // A selection tool pressing on pixels that do not float yet keeps the base class's hysteresis;
  // in the other cases a single pixel is enough to count as a move.
  TMoveTracker(TImageView& view, const platform::MouseEvent& press, MoveKind kind)
      : TWindowDragTracker(view, press), kind_(kind), outline_(view) {
    // Else a click into a selection with a selection tool would be a move.
    if (FloatsAlready() || kind != MoveKind::kPixels || Tools().Current().Id() == ToolId::kMove)
      hysteresis = 1;
    failureMessage = kTextMoving;
  }

private:
  static LongPoint OffsetOf(const TrackSamples& step) {
    return step.current.GetImagePixel() - step.start.GetImagePixel();
  }

  TSelection& Selection() const { return View().Document().Selection(); }
  // A floating piece made from other channels than those now targeted does not count, and the move
  // lifts the pixels anew.
  bool FloatsAlready() const { return Selection().FloatingHasExactChannels(View().TargetChannels()); }

  void Constrain(TMouseSampleReader& sample) override {
    // Pinned first and snapped second, so the snapped position is worked out from a point already
    // within bounds.
    PinToBounds(sample);
    sample.SnapToPixel(View());
  }

  Tracking TrackMove(const TrackSamples& step) override {
    // The kind can only rise during a drag, so this relies on the order of the MoveKind
    // enumerators. Letting go of the keys does not bring the earlier kind back. The preview shows
    // the piece for the old kind and has to be made again.
    if (const MoveKind kind = MoveKindFor(View(), step.current.modifiers); kind > kind_) {
      kind_ = kind;
      preview_.reset();
    }
    if (kind_ == MoveKind::kOutline) return Tracking::kGoesOn;
    const LongPoint pointer = step.current.screenPoint;
    // Over no window at all, a hook may take the drag over, and tracking then ends here.
    if (!WindowAt(pointer) && GetFeatures().Shared<DragHooks>().dragOut(View(), pointer))
      return Tracking::kEnds;

    // Made on the first move, so a mere click builds no preview. The drop target needs the
    // preview's bounds and therefore comes second.
    if (!preview_) preview_.emplace(View(), PieceToMove(View(), kind_));
    if (!drop_) drop_.emplace(View(), preview_->Bounds(), step.start);
    drop_->Follow(step.current);
    // The view must not scroll while the pointer is busy with another target.
    autoscrolls = !drop_->IsAway();
    return Tracking::kGoesOn;
  }

  void ShowFeedback(const TrackSamples& step) override {
    if (!HasMoved()) return;
    if (kind_ == MoveKind::kOutline) return ShowOutline(OffsetOf(step));
    if (!preview_) return;
    // While the drag is away, the piece is shown back at its starting place. TrackMove creates
    // drop_ along with the preview, so it exists here.
    preview_->ShowMoved(drop_->IsAway() ? LongPoint{} : OffsetOf(step));
    SetCursorById(drop_->CanDrop() || kind_ == MoveKind::kCopy ? kCursorDropCopy : kCursorMove);
  }

  void ShowInfo(const TrackSamples& step) override {
    if (!HasMoved()) return TTracker::ShowInfo(step);
    ShowInfoAtPoint(View(), step.current.localPoint, OffsetOf(step));
  }

  void ShowOutline(LongPoint offset) {
    // Clears a drop begun before the kind changed, so that TrackRelease moves the outline and does
    // not drop pixels.
    drop_.reset();
    const SelectedArea area = Selection().GetSelectionMask();
    // A selection without a mask is a plain rectangle, and a constant mask of 255 stands for it.
    const PixelBufferRef mask = area.mask ? NewMovedPixelBuffer(*area.mask, offset)
                                          : NewConstantPixelBuffer(area.rect + offset, 8, 255);
    outline_.Show([mask, rect = area.rect + offset](BitPlane to, const LongRect& seen, int magnification) {
      DrawMaskOutlineZoomed(to, seen, *mask, rect, MaskInside::kFromHalf, magnification);
    });
  }

  Tracking TrackRelease(const TrackSamples& step) override {
    // True if this release would take pixels out of the image or copy them. With a selection such
    // a move is posted even at offset zero, since the lifting is itself a change.
    const bool lifts = kind_ == MoveKind::kCopy || (kind_ == MoveKind::kPixels && !FloatsAlready());
    if (!HasMoved()) {
      // A click without a move drops the selection, except under the move tool, where it does
      // nothing.
      if (Tools().Current().Id() != ToolId::kMove) PostEvent(NewDropSelectionCommand(View().Document()));
    } else if (drop_ && drop_->IsAway()) {
      // Drop() is called even if nothing can be dropped; the animation back to the start only
      // comes before it.
      if (!drop_->CanDrop()) AnimateReturn(step.current.screenPoint, step.start.screenPoint);
      drop_->Drop();
    } else if (const auto place =
                   PlaceToExchangeWith(View(), step.start.GetImagePixel(), step.current.GetImagePixel())) {
      PostEvent(NewExchangePlacesCommand(kCmdMove, View(), *place));
    } else if (OffsetOf(step) != LongPoint{} || (Selection().HasSelection() && lifts)) {
      PostMove(View(), {OffsetOf(step), kind_});
    }
    return Tracking::kEnds;
  }

  MoveKind kind_;
  std::optional<TPiecePreview> preview_;
  TContourOverlay outline_;
  std::optional<PhotoDrop> drop_;
};

}  // namespace

MoveKind MoveKindFor(const TImageView& view, const ModifierState& keys) {
  // Option alone copies, and option with command moves the outline. Both need a selection; command
  // alone still moves pixels.
  if (!keys.option || !view.Document().Selection().HasSelection()) return MoveKind::kPixels;
  return keys.command ? MoveKind::kOutline : MoveKind::kCopy;
}

void StartMoveTracker(TImageView& view, const platform::MouseEvent& press, MoveKind kind) {
  // Moving the outline leaves the pixels alone, so it needs no editable target.
  if (kind != MoveKind::kOutline) RequireEditableTarget(view);
  PostEvent(std::make_unique<TMoveTracker>(view, press, kind));
}
