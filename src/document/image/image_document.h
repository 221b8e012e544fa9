#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/fixed_point.h"
#include "document/image/image_data.h"
#include "document/image/image_listener.h"
#include "document/image/image_properties.h"
#include "document/saving/image_file_handler.h"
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
  // Without a title or a file, and in need of saving. A merged image that is opaque becomes a flat one.
  std::unique_ptr<TImageDocument> Duplicate(Duplication how) const;

  // The image

  // Never null.
  const ImageDataRef& ImageData() const { return imageData_; }
  // For a command that changes the whole image, and for its Undo. Tells the listeners.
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
  ChannelSet GetMergedChannels() const;
  // The merged image as it looks on white, without transparency or mask. Only to be read.
  ChannelSet GetFlattenedChannels() const;
  // The value of the channel where the image, or a layer of that mode, is empty.
  uint8_t ChannelFillValue(int slot, BlendMode mode = BlendMode::kNormal) const;

  bool CanAddChannel() const;
  // The later channels move along, each with its record. These tell the listeners.
  void InsertChannel(int slot, PixelBufferRef channel, ChannelInfo info);
  void RemoveChannel(int slot);
  void MoveChannel(int from, int to);

  // Redrawing

  // A listener removes itself before it goes.
  void AddListener(ImageListener& listener) { listeners_.push_back(&listener); }
  void RemoveListener(ImageListener& listener) { std::erase(listeners_, &listener); }
  // Whoever has changed pixels calls one of these.
  void InvalidateRect(ChannelMask channels, const LongRect& rect);
  void InvalidateAll(ChannelMask channels = kAllChannels) { InvalidateRect(channels, GetBounds()); }

  // The file

  // That of the last reading or saving, with its options. Null for a new image.
  TFileFormat* FileFormat() const { return fileFormat_.get(); }
  TImageFileHandler& GetFileHandler() override { return fileHandler_; }
  const TImageFileHandler& GetFileHandler() const override { return fileHandler_; }

  void SetTitle(std::string title) override;
  // Also when its file's format can no longer hold it.
  bool NeedsSaving() const override;
  // There is one Undo in the whole program: this commits that of the other documents too.
  void CommitLastCommand() override;

protected:
  void DoCommand(CommandNumber number) override;
  void DoSetupMenus() override;

private:
  friend class TImageFileHandler;

  void TakeContentsOf(TImageDocument& other);
  void TellImageReplaced(const LongRect& oldBounds);
  ChannelSet WithoutHiddenChannels(ChannelSet channels) const;

  ImageDataRef imageData_;
  ImageProperties properties_;
  std::unique_ptr<TFileFormat> fileFormat_;
  TImageFileHandler fileHandler_;
  std::vector<ImageListener*> listeners_;
  AlphaChannels alphaChannels_ = AlphaChannels::kIncluded;
};
