/*
 * Brings a photo from a file into the document in front, as a new layer or into a layer that keeps
 * a place for it. Both public calls go through ReadAndPlace, which prepares the application, reads
 * the file and hands the image to a function that does the placing. PlacePhotoInProject looks for
 * a place with FindPlaceholderLayer when it is given none. A click on an empty place leads to
 * AskForPhotoOf, which calls it once for each chosen file.
 */
#include "product/placing/place_photo.h"

#include <utility>

#include "codes/commands/clipboard.h"
#include "codes/exchange.h"
#include "commands/clipboard/paste.h"
#include "commands/clipboard/place_image.h"
#include "commands/layers/layer_rules.h"
#include "commands/layers/placeholder.h"
#include "document/image/new_layers.h"
#include "document/image/project_pages.h"
#include "document/saving/file_dialogs.h"
#include "document/view/image_view.h"
#include "exchange/transfer/drops.h"
#include "foundation/failure_report.h"
#include "foundation/files/paths.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"

namespace {

void AddAsLayer(TImageView& view, ClipboardImageRef image, const LongRect& room) {
  // Checked before the paste, so a refusal leaves the document as it was. The alert has told the
  // user why, hence the silent failure.
  if (!CanAddLayer(&view, TargetNeeded::kComposite)) {
    AlertNotice(kAlertCannotAddLayer);
    RaiseFailure(kErrSilent);
  }
  PasteAndPickLayer(view, std::move(image), {kCmdPlacePhoto, AddLayerRequest{}, room, room.Size()});
}

void ReadAndPlace(const std::filesystem::path& file,
                  const std::function<void(TImageView&, ClipboardImageRef)>& place) {
  if (!ActiveImageView()) return GetFeatures().Shared<DropSignals>().filesDropped.Emit({&file, 1});
  // The tool is changed and posted commands are run before the file is read, so that none of them
  // comes between reading and placing. The view is looked up again afterwards, as they may have
  // changed it.
  Application().Hooks().defaultToolRequested.Emit();
  Application().FlushPostedCommands();
  InvalidateMenuState();
  WithFailureMessage(FailureMessage::ForCommand(kCmdPlacePhoto), ReduceToFileName(file),
                     [&] { place(*ActiveImageView(), NewClipboardImageView(*ReadPhotoToPlace(file))); });
}

// A place may reach over the rim of its side.
LongPoint MiddleOfPlace(const TLayer& layer, const TImageDocument& document) {
  // Points are vertical first: a place from 100 to 301 down and 20 to 60 across has its middle at
  // {200, 40}.
  const LongRect place = GetPlacementRect(layer, document);
  return place.TopLeft() + LongPoint{place.Height() / 2, place.Width() / 2};
}

// Further files go into the next free places. One that fails leaves its place to the next.
void AskForPhotoOf(TImageView& view, int layer) {
  PostAction(&view.Document(), [layer] {
    // The clicked layer is used until a file succeeds. If the first of three files fails, the
    // second goes into that layer and the third searches for a place. A cancel drops the files
    // that are left.
    std::optional<int> place = layer;
    for (const std::filesystem::path& file : AskOpenDocuments()) {
      if (const auto failure = Protect([&] { PlacePhotoInProject(file, place); })) {
        ReportFailure(*failure);
        if (failure->IsCancel()) return;
      } else {
        place.reset();
      }
    }
  });
}

}  // namespace

void PlacePhoto(const std::filesystem::path& file) {
  ReadAndPlace(file, [](TImageView& view, ClipboardImageRef image) {
    AddAsLayer(view, std::move(image), ShownSide(view.Document()));
  });
}

void PlacePhotoInProject(const std::filesystem::path& file, std::optional<int> layer) {
  ReadAndPlace(file, [&](TImageView& view, ClipboardImageRef image) {
    TImageDocument& page = view.Document();
    if (!layer) layer = FindPlaceholderLayer(page);
    // If ConfirmPlace answers false, the photo still comes in, as a layer of its own.
    if (layer && ConfirmPlace(page, *layer)) {
      // The middle decides the side, so a place that overlaps the rim still belongs to one. If no
      // side contains it, the view stays as it is.
      const auto side = SideAt(page, MiddleOfPlace(*page.ImageData()->GetLayerRef(*layer), page));
      if (side) ShowSide(page, *side);
      DispatchEvent(NewFillPlaceCommand(kCmdPlacePhoto, view, std::move(image), *layer));
    } else {
      AddAsLayer(view, std::move(image), MiddleHalfOf(page));
    }
    InvalidateMenuState();
    PhotoPlaced().Emit(view);
  });
}

Signal<TImageView&>& PhotoPlaced() {
  return GetFeatures().Shared<DropSignals>().filePlaced;
}

std::optional<int> FindPlaceholderLayer(const TImageDocument& document) {
  const LongRect side = ShownSide(document);
  const TLayerList& layers = document.ImageData()->Layers();
  std::optional<int> taken;
  std::optional<int> freeElsewhere;
  for (int index = 0; index < std::ssize(layers); ++index) {
    const TLayer& layer = *layers[index].layer;
    if (!layer.HasPlacementRect()) continue;
    const bool isShown = side.ContainsPoint(MiddleOfPlace(layer, document));
    const bool isFree = ClassifyColorFill(layer) != ColorFill::kOther;
    // A free place on the shown side wins at once, so the last test below only meets free places
    // on other sides. With layer 0 taken and shown, 1 free elsewhere and 2 free and shown, the
    // answer is 2; without 2 it is 1, and without both it is 0.
    if (isShown && isFree) return index;
    if (isShown && !taken) taken = index;
    if (isFree && !freeElsewhere) freeElsewhere = index;
  }
  return freeElsewhere ? freeElsewhere : taken;
}

void InstallPlacing(Features& features) {
  features.Listen(features.Shared<PlaceSignals>().emptyPlaceClicked, AskForPhotoOf);
}
