#pragma once

#include <memory>

#include "document/image/image_document.h"
#include "framework/clipboard/clipboard_manager.h"

// Pixels on the clipboard, or on their way from one photo or program to another: a flat document and a shape.
class TClipboardImageView : public TClipboardView {
public:
  // The mask has the document's bounds.
  TClipboardImageView(std::unique_ptr<TImageDocument> document, PixelBufferRef mask);

  const TImageDocument& Document() const { return *document_; }
  // 255 where a pixel was fully selected and opaque.
  const TPixelBuffer& Mask() const { return *mask_; }
  LongPoint Size() const { return document_->GetBounds().Size(); }

  // In the mode and depth of `target`, for these of its channels, with the top left corner at `place`.
  FloatingImageRef MakeFloating(const TImageDocument& target, ChannelMask channels, LongPoint place) const;
  // As the only layer of a photo of its own.
  std::unique_ptr<TImageDocument> ToPhoto() const;

private:
  std::unique_ptr<TImageDocument> document_;
  PixelBufferRef mask_;
};

using ClipboardImageRef = std::shared_ptr<const TClipboardImageView>;

// What a copy takes of these channels: what floats over them, else what is selected, else all.
struct CopySource {
  // The part of the channels that is copied, with the mask as its transparency.
  ChannelSet AsLayerPixels() const;

  ChannelSet channels;
  PixelBufferRef mask;  // its bounds are those of the copy
};

// Both raise kErrNothingToTransform where no pixel of that shows. The pixels share their tiles with the
// photo.
CopySource CollectCopySource(const TImageDocument& document, ChannelMask channels);
ClipboardImageRef NewClipboardImageView(const TImageView& view);
// As it is seen: those of a flat photo have its words painted in.
ClipboardImageRef NewClipboardImageWithWords(const TImageView& view);
// All of a photo as it looks, with its transparency.
ClipboardImageRef NewClipboardImageView(const TImageDocument& photo);

// Ours, or another program's. It asks nobody.
bool ClipboardHasImage();
// Fetches another program's first. When there is none, it says so and fails silently.
ClipboardImageRef RequireClipboardImage();
