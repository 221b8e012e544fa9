/*
 * Runs the time in which a piece of a photo is reshaped by handles. Begin hands the mode to the
 * view as its modal handler and keeps only a weak reference, through which Running finds it.
 * Drags, nudges and the orientation commands all go through ShowCorners, which changes the box and
 * the preview but not the document. Accept and Cancel both close down through End, and accepting
 * first posts a command made from the last corners. A change to the document from elsewhere also
 * leads to Accept.
 */
#include "tools/move/transform_mode.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "codes/commands/canvas.h"
#include "codes/commands/clipboard.h"
#include "codes/commands/fill.h"
#include "codes/commands/layers.h"
#include "codes/commands/resize.h"
#include "codes/commands/selection.h"
#include "codes/commands/transform.h"
#include "codes/document/arrange.h"
#include "codes/product/buttons.h"
#include "codes/tools/crop.h"
#include "codes/tools/move.h"
#include "commands/clipboard/clipboard_image.h"
#include "commands/selection/selection_commands.h"
#include "commands/transform/transform_content.h"
#include "commands/transform/turn_photo.h"
#include "core/failure.h"
#include "core/scope_guard.h"
#include "document/image/image_document.h"
#include "document/image/layer_target.h"
#include "document/view/image_view.h"
#include "document/view/view_hooks.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "tools/base/tool_box.h"
#include "tools/move/move_tool.h"

namespace {

constexpr BoxHandles kCornersAndEdges = {.corners = true, .edges = true};

// The style for turning shows neither corners nor edges, so its action has nothing to work on.
constexpr TransformStyle kTransformStyles[] = {
    {kCmdReshapeFreely, {true, true, true}, TransformStyle::kScaleInProportion, kHintReshapeFreely},
    {kCmdResizeByHand, kCornersAndEdges, TransformStyle::kScaleInProportion, kHintResizeByHand},
    {kCmdScaleInProportion, kCornersAndEdges, TransformStyle::kScaleInProportion, kHintResizeByHand},
    {kCmdStretch, kCornersAndEdges, TransformStyle::kScale, kHintStretch},
    {kCmdTurnByHand, {.rotation = true}, TransformStyle::kScale, kHintTurnByHand},
    {kCmdDistortByHand, kCornersAndEdges, TransformStyle::kDistort, kHintDistortByHand},
    {kCmdPerspective, {.corners = true}, TransformStyle::kPerspective, kHintPerspective},
};

// They are about the whole photo, and wait until the piece has its shape.
constexpr CommandNumber kGreyedWhileReshaping[] = {kCmdSelectAll, kCmdInverseSelection, kCmdCropTool,
                                                   kCmdImageSize, kCmdCanvasSize};

// Weak, because the view's handler owns the mode.
struct RunningTransform {
  TWeakRef<TTransformMode> mode;
};

TWeakRef<TTransformMode>& RunningMode() {
  return GetFeatures().Shared<RunningTransform>().mode;
}

// What the Orientation menu does to the box. Nothing for other commands.
std::optional<RealQuad> CornersAfter(CommandNumber number, const RealQuad& corners) {
  switch (number) {
    case kCmdFlipHorizontal: return FlippedQuad(corners, {.horizontal = true});
    case kCmdFlipVertical: return FlippedQuad(corners, {.vertical = true});
    case kCmdRotate180: return TurnedQuad(corners, std::numbers::pi);
    case kCmdRotateRight: return TurnedQuad(corners, std::numbers::pi / 2);
    case kCmdRotateLeft: return TurnedQuad(corners, -std::numbers::pi / 2);
    default: return std::nullopt;
  }
}

// A picked layer keeps its handles in its new place.
constexpr std::pair<CommandNumber, void (TLayerTarget::*)()> kArrangements[] = {
    {kCmdBringToFront, &TLayerTarget::BringToFront},
    {kCmdBringForward, &TLayerTarget::BringForward},
    {kCmdSendBackward, &TLayerTarget::SendBackward},
    {kCmdSendToBack, &TLayerTarget::SendToBack}};

// No step of Undo.
constexpr CommandNumber kWorkOnWhatLayerShows[] = {kCmdFill, kCmdSoftEdge, kCmdDropShadow, kCmdColorBlend};

// Done at once and not posted, so that the selection is there for the command that PerformAfterEnd
// passes on next.
void SelectWhatLayerShows(TImageView& view, const TLayer& layer) {
  NewMaskSelectionCommand(kCmdLoadSelection, view, layer.channels[kTransparencySlot])->DoIt();
}

// Answers whether the command means the layer itself, and not what is selected.
bool PerformOnPickedLayer(CommandNumber number, TImageView& view, TLayer& layer) {
  TLayerTarget* target = EditTargetOf(layer);
  // Without an active view of its own the layer can't take the command, which then goes the
  // ordinary way.
  if (!target || !target->ActiveView()) return false;
  const auto arrangement =
      std::ranges::find(kArrangements, number, [](const auto& each) { return each.first; });
  if (arrangement != std::end(kArrangements)) {
    const TWeakRef<TImageView> arranged = &view;
    (target->*arrangement->second)();
    // What is queued has to be done before the layer is picked again. The view may be gone by
    // then, hence the weak reference.
    Application().PerformQueuedCommands();
    if (arranged) target->Activate(view);
    return true;
  }
  switch (number) {
    case kCmdCut: target->Cut(TLayerTarget::Timing::kPosted); return true;
    case kCmdCopy:
    case kButtonCopy:
      // Copying leaves the layer as it is, so it is picked again and gets its handles back.
      target->Copy(TLayerTarget::Timing::kNow);
      target->Activate(view);
      return true;
    case kCmdClear: target->Clear(TLayerTarget::Timing::kPosted); return true;
    case kCmdPasteInto: target->Paste(layer.GetBounds(), TLayerTarget::Timing::kPosted); return true;
    case kCmdDuplicate: target->Duplicate(); return true;
    default: return false;
  }
}

// Holds one set of corners and swaps it with the box's, so Undo and Redo are the same act. After a
// step from A to B it holds A; Undo shows A and keeps B, and Redo shows B and keeps A.
class TBoxStepCommand : public TCommand {
public:
  TBoxStepCommand(TTransformMode& mode, TUndoTarget& steps, const RealQuad& before)
      : TCommand(kCmdReshape, &steps, {.causesChange = false}), mode_(&mode), other_(before) {}

  void UndoIt() override {
    if (mode_) mode_->ShowCorners(std::exchange(other_, mode_->Box().Corners()));
  }
  void RedoIt() override { UndoIt(); }

private:
  TWeakRef<TTransformMode> mode_;
  RealQuad other_;
};

}  // namespace

std::span<const TransformStyle> TransformStyles() {
  return kTransformStyles;
}

const TransformStyle* FindTransformStyle(CommandNumber command) {
  const auto found = std::ranges::find(kTransformStyles, command, &TransformStyle::command);
  return found == std::end(kTransformStyles) ? nullptr : found;
}

void TTransformMode::Begin(TImageView& view, const TransformStyle& style) {
  // This also brings back the earlier tool, so that the transform tool isn't remembered below as
  // the previous one.
  if (Running()) Running()->Accept();
  // A tool that has an operation of its own going ends it when it is put away.
  const ToolId previousTool = Tools().Current().Id();
  SetCurrentTool(ToolId::kTransform);
  // Building the mode can fail, as it does for an empty piece. The user then has the old tool
  // again.
  ScopeExit restoreTool([&] { SetCurrentTool(previousTool); });
  // The constructor reads the document, so whatever the old mode and the old tool have queued must
  // be done first.
  Application().PerformQueuedCommands();

  std::unique_ptr<TTransformMode> owned(new TTransformMode(view, style));
  TTransformMode& mode = *owned;
  mode.previousTool_ = previousTool;
  InstallModalViewHandler(view, std::move(owned));
  RunningMode() = &mode;
  restoreTool.Dismiss();
  // The constructor has the style already, but only this call tells the listeners and the menus.
  mode.SetStyle(style);
}

TTransformMode* TTransformMode::Running() {
  return RunningMode().Get();
}

TTransformMode::TTransformMode(TImageView& view, const TransformStyle& style)
    : view_(view),
      style_(&style),
      image_(view.Document().ImageData()),
      targetLayer_(image_->GetTargetLayerRef()),
      targetChannels_(view.TargetChannels()) {
  // Stays null for selected pixels, and the rest of the class tells the two cases apart by that.
  if (TransformsLayer(view)) layer_ = targetLayer_;
  Piece piece = PieceToTransform(view);
  if (piece.bounds.IsEmpty()) RaiseFailure(kErrNothingToTransform, FailureMessage::ForCommand(kCmdReshape));
  preview_.emplace(view, std::move(piece));
  box_.emplace(view, QuadFromRect(preview_->Bounds()), style.handles);
  selection_ = {view.Document().Selection().GetFloatingImage(), view.Document().Selection().Mask()};
  WatchDocument();
}

// Palettes change the document without a word to the view. The preview would hide that.
void TTransformMode::WatchDocument() {
  const auto end = [this](const auto&...) {
    // Posted, because Accept clears the connections, among them the one whose signal is just being
    // sent. One change may send several signals; the actions left over find no mode, or one that
    // no longer runs.
    PostAction(&view_.Document(), [mode = TWeakRef<TTransformMode>(this)] {
      if (mode) mode->Accept();
    });
  };
  const ImageSignals& signals = view_.Document().Signals();
  connections_.push_back(signals.areaChanged.Connect(end));
  connections_.push_back(signals.imageReplaced.Connect(end));
  connections_.push_back(signals.layersChanged.Connect(end));
  connections_.push_back(signals.selectionChanged.Connect(end));
  connections_.push_back(GetImageViewSignals().targetWillChange.Connect([this](TImageView& view) {
    if (&view != &view_) return;
    // This signal comes before the change, so the command is made and carried out at once, while
    // the old target is still in force.
    Accept();
    Application().PerformQueuedCommands();
  }));
  connections_.push_back(GetImageViewSignals().channelsChanged.Connect([this, end](TImageView& view) {
    if (&view == &view_) end();
  }));
}

// Guards the command against a document that has changed underneath. A layer may have moved in the
// stack, as it is looked up by identity, but its bounds must be those the preview began with.
// Selected pixels need the same mask, target layer and channels.
bool TTransformMode::IsPieceStillThere() const {
  const TSelection& selection = view_.Document().Selection();
  if (view_.Document().ImageData() != image_ || selection.GetFloatingImage() != selection_.floating)
    return false;
  if (layer_) return image_->FindLayerIndex(*layer_) && layer_->GetBounds() == preview_->Bounds();
  return selection.Mask() == selection_.mask && image_->GetTargetLayerRef() == targetLayer_ &&
         view_.TargetChannels() == targetChannels_;
}

void TTransformMode::SetStyle(const TransformStyle& style) {
  style_ = &style;
  box_->SetHandles(style.handles);
  // Sent although the tool is the same, so that its listeners notice the new style.
  Tools().toolChanged.Emit(Tools().Current());
  InvalidateMenuState();
}

// Scrolls first, which is enough if the handles fit into the window. Otherwise it zooms out a step
// at a time, and gives up at the smallest magnification.
void TTransformMode::BringHandlesIntoSight() {
  const auto areInSight = [this] {
    return view_.VisibleRectWithPasteboard().ContainsRect(box_->BoundsInView());
  };
  if (!areInSight()) {
    const LongRect handles = box_->BoundsInView();
    view_.ScrollToCentre(handles.TopLeft() + LongPoint{handles.Height() / 2, handles.Width() / 2});
  }
  while (!areInSight() && view_.Magnification() > kMinMagnification)
    view_.SetMagnification(StepMagnification(view_.Magnification(), -1), WindowSizing::kKeep);
}

// Compares rounded corners, so a shift that rounding swallows is no change, and neither is a shape
// that was brought back to its start.
bool TTransformMode::HasChanges() const {
  return RoundQuad(box_->Corners()) != RoundQuad(QuadFromRect(preview_->Bounds()));
}

void TTransformMode::ShowCorners(const RealQuad& corners) {
  // The preview follows only if the box has taken the corners, so the two show the same shape.
  if (IsQuadConvex(RoundQuad(corners)) && box_->TrySetCorners(corners)) preview_->ShowOn(RoundQuad(corners));
}

// Expects the new corners to be on show already. Unlike HasChanges it compares exactly, so small
// shifts can be undone, too.
void TTransformMode::RecordStep(const RealQuad& before) {
  if (before != box_->Corners())
    steps_.PerformCommand(std::make_unique<TBoxStepCommand>(*this, steps_, before));
}

// If ShowCorners passes the corners over, nothing has changed and no step is recorded.
void TTransformMode::Step(const RealQuad& corners) {
  const RealQuad before = box_->Corners();
  ShowCorners(corners);
  RecordStep(before);
}

void TTransformMode::Accept() {
  // A posted Accept may arrive after the mode has ended by another way.
  if (Running() != this) return;
  Finish();
  RestoreTool();
}

void TTransformMode::Cancel() {
  if (Running() != this) return;
  End();
  RestoreTool();
}

void TTransformMode::Finish() {
  // Has to come before End, which destroys the box that the corners are read from. If the piece
  // has changed meanwhile, the reshaping is dropped.
  if (HasChanges() && IsPieceStillThere()) PostEvent(NewCommand());
  End();
}

std::unique_ptr<TImageCommand> TTransformMode::NewCommand() {
  const RealQuad& corners = box_->Corners();
  if (layer_) return NewTransformLayerCommand(view_, layer_, corners);
  return TurnsPhoto() ? NewTurnPhotoCommand(view_, corners) : NewFreeTransformCommand(view_, corners);
}

// Goes by the style of the moment: if the user changes from turning to another one, the same
// corners lead to a free transform.
bool TTransformMode::TurnsPhoto() const {
  return style_->command == kCmdTurnByHand && !layer_ && !selection_.floating && !selection_.mask;
}

// The running mode is cleared first, so that an Accept or Cancel set off by the rest returns at
// once. Both still call RestoreTool afterwards, so the object has to outlast Remove.
void TTransformMode::End() {
  RunningMode() = nullptr;
  connections_.clear();
  box_.reset();
  preview_.reset();
  Remove();
  InvalidateMenuState();
}

void TTransformMode::RestoreTool() const {
  // If another tool has been chosen meanwhile, that one stays.
  if (Tools().Current().IsTransformMode()) SetCurrentTool(previousTool_);
}

bool TTransformMode::TakeKey(const platform::KeyEvent& key) {
  const auto offset = NudgeOf(key, view_);
  const bool clears = IsClearingKey(key);
  // A photo that is only to be turned stays on its page.
  if (offset && !TurnsPhoto()) Step(MovedQuad(box_->Corners(), ToRealPoint(*offset)));
  if (clears) PassCommand(kCmdClear);
  // A nudge counts as taken even where the photo stays put, so the key does nothing else.
  return offset || clears;
}

Meanwhile TTransformMode::AnswerTo(CommandNumber number) const {
  // A photo that lies on its side needs its page turned, too.
  if (TurnsPhoto() && (number == kCmdRotateRight || number == kCmdRotateLeft)) return Meanwhile::kEndFirst;
  if (number == kCmdUndo || FindTransformStyle(number) || CornersAfter(number, box_->Corners()))
    return Meanwhile::kTake;
  return std::ranges::count(kGreyedWhileReshaping, number) != 0 ? Meanwhile::kRefuse : Meanwhile::kEndFirst;
}

void TTransformMode::Take(CommandNumber number) {
  if (const TransformStyle* style = FindTransformStyle(number)) return SetStyle(*style);
  if (const auto corners = CornersAfter(number, box_->Corners())) return Step(*corners);
  if (steps_.GetLastCommand()) return steps_.HandleCommand(number);
  // Only Undo gets this far. With no step left to take back it gives up the reshaping and goes on
  // to the document.
  Cancel();
  view_.Document().HandleCommand(number);
}

// The box is gone by now, but layer_ still holds the layer. Commands for the layer itself end
// here; those that work on its pixels first get its shape as a selection.
void TTransformMode::PerformAfterEnd(CommandNumber number, TView& view) {
  if (layer_ && PerformOnPickedLayer(number, view_, *layer_)) return;
  if (layer_ && std::ranges::count(kWorkOnWhatLayerShows, number) != 0) SelectWhatLayerShows(view_, *layer_);
  TModalViewHandler::PerformAfterEnd(number, view);
}

void TTransformMode::PassSetupMenus() {
  TEventFilter::PassSetupMenus();
  EnableCommand(kCmdAcceptModalView);
  EnableCommand(kCmdCancelModalView);
  // The document doesn't have these changes yet, so the mode itself has to offer Save and Revert.
  if (HasChanges()) {
    EnableCommand(kCmdSave);
    const DocumentSafety& safety = view_.Document().Safety();
    EnableCommand(kCmdRevert, safety.SizeOf(safety.Home()).has_value());
  }
  if (layer_) {
    EnableCommand(kCmdClear);
    for (const CommandNumber number : kWorkOnWhatLayerShows) EnableCommand(number);
  }
  // The same condition under which PerformOnPickedLayer can carry these out.
  if (layer_ && layer_->editTarget && layer_->editTarget->ActiveView()) {
    EnableCommand(kCmdCut);
    EnableCommand(kCmdCopy);
    CommandState(true).Unless(!ClipboardHasImage(), kAlertNothingToPaste).ApplyTo(kCmdPasteInto);
  }
  // AnswerTo refuses the same list, so a command added there is both greyed and turned down.
  for (const CommandNumber number : kGreyedWhileReshaping) GreyCommand(number, kAlertReshapingFirst);
  steps_.SetupMenus();
}
