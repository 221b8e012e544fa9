#pragma once

#include "commands/base/image_command.h"
#include "commands/convert/few_colors.h"
#include "document/image/image_data.h"

class Features;

// The result has 8 bits, a bitmap 1. Layers and alpha channels stay, but an indexed image and a bitmap are
// flattened on white, and a bitmap has no other channel.
struct ModeChange {
  ImageMode mode = ImageMode::kRGB;  // not HSL, HSB, multichannel or duotone
  IndexedOptions indexed = {};
  BitmapOptions bitmap = {};
};

// All of a document that depends on its mode.
struct ImageInMode {
  ImageDataRef image;
  IndexedColorTable colorTable;
  std::array<ChannelInfo, kChannelSlots> channelInfos;
  std::optional<QuickMask> quickMask;
};

// What floats is deposited; the selection stays.
class TModeChangeCommand : public TImageCommand {
public:
  TModeChangeCommand(TImageDocument& document, const ModeChange& change);

protected:
  void Do() override;
  void Undo() override { Swap(); }
  void Redo() override { Swap(); }

private:
  void Swap();

  ModeChange change_;
  ImageInMode other_;
};

// Without Undo, and it counts as no change: for a photo that has just been read, or a copy to save or print.
void ConvertDocumentMode(TImageDocument& document, const ModeChange& change);

// Leaves any other mode alone. Once installed, it is done to every photo that is read.
void ConvertHSLOrHSBToRGB(TImageDocument& document);
void InstallModeConversion(Features& features);
