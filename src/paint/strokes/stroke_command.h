#pragma once

#include "commands/base/image_command.h"
#include "paint/strokes/painter.h"

enum class Transparency { kMayChange, kPreserved };

// The Undo of a stroke. It is done before the first dab, which deposits what floats and notes the target
// channels; then its canvas is painted on; then it is posted, or abandoned.
class TStrokeCommand final : public TImageCommand {
public:
  TStrokeCommand(CommandNumber number, TImageView& view, Transparency transparency);

  // Once it is done. Valid as long as the command.
  StrokeCanvas Canvas();
  bool HasPainted() const { return !painted_.IsEmpty(); }

private:
  void Prepare() override;
  void Do() override;
  void Undo() override { Exchange(); }
  void Redo() override { Exchange(); }
  bool HasOwnEffect() const override { return !Edited().HasSamePixels(other_, painted_); }

  ChannelSet Edited() const;
  void Exchange();

  ChannelMask targets_;
  Transparency transparency_;
  ChannelMask edited_ = 0;
  ChannelSet other_;  // the state that the document does not have
  LongRect painted_;
};
