#pragma once

#include "commands/base/image_command.h"
#include "compositing/blend_settings.h"
#include "document/selection/floating_image.h"
#include "pixels/masks/mask_source.h"

// What an edit lays on.
struct EditSource {
  ChannelSet channels;           // in the slots that they go to; may have a transparency
  PixelBufferRef areaMask = {};  // null: all of them
};

// Lays something on the view's target channels, through the selection; or on the image that floats, if that
// has all those channels. An edit that would touch no pixel cancels silently.
class TPixelEditCommand : public TImageCommand {
public:
  // With a mask source, only as far as that reaches.
  TPixelEditCommand(CommandNumber number, TImageView& view, const ToolBlendState& blend,
                    MaskSourceRef reach = nullptr);

protected:
  // For no more than `rect`, inside a progress step.
  virtual EditSource BuildSource(const LongRect& rect) = 0;

  ChannelMask Targets() const { return targets_; }
  // For the constructor of an edit that finds its own place: what floats is deposited first.
  void IgnoreSelection() { heedsSelection_ = false; }

private:
  void Prepare() final;
  void Do() final;
  void Undo() final { Exchange(); }
  void Redo() final { Exchange(); }
  bool HasOwnEffect() const final;

  void Paint(ChannelSet destination, const PixelBufferRef& selection);
  void Exchange();

  ChannelMask targets_;
  ToolBlendState blend_;
  MaskSourceRef reach_;
  bool heedsSelection_ = true;

  // The state that the document does not have: one or the other.
  FloatingImageRef otherFloating_;
  ChannelSet otherPixels_;
  LongRect rect_;
};
