#pragma once

#include "commands/base/image_command.h"
#include "document/image/image_data.h"

struct ChannelPlace {
  static constexpr int kNoLayer = -1;

  int layer = kNoLayer;
  int slot = 0;  // a layer's mask has the one after the document's last channel
};

// The base of commands that move the pixels of the whole image, usually to another size. It builds new image
// data beside the old and then exchanges the two, so a failure changes nothing and Undo takes no time.
class TWholeImageCommand : public TImageCommand {
protected:
  enum class Rebuild { kIfBoundsChange, kAlways };

  TWholeImageCommand(CommandNumber number, TImageDocument& document, Rebuild rebuild);

  // Asked when the command runs, after its sub-commands: until then the image may still change.
  virtual LongRect NewBounds(const LongRect& oldBounds) const { return oldBounds; }
  // Fills all of `to`, inside a progress step. Layers come first, from the bottom up, each with its mask, its
  // transparency and its colours; then the channels that belong to no layer.
  virtual void RebuildChannel(const TPixelBuffer& from, TPixelBuffer& to, ChannelPlace place) = 0;

  // What the channel shows where the new image has nothing of the old one.
  uint8_t FillValue(ChannelPlace place) const;

  void Do() override;
  void Undo() override { Swap(); }
  void Redo() override { Swap(); }

private:
  void RebuildChannels();
  void Swap();

  Rebuild rebuild_;
  // The one that is not in the document; null if there is nothing to do.
  ImageDataRef otherImage_;
  bool otherGeometryChanged_ = true;
};
