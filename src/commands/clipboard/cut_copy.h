#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "framework/clipboard/clipboard_manager.h"

// Undo of a Cut gives the clipboard back what it held before. A Copy is no step of Undo.

// These two take what CollectCopySource names when they run.
std::unique_ptr<TImageCommand> NewCopyCommand(TImageView& view);
std::unique_ptr<TImageCommand> NewCutCommand(TImageView& view);

// For anything else than pixels. To make it a Cut, chain the command that takes the thing away.
std::unique_ptr<TImageCommand> NewClaimClipboardCommand(CommandNumber number, TImageView& view,
                                                        ClipboardViewRef content);
