#pragma once

#include <memory>

#include "commands/base/image_command.h"

enum class EditAfterwards { kAsBefore, kMask };
// Gives the target layer a mask that hides nothing. kMask concerns the active view, if it is the document's.
std::unique_ptr<TImageCommand> NewAddLayerMaskCommand(TImageDocument& document, EditAfterwards edit);

enum class MaskFate { kApply, kDiscard };
// Cancel fails silently.
MaskFate AskApplyLayerMask();
// Fails silently when the layer has no mask.
std::unique_ptr<TImageCommand> NewRemoveLayerMaskCommand(TImageDocument& document, int index, MaskFate fate);
// Asks, and posts.
void PostRemoveLayerMaskCommand(TImageDocument& document, int index);

enum class MaskSwitch { kOn, kOff };
std::unique_ptr<TImageCommand> NewSetMaskDisabledCommand(TImageDocument& document, int index, MaskSwitch to,
                                                         CommandTraits traits = {});
