#pragma once

#include <memory>

#include "commands/fill/pixel_edit.h"

// The preferences store the numbers of both.
enum class FillKind {
  kForeground = 1,
  kBackground = 2,
  kPattern = 3,
  kSavedVersion = 4,
  kSnapshot = 5,
  kBlack = 6,
  kWhite = 7,
  kGray = 8,
};
enum class StrokeLocation { kInside = 1, kCentre = 2, kOutside = 3 };

bool IsFillKindAvailable(const TImageView& view, FillKind kind);

// Fills what is selected, or everything. Without a pattern, kPattern takes the foreground colour.
std::unique_ptr<TImageCommand> NewFillCommand(CommandNumber number, TImageView& view, ToolBlendState blend,
                                              FillKind kind, MaskSourceRef reach = nullptr);
void FillSelectionWithForeground(TImageView& view);

// A line in the foreground colour around the selection or, without one, around what the target layer shows.
std::unique_ptr<TImageCommand> NewStrokeSelectionCommand(TImageView& view, int width, StrokeLocation location,
                                                         const ToolBlendState& blend);
