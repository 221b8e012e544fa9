/*
 * Rebuilds a photo's image into a second one and exchanges the two. Do works out the new bounds
 * and the mapping to them, prepares the image, paths and panels in the other... members, and
 * finally swaps them with the document's. From then on these members hold whichever state isn't
 * shown, so the same swap serves undo and redo. Until that swap the document keeps its image, so a
 * failure or an abort on the way has just the settled selection to take back. Bounds, mapping and
 * the work on a single channel are the points where commands differ.
 */
#include "commands/canvas/whole_image_command.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "commands/selection/selection_commands.h"
#include "commands/transform/layer_source.h"
#include "core/failure.h"
#include "document/image/channel_values.h"
#include "document/image/image_document.h"
#include "document/image/image_size.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "pixels/transform/weighed_colors.h"

namespace {

// Limits the search in RebuildWithOverhang to margins of 0 to 7 pixels in either direction.
constexpr int kMarginsToTry = 8;

ChannelSet WithMaskIn(int slot, const AlternateSet& pixels) {
  ChannelSet channels = pixels.channels;
  channels[slot] = pixels.mask;
  return channels;
}

// The smallest rectangle with the canvas's middle that holds it and all the pixels.
LongRect CanvasAround(const LongRect& canvas, const AlternateSet& pixels) {
  LongRect all = canvas.Union(pixels.channels.Bounds());
  if (pixels.mask) all = all.Union(pixels.mask->Bounds());
  // Negative insets grow the canvas, by the larger overhang on both sides. With a canvas from 0 to
  // 100 and pixels from -10 to 130, the differences are -10 and -30, and the result runs from -30
  // to 130.
  return canvas.InsetByPoint({std::min(all.top - canvas.top, canvas.bottom - all.bottom),
                              std::min(all.left - canvas.left, canvas.right - all.right)});
}

// What of these channels, which cover the canvas, is worth keeping as an alternate set.
AlternateSet TrimmedOverhang(AlternateSet pixels, const LongRect& canvas) {
  // Needs a transparency channel, which RebuildLayer has checked. Pixels at 0 there are invisible,
  // and a mask at 255 hides nothing, so neither counts as content.
  const LongRect content = pixels.channels[kTransparencySlot]->GetContentBounds(0);
  // Without a mask this is empty, and the test below relies on the canvas counting it as
  // contained.
  const LongRect masked = pixels.mask ? pixels.mask->GetContentBounds(255) : LongRect{};
  pixels.channels = canvas.ContainsRect(content) ? ChannelSet() : pixels.channels.CloneRect(content);
  pixels.mask = canvas.ContainsRect(masked) ? nullptr : pixels.mask->CloneRect(masked);
  return pixels;
}

// A rectangle in 16.16 points.
void MapPointRect(LongRect& rect, const AffineMatrix& toNewPoints) {
  const auto mapped = [&](LongPoint at) {
    return Round(toNewPoints.Apply({FixedToReal(at.v), FixedToReal(at.h)}) * kFixedOne);
  };
  // Built anew from both mapped points, as a turn or flip moves the corners to other places. An
  // empty rectangle stays as it is.
  if (!rect.IsEmpty()) rect = LongRect::FromPoints(mapped(rect.TopLeft()), mapped(rect.BottomRight()));
}

// The one that is seen stays so.
void ExchangePanels(TImageDocument& document, std::vector<ProjectPanel>& others) {
  if (others.empty()) return;
  // Changes a copy and puts it in place of the old list, so whoever still holds that one sees no
  // change. Afterwards others has the previous panels, ready for the next exchange.
  const auto changed = std::make_shared<TProjectPageList>(ProjectOf(document));
  changed->ExchangePanels(others);
  document.Properties().projectPages = changed;
}

// Room that is added to the photo is wanted, unlike the corners that a turn within its bounds left empty.
std::vector<RealQuad> OutlinesAfter(const TImageData& image, const AffineMatrix& toNewPlace,
                                    const LongRect& newBounds) {
  std::vector<RealQuad> outlines = image.turnedOutlines;
  RealQuad photo = QuadFromRect(image.Bounds());
  for (RealPoint& corner : photo) corner = toNewPlace.Apply(corner);
  // A turn that grows the bounds to the box around the turned photo passes this test, and the
  // outlines go along. A canvas widened from 100 to 120 goes beyond the photo's own box, so they
  // are dropped.
  if (!QuadBounds(RoundQuad(photo)).ContainsRect(newBounds)) outlines.clear();
  for (RealQuad& outline : outlines)
    for (RealPoint& corner : outline) corner = toNewPlace.Apply(corner);
  return outlines;
}

}  // namespace

TWholeImageCommand::TWholeImageCommand(CommandNumber number, TImageDocument& document, const Method& method)
    : TImageCommand(number, document), method_(method) {}

// A plain stretch of the old bounds to the new. Paths, panels, layer placements, sources and
// outlines all follow this mapping, so a command that moves pixels otherwise needs one that agrees
// with its pixels.
AffineMatrix TWholeImageCommand::PlaceMapping(const LongRect& oldBounds, const LongRect& newBounds) const {
  return AffineMatrix::MapRectToRect(ToRealRect(oldBounds), ToRealRect(newBounds));
}

// Right as long as the document's resolution hasn't changed before Do runs. TSizingCommand swaps
// it first and therefore answers with the one it has kept.
Fixed TWholeImageCommand::OldResolution() const {
  return Document().Resolution();
}

// What new room in a channel is filled with. Extra channels have a value of their own, also within
// a transparent layer, so they are tested first. A transparent layer's value depends on its blend
// mode, and without transparency the room takes the background colour.
uint8_t TWholeImageCommand::FillValue(ChannelPlace place) const {
  const TImageDocument& document = Document();
  const LayerRef layer = document.ImageData()->GetLayerRef(place.layer);
  if (document.IsExtraChannel(place.slot)) return document.ChannelFillValue(place.slot);
  if (layer && layer->HasTransparency()) return document.ChannelFillValue(place.slot, layer->info.blendMode);
  return ColorChannelValue(document, PaintColors().Direct().background, CompositeMaskForMode(document.Mode()),
                           place.slot);
}

// Nothing for the colours of a transparent layer: there the transparency channel does the fading,
// and a fill colour would mix into the edge.
std::optional<uint8_t> TWholeImageCommand::FillBeyondEdges(ChannelPlace place) const {
  const LayerRef layer = Document().ImageData()->GetLayerRef(place.layer);
  const bool fadesOut = layer && layer->HasTransparency() && !Document().IsExtraChannel(place.slot) &&
                        place.slot != kTransparencySlot;
  return fadesOut ? std::nullopt : std::optional(FillValue(place));
}

void TWholeImageCommand::Do() {
  // Null means that there is nothing to undo. It stays so if the bounds turn out unchanged, and
  // Undo and Redo then return at once.
  otherImage_ = nullptr;
  ImageWillChange().Emit(Document());
  const LongRect newBounds = NewBounds(Document().GetBounds());
  if (method_.rebuild == Rebuild::kIfBoundsChange && newBounds == Document().GetBounds()) return;

  const AffineMatrix toNewPlace = PlaceMapping(Document().GetBounds(), newBounds);
  // Gathers the mappings since the last save into one.
  otherSinceSaved_ = Document().Properties().sinceSaved.Concat(toNewPlace);
  // From points to old pixels, to new pixels, and back to points at the new resolution. At 300
  // pixels per inch, point 72 is pixel 300; if the photo is halved along with its resolution, that
  // becomes pixel 150 at 150 per inch, which is point 72 again.
  const AffineMatrix toNewPoints =
      PointsToPixels(OldResolution()).Concat(toNewPlace).Concat(PixelsToPoints(Document().Resolution()));
  otherPaths_ = MappedPaths(Document().Properties().paths, toNewPoints);
  const std::span<const ProjectPanel> panels = ProjectOf(Document()).Panels();
  otherPanels_.assign(panels.begin(), panels.end());
  for (ProjectPanel& panel : otherPanels_) MapPointRect(panel.rect, toNewPoints);

  // Not chained, since only now it is known that there is something to do.
  settleSelection_ =
      MovesPixels() ? NewDropSelectionCommand(Document()) : NewLayerCommand(Document(), OffCanvas::kKeep);
  // Comes before the new image is made, since it changes the image that is read.
  settleSelection_->DoIt();
  const auto failure = Protect([&] {
    otherImage_ = Document().ImageData()->CloneEmpty(newBounds);
    otherImage_->turnedOutlines = OutlinesAfter(*Document().ImageData(), toNewPlace, newBounds);
    RebuildImage();
    // Compares against the bounds of the new image and clears data in its layers, so that image
    // has to exist by now.
    ForgetDrawingsUnlessStretched();
    for (const LayerEntry& entry : otherImage_->Layers())
      MapPointRect(entry.layer->placement.rect, toNewPoints);
  });
  if (failure) {
    // Leaves the command with nothing to undo. The document's image wasn't exchanged yet, so
    // taking back the selection is enough.
    otherImage_ = nullptr;
    settleSelection_->UndoIt();
    throw *failure;
  }
  Swap();
}

void TWholeImageCommand::Undo() {
  if (!otherImage_) return;
  ImageWillChange().Emit(Document());
  Swap();
  // The selection was settled on the old image, so that one has to be back first. Redo goes the
  // other way round.
  settleSelection_->UndoIt();
}

void TWholeImageCommand::Redo() {
  if (!otherImage_) return;
  ImageWillChange().Emit(Document());
  settleSelection_->RedoIt();
  Swap();
}

void TWholeImageCommand::RebuildImage() {
  const TProgressTask task(Number());
  const TImageData& image = *Document().ImageData();
  const int layerCount = static_cast<int>(image.Layers().size());
  int64_t total = image.GetAlphaChannels().CountPresent();
  // Progress is shared out by channels: a layer with 4 of 10 channels gets four tenths.
  for (int index = 0; index < layerCount; ++index) total += image.GetLayerChannels(index).CountPresent();

  int64_t done = 0;
  for (int index = 0; index < layerCount; ++index) {
    const auto chunk = BeginProgressChunk(image.GetLayerChannels(index).CountPresent(), done, total);
    RebuildLayer(index);
  }
  const auto rest = BeginProgressPart(1);
  // The place without a layer makes FillValue and FillBeyondEdges skip what depends on one.
  RebuildChannels(image.GetAlphaChannels(), otherImage_->GetAlphaChannels(), ChannelPlace::kNoLayer);
}

// A drawing always covers the whole image. Once it is trimmed, turned or flipped, only the pixels are right.
void TWholeImageCommand::ForgetDrawingsUnlessStretched() {
  const LongRect& from = Document().GetBounds();
  const LongRect& to = otherImage_->Bounds();
  const AffineMatrix mapping = PlaceMapping(from, to);
  const auto stays = [&](LongPoint corner, LongPoint newCorner) {
    return Round(mapping.Apply(ToRealPoint(corner))) == newCorner;
  };
  // Two opposite corners have to land on the same corners of the new image. In a flip of a photo
  // 100 wide the left edge at 0 lands at 100, so the drawings go. Rounding absorbs the small
  // errors of the real numbers.
  if (stays(from.TopLeft(), to.TopLeft()) && stays(from.BottomRight(), to.BottomRight())) return;
  for (const LayerEntry& entry : otherImage_->Layers()) entry.layer->projectData = nullptr;
}

// Takes the best way the method allows: render the layer's source again, rebuild its pixels
// together with those beyond the canvas, or rebuild the channels alone. The last also serves a
// layer that has neither source nor overhang. A source that isn't rendered still goes along with
// its new corners.
void TWholeImageCommand::RebuildLayer(int index) {
  const TImageData& image = *Document().ImageData();
  const TLayer& layer = *image.GetLayerRef(index);
  TLayer& rebuilt = *otherImage_->GetLayerRef(index);
  const std::shared_ptr<const LayerSource> source = SourceTakenAlong(layer);
  const bool overhangs = layer.HasTransparency() && (layer.HasAlternate() || layer.alternate.mask);
  if (source && method_.overhang == Overhang::kFromSource) {
    RebuildFromSource(index, *source);
  } else if (overhangs && method_.overhang == Overhang::kKept) {
    RebuildWithOverhang(index, layer.GetFullPixels());
    // Set after the rebuilding, which replaces the whole alternate set and would wipe it out.
    rebuilt.alternate.source = source;
  } else {
    // Pixels beyond the canvas are read here but not kept: they may move into the new image, while
    // what falls outside is lost.
    const bool readsAll = method_.overhang == Overhang::kRead;
    RebuildChannels(
        readsAll ? WithMaskIn(image.MaskSlot(), layer.GetFullPixels()) : image.GetLayerChannels(index),
        otherImage_->GetLayerChannels(index), index);
    rebuilt.alternate.source = source;
  }
  if (method_.mixesPixels) rebuilt.CompactHiddenPixels();
}

// Null if there is none, or it has no place in the new image.
std::shared_ptr<const LayerSource> TWholeImageCommand::SourceTakenAlong(const TLayer& layer) const {
  if (!layer.alternate.source) return nullptr;
  const LongRect& newCanvas = otherImage_->Bounds();
  const AffineMatrix mapping = PlaceMapping(Document().GetBounds(), newCanvas);
  // A copy, so that the old layer keeps its corners for undo.
  LayerSource source = *layer.alternate.source;
  for (RealPoint& corner : source.corners) corner = mapping.Apply(corner);
  if (!CanQuadHoldPixels(source.corners)) return nullptr;

  // What is trimmed away must not come back.
  const bool mayOverhang = method_.overhang == Overhang::kKept || method_.overhang == Overhang::kFromSource;
  if (!mayOverhang && !newCanvas.ContainsRect(QuadBounds(RoundQuad(source.corners)))) return nullptr;
  return std::make_shared<const LayerSource>(std::move(source));
}

void TWholeImageCommand::RebuildFromSource(int index, const LayerSource& source) {
  {
    const auto part = BeginProgressPart(0.2);
    const int maskSlot = Document().MaskSlot();
    ChannelSet mask = Document().ImageData()->GetLayerChannels(index);
    // Leaves just the mask to be rebuilt from pixels. Colours and transparency are rendered from
    // the source below, so repeated changes don't add up in them.
    mask.KeepMasked(ChannelMaskBit(maskSlot));
    RebuildChannels(mask, otherImage_->GetLayerChannels(index), index);
  }
  ShowSource(*otherImage_->GetLayerRef(index), source, Document().Mode());
}

// Rebuilds the layer as one larger image: canvas and overhang are padded to a common room,
// transformed in one go, and split again into what the canvas shows and what lies beyond. The room
// has the middle of the canvas, so the result has it too and the rim is equal on opposite sides.
void TWholeImageCommand::RebuildWithOverhang(int index, const AlternateSet& whole) {
  const LongRect& newCanvas = otherImage_->Bounds();
  // How much larger the new image of this room is than the new canvas, found by asking NewBounds
  // as if the room were the photo.
  const auto newRim = [&](const LongRect& room) {
    return NewBounds(LongRect::OfSize(room.Size())).Size() - newCanvas.Size();
  };
  // An odd rim would put the layer half a pixel beside the others.
  const LongRect smallest = CanvasAround(Document().GetBounds(), whole);
  LongRect room = smallest;
  // Tries the 63 further margins in turn; number 9 adds 1 pixel on all four sides. If a canvas of
  // 100 is halved to 50, a room of 102 gives 51 and a rim of 1, but 104 gives 52 and a rim of 2.
  // When no rim is even, the last room tried is used.
  for (int more = 1; more < kMarginsToTry * kMarginsToTry && (newRim(room).v | newRim(room).h) % 2 != 0;
       ++more) {
    room = smallest.InsetByPoint({-(more / kMarginsToTry), -(more % kMarginsToTry)});
  }
  const LongPoint rim = newRim(room);

  const int maskSlot = Document().MaskSlot();
  ChannelSet from = WithMaskIn(maskSlot, whole);
  const std::vector<int> slots = SlotsInMask(from.PresenceMask());
  for (const int slot : slots) {
    // The buffer covers the room, so what the old pixels don't reach has to hold the fill value
    // before they are copied in.
    const PixelBufferRef padded = NewConstantPixelBuffer(room, 8, FillValue({index, slot}));
    from[slot]->CopyAllTo(*padded);
    // Moved to the origin, where newRim measured the room and where the target below begins.
    padded->OffsetBy(-room.TopLeft());
    from[slot] = padded;
  }
  ChannelSet to = ChannelSet::Allocate(from.PresenceMask(), LongRect::OfSize(newCanvas.Size() + rim));
  RebuildChannels(from, to, index);

  for (const int slot : slots) {
    // Back around the new canvas, with half the rim on either side: a rim of 4 starts 2 pixels
    // before it.
    to[slot]->OffsetBy(newCanvas.TopLeft() - LongPoint{rim.v / 2, rim.h / 2});
    to[slot]->CopyAllTo(*otherImage_->GetLayerChannelRef(index, slot));
  }
  // An alternate set keeps the mask apart from its channels, so it is taken out of them.
  const PixelBufferRef mask = std::exchange(to[maskSlot], nullptr);
  otherImage_->GetLayerRef(index)->alternate = TrimmedOverhang({to, mask}, newCanvas);
}

void TWholeImageCommand::RebuildChannels(const ChannelSet& from, const ChannelSet& to, int layer) {
  const int maskSlot = Document().MaskSlot();
  // Where pixels are mixed, colours are weighed by their opacity. Otherwise the hidden colour of
  // invisible pixels would bleed into the edges.
  const PixelBufferRef coverage = method_.mixesPixels ? from[kTransparencySlot] : nullptr;
  std::vector<int> slots = SlotsInMask(from.PresenceMask());
  std::ranges::stable_partition(slots, [=](int slot) { return slot >= maskSlot; });
  for (int i = 0; i < std::ssize(slots); ++i) {
    // An abort is a failure too: it ends the loop between two channels and is caught in Do.
    CheckForAbort();
    const auto step = BeginProgressStep(i, std::ssize(slots));
    const int slot = slots[i];
    const auto rebuild = [&](const TPixelBuffer& channel, TPixelBuffer& rebuilt) {
      RebuildChannel(channel, rebuilt, {layer, slot});
    };
    // The mask, the extra channels and the transparency itself are rebuilt without weights.
    const bool isColor = slot < maskSlot && slot != kTransparencySlot;
    TransformWeighed(*from[slot], isColor ? coverage : nullptr, *to[slot], rebuild);
  }
}

// Its own inverse: a second call restores the first state. Needs an image in otherImage_, which
// Undo and Redo check and Do has just built.
void TWholeImageCommand::Swap() {
  std::swap(Document().Properties().geometryChanged, otherGeometryChanged_);
  std::swap(Document().Properties().sinceSaved, otherSinceSaved_);
  Document().ExchangeImageData(otherImage_);
  ExchangePaths(Document(), otherPaths_);
  ExchangePanels(Document(), otherPanels_);
}
