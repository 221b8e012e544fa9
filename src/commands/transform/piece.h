#pragma once

#include <memory>
#include <vector>

#include "commands/base/image_command.h"
#include "document/image/image_data.h"

enum class MoveKind {
  kPixels,
  kCopy,     // the selected pixels also stay where they are
  kOutline,  // the selection moves, and no pixel
};

// Makes the selected pixels of the target channels float, unless they do; without a selection, all of them.
std::unique_ptr<TImageCommand> NewLiftCommand(CommandNumber number, TImageView& view, MoveKind kind);

// Whether a move takes whole layers: nothing is selected, and all their colours are targets.
bool MovesLayers(const TImageView& view);
// The target and those linked to it, the bottom one first.
std::vector<int> LayersToMove(const TImageData& image);
// Whether a transform takes the target layer, rather than pixels that it lifts.
bool TransformsLayer(const TImageView& view);

// What a drag has hold of, apart from the rest of the picture. These are copies: the document stays as it is.
struct Piece {
  // A channel that moves within the rest, where it has left only `fill`.
  struct Channel {
    int layer = 0;
    int slot = 0;
    PixelBufferRef pixels;
    uint8_t fill = 0;
  };

  ImageDataRef rest;
  LongRect bounds = {};
  // It is one of these two.
  FloatingImageRef floating = {};
  std::vector<Channel> channels = {};
  // Of the layer that is reshaped, if it has one: better pixels for its colours and its transparency.
  std::shared_ptr<const LayerSource> source = {};
};

// Where it is in the rest. A channel of the photo's own lies in no layer.
PixelBufferRef PlaceInRest(const TImageData& rest, const Piece::Channel& channel);

// None of these is for MoveKind::kOutline. The first is what NewLiftCommand makes float.
Piece PieceOfSelection(TImageView& view, MoveKind kind);
Piece PieceToMove(TImageView& view, MoveKind kind);
Piece PieceToTransform(TImageView& view);

// What a command puts in the place of the selection, and its Undo back again.
struct SelectionState {
  FloatingImageRef floating = {};
  PixelBufferRef mask = {};

  // The floating image is taken off, not deposited. Fills the progress step that is open; Escape cancels.
  void ExchangeWith(TImageDocument& document);
};

// Whether anything of the mask lies on the canvas. No mask stands for all of `rect`.
bool IsAnyOnCanvas(const TImageDocument& document, const PixelBufferRef& mask, const LongRect& rect);

// A command changes a clone of a layer and exchanges the two with this; so does its Undo. The caller redraws.
void ExchangeLayerPixels(TLayer& layer, TLayer& other);
