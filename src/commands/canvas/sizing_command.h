#pragma once

#include "commands/canvas/resize_commands.h"
#include "commands/canvas/whole_image_command.h"
#include "pixels/transform/interpolation.h"

// The base of commands that give the photo another resolution together with its new pixels.
class TSizingCommand : public TWholeImageCommand {
protected:
  TSizingCommand(CommandNumber number, TImageDocument& document, const Method& method, const ImageSize& size)
      : TWholeImageCommand(number, document, method), other_(size) {}

  LongRect NewBounds(const LongRect&) const override { return LongRect::OfSize(other_.pixels); }
  Interpolation InterpolationFor(ChannelPlace place) const;

private:
  Fixed OldResolution() const override { return other_.resolution; }
  void Do() override;
  void Undo() override;
  void Redo() override;
  void SwapResolution();

  ImageSize other_;
};
