#pragma once

#include "codes/types.h"

// kButton...: what a button of the guided pages sends. Where a command has the same number, that is as a rule
// what the button runs.
using ButtonNumber = CommandNumber;
using PageNumber = ResourceNumber;  // kPage...
using TipNumber = int;              // kTip...
