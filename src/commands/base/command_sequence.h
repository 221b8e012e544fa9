#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "commands/base/image_command.h"

// Makes a command for the photo as it is by then. Null does nothing.
using CommandStep = std::function<std::unique_ptr<TImageCommand>(TImageView&)>;

// One step for Undo. Unlike the commands of a chain, each is only made when those before it are done. Those
// that join a step are there for the others: unless one of these has an effect, all is taken back at once.
std::unique_ptr<TImageCommand> NewCommandSequence(CommandNumber number, TImageView& view,
                                                  std::vector<CommandStep> steps);
