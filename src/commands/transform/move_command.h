#pragma once

#include "commands/transform/piece.h"

struct MoveRequest {
  LongPoint offset;
  MoveKind kind = MoveKind::kPixels;
  // It joins a move that was the last command, so that one Undo takes back both.
  bool mayMerge = true;
  bool scrollsIntoSight = false;
};

// Moves what is selected; else the target layer with those linked to it; else the target channels, which get
// the background colour where they leave room. A selection that leaves the image altogether is gone.
void PostMove(TImageView& view, const MoveRequest& request);
