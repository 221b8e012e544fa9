/*
 * Works out where something dragged out of one photo would land in another, shows that with a
 * frame and posts the copy. PhotoDrop gets each mouse sample through Follow, which looks up the
 * view under the pointer and stores the drop point and the landing rectangle. Drop uses those
 * stored values, so it relies on a Follow before it. Selected pixels and whole layers take
 * different commands, and GivesPixels makes that choice in each place where it matters.
 */
#include "tools/move/photo_drop.h"

#include "commands/clipboard/clipboard_image.h"
#include "commands/clipboard/place_image.h"
#include "commands/layers/copy_layer.h"
#include "commands/layers/placeholder.h"
#include "commands/transform/copy_selection.h"
#include "document/image/image_document.h"
#include "document/view/image_window.h"
#include "framework/windows/window_list.h"
#include "graphics/drawing/drawing.h"
#include "platform/look.h"
#include "tools/scratch_pad/scratch_panel.h"

namespace {

constexpr int kDropFrameWidth = 2;

// Points take the vertical part first: a rectangle 5 high and 8 wide has its centre {2, 4} from
// its top left.
LongPoint CentreOf(const LongRect& rect) {
  return rect.TopLeft() + LongPoint{rect.Height() / 2, rect.Width() / 2};
}

// Compares documents and not views, so a second window of the same photo is no target.
TImageView* OtherPhotoAt(const TImageView& source, LongPoint screenPoint) {
  const auto* window = dynamic_cast<TImageWindow*>(WindowAt(screenPoint));
  TImageView* view = window ? &window->ImageView() : ScratchViewAt(screenPoint);
  return view && &view->Document() != &source.Document() ? view : nullptr;
}

// Rather than a layer.
bool GivesPixels(const TImageView& source) {
  return source.Document().Selection().HasSelection() || !source.TargetsComposite();
}

// With what is selected, else with the target layer.
std::unique_ptr<TImageCommand> NewFillPlaceFromCommand(const TImageView& source, TImageView& target,
                                                       int place) {
  const TImageDocument& photo = source.Document();
  // Selected pixels become a photo of their own first, so that both cases copy one layer: number 0
  // there, the target layer here.
  if (GivesPixels(source))
    return NewCopyLayerIntoLayerCommand(*NewClipboardImageView(source)->ToPhoto(), 0, target, place);
  return NewCopyLayerIntoLayerCommand(photo, photo.ImageData()->GetTargetLayer(), target, place);
}

}  // namespace

std::optional<int> ChoosePlaceForDrop(const TImageDocument& document, LongPoint pixel) {
  const std::optional<int> place = FindLayerByPlacement(document, pixel);
  return place && ConfirmPlace(document, *place) ? place : std::nullopt;
}

std::optional<int> PlaceToExchangeWith(const TImageView& view, LongPoint from, LongPoint to) {
  const TImageDocument& document = view.Document();
  const LayerRef layer = document.ImageData()->GetTargetLayerRef();
  // A drag of pixels leaves the layer where it is, so there is nothing to exchange.
  if (!layer || GivesPixels(view)) return std::nullopt;
  const LongRect place = GetPlacementRect(*layer, document);
  const bool leavesPlace = place.ContainsPoint(from) && !place.ContainsPoint(to);
  return leavesPlace && HoldsPhoto(*layer, document) ? FindLayerByPlacement(document, to) : std::nullopt;
}

// With the centre at {100, 100} in the view and the press at {110, 130}, the difference is {-10,
// -30}. Follow adds it to the pointer, so that the piece stays held where it was gripped.
PhotoDrop::PhotoDrop(TImageView& source, const LongRect& bounds, const TMouseSampleReader& start)
    : source_(source),
      bounds_(bounds),
      centreFromPointer_(source.GetZoom().ImageToViewPoint(CentreOf(bounds)) - start.localPoint) {}

void PhotoDrop::Follow(const TMouseSampleReader& sample) {
  TImageView* target = OtherPhotoAt(source_, sample.screenPoint);
  // The frame was made for the old view and can't be shown in another.
  if (target != target_.Get()) frame_.reset();
  target_ = target;
  if (!CanDrop()) return;

  const Zoom zoom = target->GetZoom();
  const LongRect& canvas = target->Document().GetBounds();
  dropPoint_ = zoom.ViewToImagePoint(target->ScreenToLocalPoint(sample.screenPoint + centreFromPointer_));
  if (sample.modifiers.shift || !canvas.ContainsPoint(dropPoint_)) dropPoint_ = CentreOf(canvas);
  // Between photos of one size, and with Alt, the copy keeps its place.
  const bool keepsPlace = sample.modifiers.option || canvas == source_.Document().GetBounds();
  // Moves the bounds by the way between the centres: from {50, 50} to a drop point of {80, 60} is
  // {30, 10}.
  landing_ = keepsPlace ? bounds_ : bounds_ + (dropPoint_ - CentreOf(bounds_));

  // What is larger than the window gets a frame along its edges.
  const LongRect outer = zoom.ImageToViewRect(landing_).Intersect(target->VisibleRectWithPasteboard());
  const Region frame = Region(outer) - Region(outer.InsetByPoint({kDropFrameWidth, kDropFrameWidth}));
  if (!frame_) frame_.emplace(*target);
  frame_->Show(frame, [frame](GraphicsPort& port) {
    SetForeColorRGB(port, ToRGB16Color(platform::look::kAccent));
    PaintRegion(port, frame);
  });
  target->UpdateNow();
}

// A layer has to pass both tests, pixels only the first.
bool PhotoDrop::CanDrop() const {
  if (!target_ || !CanCopyPixelsTo(source_, *target_.Get())) return false;
  return GivesPixels(source_) || CanCopyLayerTo(source_, *target_.Get());
}

void PhotoDrop::Drop() {
  frame_.reset();
  if (!CanDrop()) return;
  TImageView& target = *target_.Get();
  const LongPoint offset = landing_.TopLeft() - bounds_.TopLeft();
  // It has no layers, and no window of its own to bring to the front.
  if (target.Role() == ViewRole::kScratch) return PostEvent(NewCopySelectionCommand(source_, target, offset));

  // The place is looked up at the centre of the piece, not at the pointer, and only if both views
  // target the composite.
  const bool mayFillPlace = source_.TargetsComposite() && target.TargetsComposite();
  const auto place = mayFillPlace ? ChoosePlaceForDrop(target.Document(), dropPoint_) : std::nullopt;

  if (place) {
    PostEvent(NewFillPlaceFromCommand(source_, target, *place));
  } else if (GivesPixels(source_)) {
    PostEvent(NewCopySelectionCommand(source_, target, offset));
  } else {
    PostCopyLayerTo(source_, source_.Document().ImageData()->GetTargetLayer(), target, dropPoint_);
  }
  target.ImageWindow().Select();
}
