#pragma once

#include "platform/host.h"
#include "platform/single_instance.h"

enum class ExitCode {
  kEnded = 0,     // also after handing the command line to the program that is running
  kNoAnswer = 1,  // from that one
  kFailedStart = platform::kExitCodeOfFailedStart,
};

// The whole life of the process. A start that fails says why, on standard error and, if it can, on the
// screen.
ExitCode ProgramMain(const platform::CommandLine& commandLine);
