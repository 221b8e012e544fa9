#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/fixed_point.h"
#include "document/image/image_data.h"
#include "document/image/image_properties.h"
#include "document/image/image_signals.h"
#include "document/saving/image_file_handler.h"
#include "document/selection/selection.h"
#include "framework/documents/file_based_document.h"
#include "pixels/image_limits.h"

class TFileFormat;

inline constexpr int kMaxChannelCount = 24;

// Whether a document can have such an image.
bool IsFormatValid(LongPoint size, const ChannelLayout& layout);

// A photo. It is complete without a window, and without an application:
//
//   TImageDocument document(format.CloneFormat());
//   document.ReadDocument(path);
class TImageDocument : public TFileBasedDocument {
public:
  // It has no image until it is read or SetFormat gives it one. `format` is the one that will read it.
  explicit TImageDocument(std::unique_ptr<TFileFormat> format);
  TImageDocument();
  ~TImageDocument() override;

  enum class Duplication { kKeepLayers, kMerge, kFlatten };
  // Without a title or a file, and in need of saving. What floats is put down in it, and layers keep what of
  // that lies beyond the canvas. A merged image that is opaque becomes a flat one.
  std::unique_ptr<TImageDocument> Duplicate(Duplication how) const;

  // The image

  // Never null.
  const ImageDataRef& ImageData() const { return imageData_; }
  // For a command that changes the whole image, and for its Undo. The selection's mask stays as it is.
  void ExchangeImageData(ImageDataRef& other);
  // Starts a new image without channels. One that no document can have raises `refusal`.
  void SetFormat(LongPoint size, const ChannelLayout& layout, FailureCode refusal);
  // Their tiles are undefined.
  void AllocateChannels();
  // With what an empty image has: white.
  void FillChannels();

  // The top left corner is 0, 0.
  const LongRect& GetBounds() const { return imageData_->Bounds(); }
  ImageMode Mode() const { return imageData_->Layout().mode; }
  int Depth() const { return imageData_->Layout().depth; }
  bool IsFlat() const { return imageData_->HasNoLayers(); }
  // Of the composite channels, unpacked. Nothing for 2 GB or more.
  std::optional<int32_t> ComputeImageBytes() const;

  TSelection& Selection() { return selection_; }
  const TSelection& Selection() const { return selection_; }
  // As it is in the file, once somebody has read it to paint with. A save, or other image data, forgets it.
  ImageDataRef& SavedImage() { return savedImage_; }

  ImageProperties& Properties() { return properties_; }
  const ImageProperties& Properties() const { return properties_; }
  // Pixels per inch.
  Fixed Resolution() const;
  // Leaves it as it is unless the value is above 1 and at most 9999.
  void SetResolution(Fixed resolution);

  // Channels. While a copy without alpha channels is saved, these answer as if there were none.

  int CountChannels() const;
  int CountColorChannels() const { return ColorChannelCountForMode(Mode()); }
  bool IsExtraChannel(int slot) const { return slot >= CountColorChannels(); }
  ChannelCode CompositeChannel() const { return CompositeCodeForMode(Mode()); }
  PixelBufferRef GetChannelRef(int slot) const { return GetChannels()[slot]; }
  ChannelSet GetChannels() const;
  // See those of TImageData.
  ChannelSet GetMergedChannels(const LongRect& rect, Progress progress = Progress::kSilent) const;
  ChannelSet GetMergedChannels() const { return GetMergedChannels(GetBounds()); }
  // The merged image as it looks on white, without transparency or mask. Valid as the merged channels are.
  ChannelSet GetFlattenedChannels(const LongRect& rect, Progress progress = Progress::kSilent) const;
  ChannelSet GetFlattenedChannels() const { return GetFlattenedChannels(GetBounds()); }
  // The value of the channel where the image, or a layer of that mode, is empty. More in channel_values.h.
  uint8_t ChannelFillValue(int slot, BlendMode mode = BlendMode::kNormal) const;

  // Where the target layer's mask is, if it has one.
  int MaskSlot() const { return imageData_->MaskSlot(); }
  // For the mask slot, `indicates` is the target layer's.
  ChannelInfo GetChannelInfo(int slot) const;
  ChannelIndicates GetChannelIndicates(int slot) const;
  void SetChannelInfo(int slot, ChannelInfo info);

  bool CanAddChannel() const;
  // The later channels move along, each with its record.
  void InsertChannel(int slot, PixelBufferRef channel, ChannelInfo info);
  void RemoveChannel(int slot);
  void MoveChannel(int from, int to);

  bool HasQuickMask() const { return properties_.quickMask.has_value(); }
  // Where it is, or would be.
  int QuickMaskIndex() const { return MaskSlot() - HasQuickMask(); }
  void AddQuickMask(PixelBufferRef channel, ChannelInfo info, QuickMask quickMask);
  void RemoveQuickMask();

  // Redrawing

  ImageSignals& Signals() { return signals_; }
  const ImageSignals& Signals() const { return signals_; }
  // Whoever has changed pixels calls one of these.
  void InvalidateRect(ChannelMask channels, const LongRect& rect, const TImageView* drawnBy = nullptr);
  void InvalidateAll(ChannelMask channels = kAllChannels) { InvalidateRect(channels, GetBounds()); }
  // Whoever has changed the layers, their attributes or the target calls this.
  void RefreshLayerDisplays();

  // Oldest first. A view adds and removes itself.
  const std::vector<TImageView*>& Views() const { return views_; }
  void AddView(TImageView& view) { views_.push_back(&view); }
  void RemoveView(TImageView& view) { std::erase(views_, &view); }

  // The file

  // That of the last reading or saving, with its options. Null for a new image.
  TFileFormat* FileFormat() const { return fileFormat_.get(); }
  TImageFileHandler& GetFileHandler() override { return fileHandler_; }
  const TImageFileHandler& GetFileHandler() const override { return fileHandler_; }

  void SetTitle(std::string title) override;
  // With colours and layers as they are after opening.
  void Revert() override;
  // Also when its file's format can no longer hold it.
  bool NeedsSaving() const override;
  // There is one Undo in the whole program: this commits that of the other documents too.
  void CommitLastCommand() override;

private:
  friend class TImageFileHandler;

  void TakeContentsOf(TImageDocument& other);
  // The file now holds the photo as it is.
  void CountAsInFile();
  std::array<ChannelInfo, kChannelSlots> InfosWithFrozenNames() const;
  void CleanChannelNames();
  ChannelSet WithoutHiddenChannels(ChannelSet channels) const;

  ImageDataRef imageData_;
  ImageProperties properties_;
  std::unique_ptr<TFileFormat> fileFormat_;
  TImageFileHandler fileHandler_;
  TSelection selection_{*this};
  ImageDataRef savedImage_;
  ImageSignals signals_;
  std::vector<TImageView*> views_;
  AlphaChannels alphaChannels_ = AlphaChannels::kIncluded;
};

// Also of a composite, the target layer's mask and its transparency. Empty for a slot that stands for
// nothing.
std::string GetChannelName(const TImageDocument& document, ChannelCode code);
