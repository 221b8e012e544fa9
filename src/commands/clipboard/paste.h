#pragma once

#include <memory>
#include <optional>

#include "commands/clipboard/clipboard_image.h"
#include "commands/layers/layer_commands.h"

// Where an image of that size lands: in the middle of `target`, and inside the ShownSide as far as it fits.
// No target stands for the selection, or else for what is seen of the photo.
LongPoint PlaceOfPaste(const TImageView& view, LongPoint size, std::optional<LongRect> target = {});
// The ShownSide without a quarter all round.
LongRect MiddleHalfOf(const TImageDocument& document);

// These three leave the image floating. The last two need a selection, inside or outside of which it shows.
std::unique_ptr<TImageCommand> NewPasteCommand(TImageView& view, ClipboardImageRef image);
std::unique_ptr<TImageCommand> NewPasteIntoCommand(TImageView& view, ClipboardImageRef image);
std::unique_ptr<TImageCommand> NewPasteBehindCommand(TImageView& view, ClipboardImageRef image);

struct LayerPaste {
  CommandNumber number = kCmdPaste;
  std::optional<AddLayerRequest> newLayer = {};  // nothing: into the target layer
  std::optional<LongRect> target = {};           // see PlaceOfPaste
  // A new layer fits into that, but can be made larger again: it keeps the image as its source.
  std::optional<LongPoint> room = {};
};

// Deposits the image in a layer; what reaches beyond the canvas is kept.
std::unique_ptr<TImageCommand> NewPasteLayerCommand(TImageView& view, ClipboardImageRef image,
                                                    const LayerPaste& paste);
// Performs that at once, and gives the layer its handles. A photo that can have no further layer gets an
// alert instead.
void PasteAndPickLayer(TImageView& view, ClipboardImageRef image, const LayerPaste& paste);
