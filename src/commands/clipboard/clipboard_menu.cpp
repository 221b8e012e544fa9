/*
 * Connects the clipboard commands, their buttons and the hooks of a picked layer to the code that
 * copies and pastes. Each command pairs a rule, which reads the ViewMenuState and may name an
 * alert for a refusal, with an action that makes an image command and sends it off. Paste from the
 * menu and paste for a picked layer meet in PasteNear, which chooses between a place on a page,
 * the only layer while it is empty, and a new layer.
 */
#include "commands/clipboard/clipboard_menu.h"

#include "codes/commands/clipboard.h"
#include "codes/commands/fill.h"
#include "codes/product/buttons.h"
#include "commands/clipboard/cut_copy.h"
#include "commands/clipboard/paste.h"
#include "commands/clipboard/place_image.h"
#include "commands/layers/pixel_layer_target.h"
#include "commands/selection/selection_commands.h"
#include "document/new_image/new_image.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"

namespace {

CommandState CanCopy(const ViewMenuState& state) {
  return CommandState(state.canEditTarget).Unless(!state.hasSelection, kAlertNeedsSelection);
}

// Its button takes the whole photo when nothing is selected.
bool CanCopyAnything(const ViewMenuState& state) {
  // At a depth of 16 even the button needs a selection; at other depths it works without one.
  return state.canEditTarget && (state.hasSelection || state.depth != 16);
}

CommandState CanCut(const ViewMenuState& state) {
  return CommandState(state.canEditTarget && state.depth != 16)
      .Unless(!state.hasSelection, kAlertNeedsSelection);
}

CommandState CanPastePixels(const ViewMenuState& state) {
  return CommandState(state.canEditTarget && state.depth != 16)
      .Unless(!ClipboardHasImage(), kAlertNothingToPaste);
}

CommandState CanPasteInto(const ViewMenuState& state) {
  return CanPastePixels(state).Unless(!state.hasSelection, kAlertNeedsSelection);
}

void Copy(const ViewMenuState& state) {
  auto copy = NewCopyCommand(state.view);
  // Only kButtonCopy gets here without a selection, as CanCopy turns kCmdCopy away.
  if (!state.hasSelection) copy->ChainCommand(NewSelectAllCommand(state.view));
  PostEvent(std::move(copy));
}

bool IsPicked(const TLayer& layer) {
  return layer.editTarget && layer.editTarget->ActiveView();
}

// Into a picked place of a page, or the only layer while that is empty. Else into a new layer.
void PasteNear(TImageView& view, const LongRect& rect) {
  const TImageData& image = *view.Document().ImageData();
  const LayerRef layer = image.GetTargetLayerRef();
  const bool mayFillLayer = layer && view.TargetsComposite();
  // Fetched before any question or change, so an empty clipboard ends the paste with the photo
  // untouched.
  const ClipboardImageRef pasted = RequireClipboardImage();
  // Tested from left to right, so ConfirmPlace is reached only for a picked layer that has a
  // place. If it returns false, the image is pasted in the usual way below.
  if (mayFillLayer && IsPicked(*layer) && layer->HasPlacementRect() &&
      ConfirmPlace(view.Document(), image.GetTargetLayer())) {
    return DispatchEvent(NewFillPlaceCommand(kCmdPaste, view, pasted, image.GetTargetLayer()));
  }
  // `rect` matters only in this case. A new layer gets no target, so PlaceOfPaste goes by the
  // selection or the visible part of the image.
  const bool fillsLayer = mayFillLayer && image.CountLayers() == 1 && layer->GetBounds().IsEmpty();
  PasteAndPickLayer(view, pasted,
                    fillsLayer ? LayerPaste{.target = rect}
                               : LayerPaste{.newLayer = ProposeLayerAboveTarget(view.Document())});
}

void Paste(const ViewMenuState& state) {
  PasteNear(state.view, MiddleHalfOf(state.document));
}

void PasteInto(const ViewMenuState& state) {
  // With Alt held, the image shows outside the selection instead of inside it. Either way there
  // has to be a selection, which CanPasteInto asks for.
  const auto make = Application().AltDownAtCommand() ? NewPasteBehindCommand : NewPasteIntoCommand;
  PostEvent(make(state.view, RequireClipboardImage()));
}

// Both at once, whatever the timing: a Cut must not go on when its Copy fails.
void ConnectPickedLayers() {
  LayerTargetHooks& hooks = GetLayerTargetHooks();
  hooks.copy = [](TImageView& view, TLayerTarget::Timing) {
    DispatchEvent(NewCopyCommand(view));
    return true;
  };
  hooks.paste = [](TLayer&, TImageView& view, const LongRect& rect, TLayerTarget::Timing) {
    PasteNear(view, rect);
  };
}

std::optional<ClipboardImageSize> SizeOfClipboardImage() {
  // Gives no notice: a failed import counts the same as a clipboard without an image, and the
  // caller just gets no size.
  if (Protect([] { Clipboard().ImportSystemClipboard(); })) return std::nullopt;
  const ClipboardImageRef image = Clipboard().Current<TClipboardImageView>();
  if (!image) return std::nullopt;
  return ClipboardImageSize{image->Size(), image->Document().Resolution()};
}

}  // namespace

void InstallClipboardCommands(Features& features) {
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdCut, CanCut, [](const ViewMenuState& state) { PostEvent(NewCutCommand(state.view)); });
  commands.Add(kCmdCopy, CanCopy, Copy);
  // No alias like the other buttons, because its rule is wider than that of kCmdCopy.
  commands.Add(kButtonCopy, CanCopyAnything, Copy);
  commands.Add(kCmdPaste, CanPastePixels, Paste);
  commands.Add(kCmdPasteInto, CanPasteInto, PasteInto);
  commands.Alias(kButtonCut, kCmdCut);
  commands.Alias(kButtonPaste, kCmdPaste);
  commands.Alias(kButtonPasteInto, kCmdPasteInto);
  ConnectPickedLayers();
  features.Shared<NewImageHooks>().clipboardImageSize = SizeOfClipboardImage;
}
