/*
 * Turns channels of a photo into a small flat document with a shape mask, and turns that back into
 * a floating image or a photo with one layer. CollectCopySource picks the pixels and works out
 * their shape; ImageOfSource then cuts both to the bounds of the shape and moves them to the
 * origin, so a clipboard image does not know where it lay. MakeFloating sets it at a place in the
 * target's mode and depth, while ToPhoto goes by way of 8-bit RGB. RequireClipboardImage fetches
 * what another program offers before it looks for an image of ours.
 */
#include "commands/clipboard/clipboard_image.h"

#include <utility>

#include "codes/commands/clipboard.h"
#include "codes/commands/transform.h"
#include "commands/convert/convert_channels.h"
#include "commands/selection/selection_masks.h"
#include "document/image/channel_lists.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "framework/windows/alert.h"
#include "pixels/masks/mask_arithmetic.h"

namespace {

// Null when nothing is left.
PixelBufferRef VisibleShape(const SelectedArea& area, const TPixelBuffer* transparency) {
  // Selection and transparency are multiplied: a pixel half selected (128) and half opaque (128)
  // counts about 64. A solid area needs no product, so the transparency alone, or a constant 255,
  // is its shape.
  if (area.rect.IsEmpty()) return nullptr;
  if (area.isSolid && transparency) return NormalizeMaskChannel(transparency->CloneRect(area.rect));
  if (area.isSolid) return NewConstantPixelBuffer(area.rect, 8, 255);
  const PixelBufferRef shape = area.mask->CloneRect(area.rect);
  if (transparency) MultiplyChannels(*shape, *transparency, *shape, area.rect);
  return NormalizeMaskChannel(shape);
}

// Cuts out `rect` and shifts it by minus its top left corner: a rect from (30, 50) to (80, 90)
// comes to lie from (0, 0) to (50, 40).
PixelBufferRef AtOrigin(const TPixelBuffer& channel, const LongRect& rect) {
  return NewMovedPixelBuffer(*channel.CloneRect(rect), LongPoint{} - rect.TopLeft());
}

uint8_t ValueOfBlankChannel(ChannelCode code) {
  return code == kChannelOf0 ? 0 : code == kChannelOf128 ? 128 : 255;
}

std::unique_ptr<TImageDocument> MakeClipboardDocument(const TImageDocument& from, const CopySource& source) {
  const LongRect& rect = source.mask->Bounds();
  const auto [mode, list] = SelectedChannelsMode(from, source.channels.PresenceMask());
  ChannelSet channels;
  // Each entry of the list is either a channel of the photo or a negative code for a constant one.
  // The test for kNoChannel comes first, so ValueOfBlankChannel never gets the end mark.
  for (int slot = 0; list[slot] != kNoChannel; ++slot) {
    channels[slot] = list[slot] >= 0 ? AtOrigin(*source.channels[list[slot]], rect)
                                     : NewConstantPixelBuffer(LongRect::OfSize(rect.Size()), from.Depth(),
                                                              ValueOfBlankChannel(list[slot]));
  }

  auto document = std::make_unique<TImageDocument>();
  // What floats may be larger than SetFormat lets a photo be.
  ImageDataRef image = MakeCounted<TImageData>(LongRect::OfSize(rect.Size()),
                                               ChannelLayout{mode, from.Depth(), channels.CountPresent()});
  image->SetChannels(channels);
  document->ExchangeImageData(image);
  // The pixels are copied as raw values in the chosen mode. The colour table and the duotone inks
  // come along because a later conversion, as in InRGB, has to read the values by them.
  ImageProperties& properties = document->Properties();
  properties.printSettings = from.Properties().printSettings;
  properties.colorTable = from.Properties().colorTable;
  properties.duotoneInkCount = from.Properties().duotoneInkCount;
  properties.dotRange = from.Properties().dotRange;
  return document;
}

ClipboardImageRef ImageOfSource(const TImageDocument& from, const CopySource& source) {
  return std::make_shared<TClipboardImageView>(MakeClipboardDocument(from, source),
                                               AtOrigin(*source.mask, source.mask->Bounds()));
}

// With the mask as their transparency.
ChannelSet InRGB(const TClipboardImageView& image) {
  const TImageDocument& document = image.Document();
  ChannelSet channels =
      ConvertChannelSetMode(document.GetChannels(), ColorModel::Of(document), {}, Progress::kSilent);
  for (const int slot : SlotsInMask(channels.PresenceMask()))
    channels[slot] = ChannelAtDepth(*channels[slot], 8);
  // Added last, so that neither the colour conversion nor the change of depth touches it. It is a
  // clone because the view is shared and its own mask must stay as it is.
  channels[kTransparencySlot] = image.Mask().Clone();
  return channels;
}

std::unique_ptr<TImageDocument> PhotoOfRGBLayer(const ChannelSet& channels) {
  auto photo = std::make_unique<TImageDocument>();
  photo->SetFormat(channels.Bounds().Size(), {ImageMode::kRGB, 8, 3}, kErrOutOfMemory);
  const auto layer = MakeCounted<TLayer>();
  layer->channels = channels;
  photo->ImageData()->AddLayer(0, layer);
  return photo;
}

}  // namespace

TClipboardImageView::TClipboardImageView(std::unique_ptr<TImageDocument> document, PixelBufferRef mask)
    : document_(std::move(document)), mask_(std::move(mask)) {}

FloatingImageRef TClipboardImageView::MakeFloating(const TImageDocument& target, ChannelMask channels,
                                                   LongPoint place) const {
  // Only the slots in `channels` are allocated, at the target's depth, and the conversion fills
  // them. Document and mask both start at the origin, so moving the mask by `place` lays it
  // exactly over `rect`.
  const LongRect rect = LongRect::At(place, Size());
  const auto floating = MakeCounted<TFloatingImage>(ChannelSet::Allocate(channels, rect, target.Depth()));
  ConvertChannelsForDocument({*document_, document_->GetChannels(), document_->GetBounds()},
                             {target, floating->channels, rect}, Progress::kShown);
  floating->shapeMask = NewMovedPixelBuffer(*mask_->Clone(), place);
  return floating;
}

std::unique_ptr<TImageDocument> TClipboardImageView::ToPhoto() const {
  return PhotoOfRGBLayer(InRGB(*this));
}

ChannelSet CopySource::AsLayerPixels() const {
  // Unlike the channels of a clipboard image, these keep their coordinates in the photo. The mask
  // is shared, not cloned.
  ChannelSet pixels = channels.CloneRect(mask->Bounds());
  pixels[kTransparencySlot] = mask;
  return pixels;
}

CopySource CollectCopySource(const TImageDocument& document, ChannelMask channels) {
  const TSelection& selection = document.Selection();
  // A floating image counts only if it has exactly the channels asked for. Otherwise the
  // document's own channels are read under the selection.
  const bool floats = selection.FloatingHasExactChannels(channels);
  const SelectedArea area = floats                     ? selection.GetSelectionMask()
                            : selection.HasSelection() ? selection.GetClippedSelection()
                                                       : SelectedArea{document.GetBounds(), nullptr};

  CopySource source = {floats ? selection.GetFloatingImage()->channels : document.GetChannels(), nullptr};
  // Transparency shapes the copy only if one of the layer's channels is asked for. Other channels
  // are taken whole, even where the layer is see-through.
  const bool isOfLayer = (channels & document.ImageData()->LayerChannelMask()) != 0;
  source.mask = VisibleShape(area, isOfLayer ? source.channels[kTransparencySlot].Get() : nullptr);
  if (!source.mask) RaiseFailure(kErrNothingToTransform);
  // Has to follow the making of the shape: `channels` need not name the transparency, which would
  // then be gone before VisibleShape could read it.
  source.channels.KeepMasked(channels);
  return source;
}

ClipboardImageRef NewClipboardImageView(const TImageView& view) {
  return ImageOfSource(view.Document(), CollectCopySource(view.Document(), view.TargetChannels()));
}

ClipboardImageRef NewClipboardImageWithWords(const TImageView& view) {
  const TImageDocument& photo = view.Document();
  CopySource source = CollectCopySource(photo, view.TargetChannels());
  const bool isInPhoto = photo.IsFlat() && !photo.Selection().FloatingHasExactChannels(view.TargetChannels());
  // With layers, or when the copy comes from what floats, the channels stay as collected. The
  // painted copy is cut to the same set of channels, and the shape remains the one found without
  // the words.
  if (const auto painted = isInPhoto ? CopyWithWordsAsPixels(photo) : nullptr) {
    const ChannelMask copied = source.channels.PresenceMask();
    source.channels = painted->GetChannels();
    source.channels.KeepMasked(copied);
  }
  return ImageOfSource(photo, source);
}

ClipboardImageRef NewClipboardImageView(const TImageDocument& photo) {
  CopySource source = {photo.GetMergedChannels(), nullptr};
  // Neither the target channels nor a selection mask narrows this copy. The merged transparency
  // becomes the mask before KeepMasked reduces the channels to those of the mode; where there is
  // none, a constant 255 covers the photo.
  source.mask = source.channels[kTransparencySlot];
  if (!source.mask) source.mask = NewConstantPixelBuffer(photo.GetBounds(), 8, 255);
  source.channels.KeepMasked(CompositeMaskForMode(photo.Mode()));
  return ImageOfSource(photo, source);
}

bool ClipboardHasImage() {
  // Another program's data counts before it has been fetched, so a yes here can still end in the
  // notice of RequireClipboardImage.
  return Clipboard().HasDataToImport() || Clipboard().Current<TClipboardImageView>();
}

// Callers need no test for null, since the only other way out is a failure. That one is silent
// because the notice has already told the user.
ClipboardImageRef RequireClipboardImage() {
  Clipboard().ImportSystemClipboard();
  if (ClipboardImageRef image = Clipboard().Current<TClipboardImageView>()) return image;
  AlertNotice(kAlertNothingToPaste);
  RaiseFailure(kErrSilent);
}
