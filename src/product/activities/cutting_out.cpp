/*
 * Keeps a cut-out as a layer that is known by its name, and the hidden photo layer as a reference.
 * CutOut makes both in one command sequence, and later steps look the cut-out up again before they
 * target or copy it. The montages turn a photo into a clipboard image, paste that into the scene
 * that has been opened, and then close the other photos. Document states noted around the
 * activity's own change decide whether such a photo closes without a question. The hidden layer
 * comes back directly before a file is written, and by a command when the activity ends.
 */
#include "product/activities/cutting_out.h"

#include <utility>

#include "codes/commands/fill.h"
#include "codes/product/activities.h"
#include "codes/product/buttons.h"
#include "codes/product/effects.h"
#include "codes/product/tips.h"
#include "commands/base/command_sequence.h"
#include "commands/clipboard/paste.h"
#include "commands/layers/layer_commands.h"
#include "commands/selection/selection_commands.h"
#include "document/saving/file_events.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "product/activities/layer_work.h"
#include "product/activities/put_away.h"
#include "product/controller/button_commands.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"
#include "product/placing/place_photo.h"

namespace {

// These two count the steps of different activities, so that they are equal has no meaning.
constexpr int kStepNewScene = 3;
constexpr int kStepGrittyContrast = 3;

class TSetVisibleCommand : public TImageCommand {
public:
  // `other_` holds the state that the layer does not have at the moment. Do swaps the two, so a
  // second run brings the first state back.
  TSetVisibleCommand(TImageDocument& photo, LayerRef layer, bool visible)
      : TImageCommand(kCmdCutOut, photo, {.causesChange = false}),
        layer_(std::move(layer)),
        other_(visible) {}

private:
  void Do() override {
    std::swap(layer_->visible, other_);
    Document().RefreshLayerDisplays();
  }
  // A layer that already was as wanted makes both values equal, and the swap then changes nothing.
  bool HasOwnEffect() const override { return layer_->visible != other_; }

  LayerRef layer_;
  bool other_;
};

// Searches from the top, so of several layers with this name the highest is taken. It stops above
// the photo layer, which is not taken for a cut-out even if it bears the name.
std::optional<int> FindCutOut(const TImageView& view) {
  const TImageData& image = *view.Document().ImageData();
  for (int index = image.CountLayers() - 1; index > kPhotoLayer; --index) {
    if (image.GetLayerName(index) == GetIndexedString(kTextCutOutLayer)) return index;
  }
  return std::nullopt;
}

// All measures come from the scene, and none from the photo that the cut-out was copied from. The
// layer gets the usual name, so that FindCutOut finds it in the scene as well.
void PasteCutOut(TImageView& scene, ClipboardImageRef cutOut) {
  const LongRect bounds = scene.Document().GetBounds();
  const AddLayerRequest layer = {LayerInfo{GetIndexedString(kTextCutOutLayer)}};
  DispatchEvent(NewPasteLayerCommand(scene, std::move(cutOut),
                                     {.newLayer = layer, .target = bounds, .room = bounds.Size()}));
}

}  // namespace

TQLCutOutActivity::TQLCutOutActivity(const ActivityRow& row)
    : TQLActivity(row), writing_(GetFileEvents().willWrite.Connect([this](auto&&...) { ShowTheRest(); })) {}

bool TQLCutOutActivity::DoCommand(ButtonNumber button) {
  TImageView* view = ActiveImageView();
  // Once there is a cut-out, the button cuts more away from that.
  if (button != kButtonCutOut || !view || !HasSelection(*view) || FindCutOut(*view))
    return TQLActivity::DoCommand(button);
  CutOut(*view);
  return true;
}

void TQLCutOutActivity::CutOut(TImageView& view) {
  TImageDocument& photo = view.Document();
  // Has to be read before the sequence is dispatched, as IsOnlyCutOut later asks whether the photo
  // was safe in this state.
  const DocumentState before = photo.Safety().State();
  // The copy is made while the selection still exists, because the sequence below begins by
  // dropping it.
  const LayerRef subject = NewLayerOfSelection(view, GetIndexedString(kTextCutOutLayer));
  const auto deselect = [](TImageView& shown) { return NewDropSelectionCommand(shown.Document()); };
  const auto add = [=](TImageView& shown) { return NewAddLayerCommandWithLayer(shown, subject); };
  const auto hide = [](TImageView& shown) {
    TImageDocument& document = shown.Document();
    return std::make_unique<TSetVisibleCommand>(document, document.ImageData()->GetLayerRef(kPhotoLayer),
                                                false);
  };
  DispatchEvent(NewCommandSequence(kCmdCutOut, view, {deselect, add, hide}));
  // Refers to the layer itself and not to its index, so it still means the same layer when others
  // are moved or added.
  hidden_ = photo.ImageData()->GetLayerRef(kPhotoLayer);
  NoteOwnChange(photo, before);
}

// Call it straight after the change. The state afterwards is read here, and an edit by the user in
// between would count as the activity's own.
void TQLCutOutActivity::NoteOwnChange(TImageDocument& photo, DocumentState before) {
  photo_ = &photo;
  beforeOwnChange_ = before;
  afterOwnChange_ = photo.Safety().State();
}

// Both halves are needed. Paint added after the cutting fails the first test, and unsaved work
// from before the cutting fails the second.
bool TQLCutOutActivity::IsOnlyCutOut(const TImageDocument& photo) const {
  return photo.Safety().State() == afterOwnChange_ && photo.Safety().IsSafe(beforeOwnChange_);
}

bool TQLCutOutActivity::TargetCutOut(TImageView& view) {
  if (!FindCutOut(view) && HasSelection(view)) CutOut(view);
  // Looked up a second time, because CutOut may just have added the layer.
  const std::optional<int> index = FindCutOut(view);
  if (index) TargetLayer(view, *index);
  return index.has_value();
}

void TQLCutOutActivity::ShowTheRest() {
  TImageDocument* photo = photo_.Get();
  // With no photo left, nothing hidden, or the layer shown already, there is nothing to do, so it
  // may be called repeatedly.
  if (!photo || !hidden_ || hidden_->visible) return;
  hidden_->visible = true;
  photo->RefreshLayerDisplays();
}

// If a write has already shown the layer, the command swaps true with true and reports no effect
// of its own.
void TQLCutOutActivity::End() {
  TQLActivity::End();
  // Redo of the cutting hides the rest, and then comes to this.
  if (photo_ && hidden_) TidyUp(std::make_unique<TSetVisibleCommand>(*photo_, hidden_, true));
}

void TQLLayerCopyActivity::StepChanged(int from) {
  TImageView* view = ActiveImageView();
  // Leaving step 1 does nothing, so a selection that exists by then is not cut out at once.
  if (!view || from == 1) return;
  const bool isCutOut = TargetCutOut(*view);
  // On this step the cut-out stays the target, so that the user works on that. The steps after it
  // turn to the photo.
  if (Step() == kStepCutOut) return;
  if (!isCutOut) return PostTip(kTipSelectFirst);
  DropSelection(*view);
  ShowTheRest();
  TargetLayer(*view, kPhotoLayer);
}

TQLMontageActivity::TQLMontageActivity(const ActivityRow& row)
    : TQLCutOutActivity(row),
      placing_(PhotoPlaced().Connect([this](TImageView& view) { ScenePlaced(view); })) {}

// Without a copied cut-out there would be nothing to paste into the next photo, so the step alone
// is not enough.
bool TQLMontageActivity::AllowsAnotherDocument() const {
  return Step() == kStepNewScene && cutOut_;
}

void TQLMontageActivity::StepChanged(int from) {
  TImageView* view = ActiveImageView();
  if (!view || from == 1) return;
  const bool isCutOut = TargetCutOut(*view);
  // This holds in both directions, also when the user goes back. The cut-out is the target and the
  // selection is dropped before the copy is taken. Without a cut-out an older copy is cleared, and
  // AllowsAnotherDocument then refuses.
  if (from == kStepCutOut) {
    if (isCutOut) DropSelection(*view);
    cutOut_ = isCutOut ? NewClipboardImageView(*view) : nullptr;
    PostTip(isCutOut ? kTipCutOutMoves : kTipSelectFirst);
  } else if (isCutOut && Step() > kStepNewScene) {
    PickTargetLayer(*view);
  }
}

void TQLMontageActivity::DocumentOpened(TImageDocument& scene) {
  if (!AllowsAnotherDocument()) return;
  PutToolDown();  // the cut-out may still have its handles in the scene before
  const DocumentState before = scene.Safety().State();
  PasteCutOut(*scene.Views().front(), cutOut_);
  DetachDocumentFromFile(scene);

  // A scene that was only tried out goes as quietly as the first photo.
  ShowTheRest();
  // Here IsOnlyCutOut still compares with the states noted for the previous photo, which is why
  // the scene is noted after this loop.
  for (TImageDocument* other : PhotosOtherThan(&scene)) {
    IsOnlyCutOut(*other) ? other->CloseUnasked() : AskAndClose(*other);
  }
  // From here on the scene is the activity's photo. If another scene is opened, this one can close
  // unasked as long as it has nothing but the pasted cut-out to lose.
  NoteOwnChange(scene, before);
  PostTip(kTipCutOutArrived);
}

// It was dropped on the cut-out, instead of being opened.
void TQLMontageActivity::ScenePlaced(TImageView& view) {
  const std::optional<int> cutOut = FindCutOut(view);
  if (Step() != kStepNewScene || !cutOut) return;
  // Moves the cut-out to the top of the stack, above what was placed: with three layers, from
  // index 1 to index 2.
  DispatchEvent(NewMoveLayerCommand(view, *cutOut, CountLayersOf(view) - 1));
  PostTip(kTipCutOutArrived);
}

bool TQLMontageFitActivity::AllowsAnotherDocument() const {
  return Step() == kStepGrittyContrast;
}

void TQLMontageFitActivity::DocumentOpened(TImageDocument& scene) {
  const std::vector<TImageDocument*> others = PhotosOtherThan(&scene);
  if (!AllowsAnotherDocument() || others.empty()) return;
  PutToolDown();
  // The copy has to be taken before the loop closes the photo that it comes from. With several
  // others open, the first is the one that is laid on the scene.
  PasteCutOut(*scene.Views().front(), NewClipboardImageView(*others.front()));
  DetachDocumentFromFile(scene);
  for (TImageDocument* other : others) AskAndClose(*other);
}
