/*
 * Makes new pages and fills them with patterns or photos. The pattern activity turns the selected
 * piece into a pattern while the step changes, and then closes the photo that it came from. The
 * collage activity places opened files on the page and sends scans to a gallery. It also rebuilds
 * the result of the shadow command, so that photo and shadow form a single layer.
 */
#include "product/activities/new_pages.h"

#include <algorithm>
#include <utility>

#include "codes/commands/clipboard.h"
#include "codes/commands/fill.h"
#include "codes/commands/selection.h"
#include "codes/framework.h"
#include "codes/product/buttons.h"
#include "codes/product/galleries.h"
#include "codes/product/tips.h"
#include "commands/base/command_sequence.h"
#include "commands/base/photo_scale.h"
#include "commands/canvas/crop_command.h"
#include "commands/fill/fill_dialogs.h"
#include "commands/fill/pattern.h"
#include "commands/selection/selection_commands.h"
#include "document/image/image_document.h"
#include "document/new_image/new_image.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/controls/number_text.h"
#include "framework/features/features.h"
#include "platform/locale.h"
#include "print/dialogs/printers.h"
#include "product/activities/layer_work.h"
#include "product/activities/put_away.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"
#include "product/galleries/photo_gallery.h"
#include "product/placing/place_photo.h"

namespace {

constexpr int kPageResolution = 300;
constexpr int kStepPiece = 2;
constexpr int kStepCollagePhotos = 3;

// A piece of a large photo would be larger than the page, and never repeat. This leaves only the piece of the
// photo.
void DefinePatternAtScale(TImageView& view) {
  const LongRect piece = view.Document().Selection().GetClippedSelection().rect;
  const int scale = PhotoScale(view.Document().GetBounds().Size());
  // Starts from the photo's own size record and replaces the pixel counts. At a scale of 3, a
  // piece of 900 by 600 becomes 300 by 200. The division may reach 0 for a narrow piece, so each
  // side is at least 1.
  ImageSize size = ImageSize::Of(view.Document());
  size.pixels = {std::max(piece.Height() / scale, 1), std::max(piece.Width() / scale, 1)};
  const auto trim = [=](TImageView& photo) { return NewCropCommand(photo.Document(), piece); };
  const auto reduce = [=](TImageView& photo) { return NewResizeCommand(photo.Document(), size); };
  // The order matters: `size` is meant for the trimmed piece, and the selection has to cover all
  // of the reduced photo before the pattern is taken from it.
  DispatchEvent(NewCommandSequence(kCmdDefinePattern, view,
                                   {trim, reduce, NewSelectAllCommand, NewDefinePatternCommand}));
}

// The effect leaves the photo, its shadow and a copy above that, which would part at the next drag.
void JoinShadowWithPhoto(TImageView& view, int photo) {
  // If the photo is layer 2, its shadow is 3 and the copy is 4, and those two are merged. The
  // result is a layer outside the photo, so it outlives the Undo below.
  const LayerRef joined = MergedLayers(view, photo + 1, photo + 2);
  // Takes over the info of the photo's layer, as the merged one would otherwise bear the name of
  // the shadow.
  joined->info = view.Document().ImageData()->GetLayerRef(photo)->info;
  // Takes the effect back, and with it the added layers, so that `photo` is again the one layer to
  // replace.
  Application().DispatchMenuCommand(kCmdUndo);
  Application().DispatchMenuCommand(kCmdDeselect);
  DispatchEvent(NewReplaceLayersCommand(kCmdDropShadow, view, photo, photo, joined));
  PickTargetLayer(view);
}

}  // namespace

void AskForNewPage() {
  Printers& printers = GetPrinters();
  printers.Refresh();
  LongPoint paper = printers.PaperOf(printers.chosen).size;
  // The paper size is given upright, so a landscape page needs its sides exchanged.
  if (printers.chosen.orientation == PageOrientation::kLandscape) std::swap(paper.v, paper.h);
  const auto pixels = [](int32_t length) {
    // Adding half a unit before the division rounds to the nearest pixel. A length of exactly one
    // inch gives 300, as the half is lost again.
    return IntToFixed((length * kPageResolution + platform::kPaperUnitsPerInch / 2) /
                      platform::kPaperUnitsPerInch);
  };
  // The dialog counts its units from 1.
  const auto unit =
      int16_t(int(platform::IsMetricMeasure() ? LengthUnit::kCentimeters : LengthUnit::kInches) + 1);
  AskForNewImageLike({pixels(paper.h), unit, pixels(paper.v), unit, IntToFixed(kPageResolution)});
}

void TQLPatternActivity::PrepareStep(int step) {
  TImageView* view = ActiveImageView();
  // Step() is still the step that is being left, and `step` is the one to come. Going back to step
  // 1 makes no pattern.
  if (!view || Step() != kStepPiece || step < kStepPiece) return;
  TImageDocument& photo = view->Document();
  if (photo.Selection().GetClippedSelection().rect.IsEmpty()) return PostTip(kTipSelectFirst);

  // Has to happen before the pattern is made, since that trims and reduces the photo itself. If
  // nothing needs saving, the hook is not called.
  const bool isHeld = photo.NeedsSaving() && GetProductHooks().keepChanges(photo, PhotoFate::kIsClosed);
  DefinePatternAtScale(*view);
  photo.CloseUnasked();
  if (isHeld) PostTip(kTipCopyInTray);
  PostTip(kTipPatternNeedsPage);
}

bool TQLPatternActivity::DoCommand(ButtonNumber button) {
  if (button == kButtonFillWithPattern) {
    // Set before the base class handles the button, so that the fill finds the pattern chosen,
    // whatever the last fill used.
    auto& fill = GetFeatures().Shared<FillMemory>();
    fill.kind = FillKind::kPattern;
    fill.fillBlend = {};
    fill.fillsOutside = false;
  }
  return TQLActivity::DoCommand(button);
}

bool TQLCollageActivity::DoCommand(ButtonNumber button) {
  TImageView* view = ActiveImageView();
  if (button != kButtonShadow || !view || view->Document().ImageData()->HasNoLayers())
    return TQLActivity::DoCommand(button);
  Application().Hooks().defaultToolRequested.Emit();
  Application().FlushPostedCommands();  // the photo takes the place that it has been given
  const int layers = CountLayersOf(*view);
  const int photo = view->Document().ImageData()->GetTargetLayer();
  // Read before the command runs, as the selection may be different afterwards. A shadow for a
  // part that the user selected stays as the effect left it.
  const bool isWhole = !HasSelection(*view);
  TQLActivity::DoCommand(button);
  // More layers than before show that the effect was carried out. Otherwise there is nothing to
  // join, and a selection that was made on the way is dropped.
  if (isWhole && CountLayersOf(*view) > layers) {
    JoinShadowWithPhoto(*view, photo);
  } else if (isWhole) {
    Application().DispatchMenuCommand(kCmdDeselect);
  }
  return true;
}

bool TQLCollageActivity::TakeOpenedFile(const std::filesystem::path& file) {
  // On step 1 or without a view there is no page to take the file, and false tells the caller that
  // it was not taken.
  if (Step() == 1 || !ActiveImageView()) return false;
  PlacePhotoInProject(file);
  return true;
}

// From the gallery it can be dragged in.
bool TQLCollageActivity::TakeAcquiredPhoto(TImageDocument& scan) {
  if (Step() == 1 || !ActiveImageView()) return false;
  SaveIntoBrowserPhotoFolder(scan, GetIndexedString(kTextScansGallery));
  return true;
}

void TQLCollageActivity::StepChanged(int from) {
  // Given on the way forward, and not to someone who comes back from a later step.
  if (Step() == kStepCollagePhotos && from < Step()) PostTip(kTipPhotoInMiddle);
}
