/*
 * TakeDrop sends a drop one of three ways, by what lies under the pointer and whether it carries
 * files. Files beside the photos are passed on through filesDropped, and nothing is read here. A
 * drop over a photo is read and laid on it, while a picture without files opens in a new window.
 * Both of these read through ReadDropped and share one failure message. IsDropWelcome gives its
 * answer before the drop, so TakeDrop has to ask about dialogs again.
 */
#include "exchange/transfer/drops.h"

#include <utility>

#include "codes/commands/clipboard.h"
#include "codes/exchange.h"
#include "codes/foundation/files.h"
#include "codes/framework/clipboard.h"
#include "commands/clipboard/paste.h"
#include "commands/clipboard/place_image.h"
#include "commands/layers/duplicate.h"
#include "commands/layers/layer_rules.h"
#include "document/formats/format_list.h"
#include "document/saving/open_hooks.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "exchange/transfer/image_data_object.h"
#include "foundation/files/paths.h"
#include "foundation/progress/progress.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"
#include "platform/frame.h"
#include "platform/transfer/drag_and_drop.h"
#include "tools/move/photo_drop.h"

namespace {

TImageView* PhotoUnder(LongPoint screenPoint) {
  // The cast gives null both for no window and for a window of another kind, so callers test one
  // pointer for either case.
  const auto* window = dynamic_cast<TImageWindow*>(WindowAt(screenPoint));
  return window ? &window->ImageView() : nullptr;
}

bool IsDropWelcome(LongPoint screenPoint) {
  return !Application().Modal().InModalState() && (PhotoUnder(screenPoint) || IsDocumentOpenAllowed());
}

std::unique_ptr<TImageDocument> ReadDropped(const platform::Drop& drop) {
  // Files win over bytes. Without files, a missing type means that only an address came, and a
  // type without bytes means that the source delivered nothing.
  if (drop.files.empty()) {
    if (drop.type.empty()) RaiseFailure(kErrOnlyAddressDropped);
    if (drop.bytes.empty()) RaiseFailure(kErrNothingHandedOver);
    const TProgressTask task(kTextImportingClipboard);
    return ReadOfferedImage(drop.bytes);
  }
  return ReadPhotoToPlace(drop.files.front());
}

void OpenDroppedPicture(const platform::Drop& drop) {
  if (!IsDocumentOpenAllowed()) return AlertNotice(kAlertOnePhotoOnly);
  // Both checks come before the reading, so that no picture is decoded which could not be shown.
  if (!HasRoomForDocumentWindow()) RaiseFailure(kErrTooManyFiles);
  std::unique_ptr<TImageDocument> photo = ReadDropped(drop);
  ShowAsNewPhoto(std::move(photo), {});
}

// A file is a whole photo, which would hide the one beneath: it is made to fit half of that.
void LayOnPhoto(const platform::Drop& drop, TImageView& view) {
  // The point is converted first, with the zoom and position that the view had at the drop, before
  // selecting the window and running queued commands.
  const LongPoint pixel = view.GetZoom().ViewToImagePoint(view.ScreenToLocalPoint(drop.screenPoint));
  view.ImageWindow().Select();
  Application().Hooks().defaultToolRequested.Emit();
  Application().PerformQueuedCommands();

  ClipboardImageRef image = NewClipboardImageView(*ReadDropped(drop));
  LayerPaste paste = {kCmdPlacePhoto, AddLayerRequest{}, LongRect::At(pixel, {})};
  if (!drop.files.empty()) {
    // A place is sought just for files, and only while the view targets the composite. Without
    // one, the file goes the way of a bare picture, but with a limit on its room.
    const auto place = view.TargetsComposite() ? ChoosePlaceForDrop(view.Document(), pixel) : std::nullopt;
    if (place) return DispatchEvent(NewFillPlaceCommand(kCmdPlacePhoto, view, image, *place));
    paste.room = MiddleHalfOf(view.Document()).Size();
  }
  PasteAndPickLayer(view, image, paste);
}

}  // namespace

std::unique_ptr<TImageDocument> ReadPhotoToPlace(const std::filesystem::path& file) {
  auto photo = std::make_unique<TImageDocument>(CheckAndDetectFile(file).CloneFormat());
  photo->ReadDocument(file);
  // A null copy means that the photo is returned as it was read.
  std::unique_ptr<TImageDocument> withWords = CopyWithWordsAsPixels(*photo);
  return withWords ? std::move(withWords) : std::move(photo);
}

void TakeDrop(const platform::Drop& drop) {
  // A dialog has opened since the pointer last moved.
  if (Application().Modal().InModalState()) return Application().Beep();
  Application().Frame().BringForward();
  InvalidateMenuState();

  TImageView* view = PhotoUnder(drop.screenPoint);
  if (!view && !drop.files.empty()) return GetFeatures().Shared<DropSignals>().filesDropped.Emit(drop.files);
  const std::string name = drop.files.empty() ? "" : ReduceToFileName(drop.files.front());
  WithFailureMessage(kTextTakeDrop, name, [&] { view ? LayOnPhoto(drop, *view) : OpenDroppedPicture(drop); });
  // The view is not null here, since files without a photo under them have already returned.
  if (!drop.files.empty()) GetFeatures().Shared<DropSignals>().filePlaced.Emit(*view);
}

void InstallDrops(Features& features) {
  features.Keep<platform::TDropTarget>(
      Application().Frame(), platform::DropHandlers{ExchangedImageTypes(), IsDropWelcome, TakeDrop});
}
