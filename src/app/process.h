#pragma once

#include "platform/single_instance.h"

enum class ExitCode { kEnded = 0, kOtherInstance = 1, kFailedStart = 2 };

// The whole life of the process. A start that fails says why, on standard error and, if it can, on the
// screen.
ExitCode ProgramMain(const platform::CommandLine& commandLine);
