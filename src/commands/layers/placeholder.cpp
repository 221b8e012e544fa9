/*
 * Puts photos into layers that keep a place for one, and exchanges the photos of two places. A
 * photo travels as a LayerSource: its channels and the four corners where they are to appear. The
 * copy command scales and turns those corners to suit the place, then builds a new layer that
 * takes the old one's position in the stack. For an exchange, each photo is first freed of the
 * tilt of its old place, and the moves run as one sequence.
 */
#include "commands/layers/placeholder.h"

#include <algorithm>
#include <numbers>
#include <utility>
#include <vector>

#include "codes/commands/layers.h"
#include "commands/base/command_sequence.h"
#include "commands/convert/convert_channels.h"
#include "commands/layers/copy_layer.h"
#include "commands/layers/layer_stack_command.h"
#include "commands/layers/pixel_layer_target.h"
#include "commands/selection/selection_commands.h"
#include "commands/transform/layer_source.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/image/image_size.h"
#include "document/image/new_layers.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"
#include "pixels/image_limits.h"
#include "pixels/transform/rotate.h"
#include "shell/preferences_record.h"

namespace {

// Turning there and back blurs so many pixels of a photo's edge.
constexpr int32_t kFrayedEdge = 3;

// Whether a photo that is smaller than the place in both directions is left at its size or
// enlarged.
enum class Undersize { kKeepsSize, kGrows };

double ScaleForPlace(LongPoint size, const LongRect& place, Oversize oversize, Undersize undersize) {
  // A photo 200 high and 400 wide in a place of 100 by 100 has the ratios 0.5 and 0.25. At 0.25 it
  // fits, as 50 by 100; at 0.5 it covers, as 100 by 200. Neither side of the photo may be 0.
  const auto [less, more] = std::minmax({double(place.Height()) / size.v, double(place.Width()) / size.h});
  if (less >= 1 && undersize == Undersize::kKeepsSize) return 1;
  // A saved project can claim a place of any size.
  const double most = double(kMaxImageSide) / std::max(size.v, size.h);
  // The cap keeps the longer side of the scaled photo within kMaxImageSide.
  return std::min(oversize == Oversize::kCoversPlace ? more : less, most);
}

// In the middle of the place, and turned about that.
RealQuad CornersOnPlace(const RealQuad& photo, double scale, const LongRect& place, double radians) {
  const LongRect bounds = QuadBounds(RoundQuad(photo));
  const LongPoint scaled = Round(ToRealPoint(bounds.Size()) * scale);
  // A very narrow photo keeps at least one pixel in each direction, so the quad does not collapse.
  const LongPoint size = {std::max(1, scaled.v), std::max(1, scaled.h)};
  // Negative when the photo is larger than the place. A width of 200 in a place of 100 gives -100,
  // so the photo starts 50 to the left and hangs over equally on both sides.
  const LongPoint spare = place.Size() - size;
  const LongRect upright = LongRect::At(place.TopLeft() + LongPoint{spare.v / 2, spare.h / 2}, size);
  return *QuadTakenAlong(photo, bounds, TurnedQuad(QuadFromRect(upright), radians));
}

// By which a photo is turned in the place, clockwise.
double TurnOf(const LayerPlacement& place) {
  // The stored rotation is in degrees and runs the other way, so 90 becomes minus half of pi.
  return -place.rotation * std::numbers::pi / 180;
}

class TCopyLayerIntoLayerCommand : public TLayerStackCommand {
public:
  // With a transparency.
  TCopyLayerIntoLayerCommand(LayerSource photo, TImageView& view, int index, Oversize oversize,
                             Undersize undersize)
      : TLayerStackCommand(kCmdCopyLayer, view, Channels::kEditColors),
        photo_(std::move(photo)),
        index_(index),
        oversize_(oversize),
        undersize_(undersize) {
    ChainCommand(NewDropSelectionCommand(Document()));
  }

private:
  void Rearrange(LayerStack& stack) override {
    const LayerRef old = Document().ImageData()->GetLayerRef(index_);
    const LongRect place = old ? GetPlacementRect(*old, Document()) : LongRect{};
    // Covers a missing layer as well as one without a place, before the stack is changed.
    if (place.IsEmpty()) RaiseFailure(kErrSilent);

    // A new layer is filled, because the old one stays in the other list and must keep its pixels
    // for Undo.
    const LayerRef layer = NewLayerForDocument(Document(), old->info);
    layer->Attributes() = old->Attributes();
    layer->mask = old->mask;
    layer->alternate.mask = old->alternate.mask;
    // An empty place is shown faintly.
    if (ClassifyColorFill(*old) == ColorFill::kCaptionColor)
      layer->info.opacity = old->placement.savedOpacity;

    // A mask is a window that is tilted with the photo.
    const LongPoint size = QuadBounds(RoundQuad(photo_.corners)).Size();
    // Angles here are in hundredths of a degree. Without a mask, the tilted photo's bounding box
    // has to suit the place: turned by 90 degrees, 100 by 200 counts as 200 by 100. With a mask,
    // the untilted size is used.
    const LongPoint turnedSize = RotatedSize(size, -100 * old->placement.rotation);
    const double scale = old->HasMask() ? ScaleForPlace(size, place, Oversize::kCoversPlace, undersize_)
                                        : ScaleForPlace(turnedSize, place, oversize_, undersize_);
    const TProgressTask task(Number());
    const RealQuad corners = CornersOnPlace(photo_.corners, scale, place, TurnOf(old->placement));
    ShowSource(*layer, {photo_.channels, corners}, Document().Mode());
    stack.layers[index_].layer = layer;
    stack.target = index_;
  }

  LayerSource photo_;
  int index_;
  Oversize oversize_;
  Undersize undersize_;
};

ChannelSet PartAtOrigin(const ChannelSet& channels, const LongRect& rect) {
  return channels.CloneRect(rect).MovedBy(-rect.TopLeft());
}

// Where only the pixels on the page are left of a photo.
ChannelSet TurnedUpright(const TLayer& layer, const TImageDocument& document) {
  // Parts that hang over the page are cut off here, and the rest is moved to the origin.
  const ChannelSet photo = PartAtOrigin(layer.channels, layer.GetBounds().Intersect(document.GetBounds()));
  if (layer.placement.rotation == 0) return photo;

  const TProgressTask task(kCmdCopyLayer);
  // The opposite of the turn that the photo got when it was placed.
  const Angle angle = 100 * layer.placement.rotation;
  const LongRect box = LongRect::OfSize(RotatedSize(photo.Bounds().Size(), angle));
  const ChannelSet upright = ChannelSet::Allocate(photo.PresenceMask(), box);
  for (int done = 0; const int slot : SlotsInMask(photo.PresenceMask())) {
    const auto step = BeginProgressStep(done++, photo.CountPresent());
    RotateChannel(*photo[slot], *upright[slot], angle,
                  {GetPreferences().interpolation, document.ChannelFillValue(slot)});
  }
  // The blurred rim is cut off on every side, so 100 by 80 becomes 94 by 74. A photo too small to
  // lose that much is kept whole, blur included.
  const LongRect sound =
      upright[kTransparencySlot]->GetContentBounds(0).InsetByPoint({kFrayedEdge, kFrayedEdge});
  return sound.IsEmpty() ? upright : PartAtOrigin(upright, sound);
}

LayerSource AsItIs(const ChannelSet& channels) {
  return {channels, QuadFromRect(channels.Bounds())};
}

// The photo of a place, without the tilt that it got there.
LayerSource UprightPhoto(const TLayer& layer, const TImageDocument& document) {
  const auto& source = layer.alternate.source;
  if (!source) return AsItIs(TurnedUpright(layer, document));
  // With a kept source, only the corners are turned back. The pixels are not resampled, so
  // repeated moves do not blur them.
  return {source->channels, TurnedQuad(source->corners, -TurnOf(layer.placement))};
}

// The photo is read at once.
CommandStep StepThatMovesPhoto(const TImageDocument& document, int from, int to) {
  // The capture is evaluated when the step is made, not when it runs, so an earlier step may
  // overwrite the layer it came from.
  return [photo = UprightPhoto(*document.ImageData()->GetLayerRef(from), document), to](TImageView& view) {
    return std::make_unique<TCopyLayerIntoLayerCommand>(photo, view, to, Oversize::kFitsPlace,
                                                        Undersize::kGrows);
  };
}

}  // namespace

LongRect GetPlacementRect(const TLayer& layer, const TImageDocument& document) {
  return PixelsOfPointRect(layer.placement.rect, document.Resolution());
}

std::unique_ptr<TImageCommand> NewCopyLayerIntoLayerCommand(const TImageDocument& source, int sourceLayer,
                                                            TImageView& target, int targetLayer,
                                                            Oversize oversize) {
  const LayerRef layer = LayerOrFlatImage(source, sourceLayer);
  if (!layer) RaiseFailure(kErrSilent);
  ChannelSet channels = ConversionBetween(source, target.Document())(layer->channels);
  // The copy command needs a transparency. A source without one counts as fully covered, 255
  // throughout its bounds.
  channels[kTransparencySlot] = layer->HasTransparency() ? layer->channels[kTransparencySlot]->Clone()
                                                         : NewConstantPixelBuffer(source.GetBounds(), 8, 255);
  return std::make_unique<TCopyLayerIntoLayerCommand>(AsItIs(channels), target, targetLayer, oversize,
                                                      Undersize::kKeepsSize);
}

bool HoldsPhoto(const TLayer& place, const TImageDocument& document) {
  // A place that shows only its prompt, or whose pixels all lie off the page, does not count as
  // holding a photo.
  return ClassifyColorFill(place) == ColorFill::kOther &&
         !place.GetBounds().Intersect(document.GetBounds()).IsEmpty();
}

std::unique_ptr<TImageCommand> NewExchangePlacesCommand(CommandNumber number, TImageView& view, int other) {
  const TImageDocument& document = view.Document();
  const int own = document.ImageData()->GetTargetLayer();
  // With no photo to come back, the own place is emptied. This clears the target layer, so it must
  // run before the other step, which makes the other layer the target.
  CommandStep back = [](TImageView& page) { return NewClearLayerCommand(page, page.TargetChannels()); };
  if (HoldsPhoto(*document.ImageData()->GetLayerRef(other), document))
    back = StepThatMovesPhoto(document, other, own);
  // Both photos have been read by now, so the first step can replace the own photo before the
  // second puts it in the other place.
  return NewCommandSequence(number, view, {back, StepThatMovesPhoto(document, own, other)});
}
