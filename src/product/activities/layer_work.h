#pragma once

// What activities do with layers between two steps. Each has finished when it returns, and can be undone.

#include <memory>
#include <string>

#include "codes/types.h"
#include "commands/base/image_command.h"
#include "document/image/layer.h"
#include "document/shapes/path_list.h"

class TImageView;

// The photo itself, beneath all that an activity has added.
inline constexpr int kPhotoLayer = 0;

int CountLayersOf(const TImageView& view);
bool HasSelection(const TImageView& view);
// For what needs one. It tells the user so, and fails silently.
[[noreturn]] void AskToSelectFirst();
// Whatever channel was made or chosen before, an activity is about the photo.
void EditColors(TImageView& view);
void TargetLayer(TImageView& view, int index);
void TargetTopLayer(TImageView& view);
// Gives the target layer its handles.
void PickTargetLayer(TImageView& view);

// A copy of what is selected of the target layer. It is not in the photo yet.
LayerRef NewLayerOfSelection(const TImageView& view, const std::string& name);
// These words of the photo become the pixels of a new top layer.
void RenderWordsIntoLayer(TImageView& view, TPathList words);

// The layers from `first` to `last` as they look without all others, under the name of the first.
LayerRef MergedLayers(const TImageView& view, int first, int last);
// It takes the place of those layers, and is the target.
std::unique_ptr<TImageCommand> NewReplaceLayersCommand(CommandNumber number, TImageView& view, int first,
                                                       int last, LayerRef layer);
// Unless all are hidden.
void RemoveHiddenLayers(TImageView& view);

// What an activity does unasked to leave things in order. One Undo takes it back together with the last thing
// that the user did.
void TidyUp(std::unique_ptr<TImageCommand> command);
void DropSelection(TImageView& view);
// Nothing happens to a photo of one layer.
void MergeVisibleLayers(TImageView& view);
