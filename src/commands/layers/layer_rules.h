#pragma once

#include <string>

#include "pixels/image_mode.h"

class TImageData;
class TImageDocument;
class TImageView;

inline constexpr int kMaxLayerCount = 99;

bool ModeAllowsLayers(ImageMode mode, int depth);

enum class TargetNeeded { kAny, kComposite };
// False for a null view.
bool CanAddLayer(const TImageView* view, TargetNeeded needed = TargetNeeded::kAny);

// Flattening asks only if hidden layers would be lost; a conversion asks whenever there are layers.
enum class DiscardReason { kFlatten, kConvert };
// Fails silently unless the user agrees.
void ConfirmDiscardLayers(const TImageDocument& document, DiscardReason reason);

// "Layer 4", after the highest number that a layer has.
std::string MakeDefaultLayerName(const TImageData& image, int firstNumber = 1);
// "Sky copy".
std::string MakeUniqueLayerName(const std::string& name, const TImageData& image);
