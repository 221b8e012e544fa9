#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "commands/canvas/resize_commands.h"
#include "core/signal.h"
#include "document/image/image_document.h"

// A photo that was made small to be sent or shown. It stands for the large one, which is kept meanwhile: what
// is saved under another name is only a copy, and whoever closes it is asked about the large photo alone.
class SmallPicture {
public:
  // `resize` may be cancelled, and may be done more than once.
  void Make(TImageDocument& photo, const std::function<void()>& resize);
  bool IsOf(const TDocument& photo) const { return photo_.Get() == &photo; }
  // Null unless a photo is small now. One that was reverted is not.
  TImageDocument* Photo() const { return photo_ && photo_->Safety().IsStandIn() ? photo_.Get() : nullptr; }
  // With the words and layers that were added since. If pixels were changed, the user chooses.
  void GiveSizeBack();

private:
  struct Large {
    ImageDataRef image;
    ImageProperties properties;
    ImageSize size;
    DocumentState state;
  };

  // Where the layers of the large photo are among the present ones. Nothing if one of them has changed.
  std::optional<std::vector<int>> FindLayers() const;
  Large GrownWithAdditions(const std::vector<int>& places) const;
  void Forget();
  void NoteImage();

  TWeakRef<TImageDocument> photo_;
  std::optional<Large> large_;
  std::vector<ChannelSet> layers_;  // of the large photo, as they look in the small picture
  ImageDataRef small_;
  Connection replaced_;
};
