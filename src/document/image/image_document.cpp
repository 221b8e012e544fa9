/*
 * Keeps a photo's image data, properties and file format together and announces changes such as a
 * replaced image through signals. Pixels live in TImageData; channel queries pass through
 * WithoutHiddenChannels or CountChannels, which leave out the alpha channels while they are
 * excluded. A new image is made by SetFormat, then AllocateChannels, then FillChannels, in that
 * order. ExchangeImageData swaps whole images, so calling it again with the same reference goes
 * back. Code that changes pixels calls InvalidateRect, which first marks the merged image as
 * outdated and then signals the area.
 */
#include "document/image/image_document.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "compositing/compositor.h"
#include "document/formats/file_format.h"
#include "document/image/new_layers.h"
#include "document/saving/open_hooks.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"

namespace {

constexpr uint8_t kWhite = 255;

bool IsDepthValid(ImageMode mode, int depth) {
  switch (mode) {
    case ImageMode::kBitmap: return depth == 1;
    case ImageMode::kGreyscale:
    case ImageMode::kRGB: return depth == 8 || depth == 16;
    default: return depth == 8;
  }
}

ChannelSet ColorsAndTransparency(ChannelSet channels, ImageMode mode) {
  channels.KeepMasked(CompositeMaskForMode(mode) | ChannelMaskBit(kTransparencySlot));
  return channels;
}

// What a layer of that mode can be filled with and change nothing, or else white.
uint8_t NeutralValue(BlendMode blendMode, ImageMode mode, int slot) {
  const bool isChroma = mode == ImageMode::kLab && slot > 0;
  // The two chroma channels of Lab skip the blend mode's neutral value and stay at 128.
  return BlendModeHasNeutralColor(blendMode) && !isChroma ? BlendModeNeutralValue(blendMode)
                                                          : WhiteInChannel(mode, slot);
}

}  // namespace

bool IsFormatValid(LongPoint size, const ChannelLayout& layout) {
  const auto isSideValid = [](int32_t side) { return side >= 1 && side <= kMaxImageSide; };
  // RGB needs 3 to 24 channels, a bitmap exactly 1.
  const int fewestChannels = CountMaskBits(CompositeMaskForMode(layout.mode));
  const int mostChannels = layout.mode == ImageMode::kBitmap ? 1 : kMaxChannelCount;
  return isSideValid(size.v) && isSideValid(size.h) && IsDepthValid(layout.mode, layout.depth) &&
         layout.channelCount >= fewestChannels && layout.channelCount <= mostChannels;
}

TImageDocument::TImageDocument(std::unique_ptr<TFileFormat> format)
    : imageData_(MakeCounted<TImageData>(LongRect(), ChannelLayout())),
      fileFormat_(std::move(format)),
      fileHandler_(*this) {
  properties_.channelInfos.fill(GetChannelDefaults().alpha);
}

TImageDocument::TImageDocument() : TImageDocument(nullptr) {}

TImageDocument::~TImageDocument() {
  // Done here since the members are gone by the time the base destructor runs, and a closing view
  // still removes itself from views_.
  FreeWindowsAndCommands();
}

std::unique_ptr<TImageDocument> TImageDocument::Duplicate(Duplication how) const {
  auto duplicate = std::make_unique<TImageDocument>(fileFormat_ ? fileFormat_->CloneFormat() : nullptr);
  duplicate->properties_ = properties_;
  duplicate->alphaChannels_ = alphaChannels_;
  if (how == Duplication::kKeepLayers) {
    // The clone carries no floating state, but the floating pixels are already in the channels, so
    // they count as deposited.
    duplicate->imageData_ = imageData_->Clone();
    if (imageData_->FloatingOverhangs()) {
      TLayer& target = *duplicate->imageData_->GetTargetLayerRef();
      target.alternate.channels = ExtendLayerWithFloatingImage(target, *imageData_->Floating().image, Mode());
    }
    return duplicate;
  }
  if (const auto withoutPrompts = CopyWithoutPrompts(*this)) return withoutPrompts->Duplicate(how);

  const bool keepsTransparency = how == Duplication::kMerge && imageData_->AllVisibleLayersTransparent();
  // Cloned so that the duplicate keeps these pixels after the source changes.
  const ChannelSet channels = (keepsTransparency ? GetMergedChannels() : GetFlattenedChannels()).Clone();
  duplicate->imageData_ = MakeCounted<TImageData>(GetBounds(), imageData_->Layout());
  // While the image is flat this fills its own slots; after AddLayer the colours would go to the
  // layer instead.
  duplicate->imageData_->SetChannels(channels);
  if (keepsTransparency) {
    const auto layer = MakeCounted<TLayer>();
    layer->channels = ColorsAndTransparency(channels, Mode());
    duplicate->imageData_->AddLayer(0, layer);
  }
  return duplicate;
}

void TImageDocument::ExchangeImageData(ImageDataRef& other) {
  if (!other) FailProgramError();
  imageData_.Swap(other);
  savedImage_ = nullptr;
  // After the swap, other holds the former image, so listeners learn the bounds that were
  // replaced.
  signals_.imageReplaced.Emit(other->Bounds());
}

void TImageDocument::TakeContentsOf(TImageDocument& other) {
  // The qualified call bypasses this class's own CommitLastCommand, which would also commit
  // through the application.
  TUndoTarget::CommitLastCommand();  // the Undo of other photos stays
  // Moved before the exchange, whose signal lets listeners look at the document: they find
  // properties that fit the new pixels.
  properties_ = std::move(other.properties_);
  fileFormat_ = std::move(other.fileFormat_);
  selection_.DropSelection();
  ExchangeImageData(other.imageData_);
  // Follows the exchange, since the places in the file are remembered in the new image data.
  CountAsInFile();
  signals_.pathsChanged.Emit();
}

void TImageDocument::CountAsInFile() {
  savedImage_ = nullptr;
  properties_.sinceSaved = {};
  imageData_->RememberPlacesInFile();
}

void TImageDocument::SetFormat(LongPoint size, const ChannelLayout& layout, FailureCode refusal) {
  if (!IsFormatValid(size, layout)) RaiseFailure(refusal);
  imageData_ = MakeCounted<TImageData>(LongRect::OfSize(size), layout);
}

void TImageDocument::AllocateChannels() {
  const ChannelMask all = ChannelMaskOfFirst(imageData_->Layout().channelCount);
  imageData_->SetChannels(ChannelSet::Allocate(all, GetBounds(), Depth()));
}

void TImageDocument::FillChannels() {
  // Each slot below the channel count must have a buffer by now, so AllocateChannels comes first
  // for a new image.
  for (int slot = 0; slot < imageData_->Layout().channelCount; ++slot) {
    imageData_->GetChannelRef(slot)->Fill(ChannelFillValue(slot));
  }
}

std::optional<int32_t> TImageDocument::ComputeImageBytes() const {
  // Rows end on whole bytes: 9 pixels of 1 bit take (9 + 7) / 8 = 2. The sum needs 64 bits, as
  // 30000 by 30000 RGB at 16 bits comes to 5.4 billion.
  const int64_t rowBytes = (int64_t{GetBounds().Width()} * Depth() + 7) / 8;
  const int64_t bytes = rowBytes * GetBounds().Height() * CountMaskBits(CompositeMaskForMode(Mode()));
  if (bytes > std::numeric_limits<int32_t>::max()) return std::nullopt;
  return static_cast<int32_t>(bytes);
}

Fixed TImageDocument::Resolution() const {
  return properties_.printSettings.resolution;
}

void TImageDocument::SetResolution(Fixed resolution) {
  if (IsResolutionAccepted(resolution)) properties_.printSettings.resolution = resolution;
}

int TImageDocument::CountChannels() const {
  if (alphaChannels_ == AlphaChannels::kExcluded) return CountMaskBits(CompositeMaskForMode(Mode()));
  return imageData_->Layout().channelCount;
}

ChannelSet TImageDocument::WithoutHiddenChannels(ChannelSet channels) const {
  if (alphaChannels_ == AlphaChannels::kExcluded) channels.KeepMasked(CompositeMaskForMode(Mode()));
  return channels;
}

ChannelSet TImageDocument::GetChannels() const {
  return WithoutHiddenChannels(imageData_->GetChannels());
}

ChannelSet TImageDocument::GetMergedChannels(const LongRect& rect, Progress progress) const {
  return WithoutHiddenChannels(imageData_->GetMergedChannels(rect, progress));
}

ChannelSet TImageDocument::GetFlattenedChannels(const LongRect& rect, Progress progress) const {
  const ChannelSet merged = imageData_->GetMergedChannels(rect, progress);
  ChannelSet flat = merged;
  flat.KeepMasked(ChannelMaskOfFirst(CountChannels()));
  // No transparency means the merged colours are opaque and can be handed out as they are.
  if (!merged[kTransparencySlot]) return flat;

  for (const int slot : SlotsInMask(CompositeMaskForMode(Mode()))) {
    // New buffers, since flat shares the merged ones and compositing must not write into those.
    // Outside rect they stay at the fill value.
    flat[slot] = NewConstantPixelBuffer(GetBounds(), Depth(), ChannelFillValue(slot));
  }
  CompositeRect(ColorsAndTransparency(merged, Mode()), ColorsAndTransparency(flat, Mode()), rect,
                {.imageMode = Mode()});
  return flat;
}

uint8_t TImageDocument::ChannelFillValue(int slot, BlendMode mode) const {
  if (slot == kTransparencySlot) return 0;
  // This takes in the mask, whose slot follows the last channel: white hides nothing.
  if (slot >= imageData_->Layout().channelCount) return kWhite;
  if (IsExtraChannel(slot)) {
    return properties_.channelInfos.at(slot).indicates == ChannelIndicates::kMaskedAreas ? 0 : kWhite;
  }
  switch (Mode()) {
    case ImageMode::kBitmap: return 0;  // a set bit is black
    case ImageMode::kIndexed: return NearestColorIndex(properties_.colorTable, {kWhite, kWhite, kWhite});
    default: return NeutralValue(mode, Mode(), slot);
  }
}

void TImageDocument::InvalidateRect(ChannelMask channels, const LongRect& rect, const TImageView* drawnBy) {
  const LongRect area = IntersectLongRects(rect, GetBounds());
  if (area.IsEmpty()) return;
  // A change to any channel of a layer can change all the colours that are seen.
  const ChannelMask colors = imageData_->LayerChannelMask();
  // A change to the mask alone thus reports all the colours as well; one to an alpha channel
  // leaves the merged image valid and reports just itself.
  if (!IsFlat() &&
      (channels & (colors | ChannelMaskBit(kTransparencySlot) | ChannelMaskBit(MaskSlot()))) != 0) {
    // Comes before the signal, since a listener may ask for the merged pixels at once.
    imageData_->InvalidateCompositeRect(area);
    channels |= colors;
  }
  signals_.areaChanged.Emit({channels, area, drawnBy});
}

void TImageDocument::RefreshLayerDisplays() {
  signals_.layersChanged.Emit();
  // The merged image knows by itself whether it has changed.
  signals_.areaChanged.Emit({kAllChannels, GetBounds()});
  InvalidateMenuState();
}

void TImageDocument::Revert() {
  TFileBasedDocument::Revert();
  GetOpenHooks().reverted.Emit(*this);
}

void TImageDocument::SetTitle(std::string title) {
  TFileBasedDocument::SetTitle(std::move(title));
  signals_.titleChanged.Emit();
}

bool TImageDocument::NeedsSaving() const {
  // A photo with a file must also have a format, which is used unchecked here; a new one stops at
  // the HasFile test.
  return TFileBasedDocument::NeedsSaving() ||
         (fileHandler_.HasFile() && !fileFormat_->CanSaveDocument(*this, SaveKind::kSave));
}

void TImageDocument::CommitLastCommand() {
  TFileBasedDocument::CommitLastCommand();
  if (TEventLoop* application = TEventLoop::Instance()) application->CommitLastCommand();
}
